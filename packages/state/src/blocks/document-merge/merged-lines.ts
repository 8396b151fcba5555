// The lines of a merged flat text, each with what it is in the base and in both versions.

import { type FlatDocument, holdsText, LINE_START, type Line, type Piece, runAt } from './flat-document.ts';
import { mergeVersions } from './merge-fields.ts';
import type { Strand } from './weaving.ts';
import { isLetter } from './words.ts';

/** The same line in the base and in both versions, as far as it is there. */
export type Sources = readonly (Line | undefined)[];

export interface MergedLine {
  id: string;
  sources: Sources;
  pieces: Piece[];
  /** The lines in the base and in both versions from which its words come. */
  origins: Set<Line>;
}

/** `documents` are the base and both versions. */
export function mergedLines(documents: readonly FlatDocument[], strands: readonly Strand[]): MergedLine[] {
  const lines: MergedLine[] = [];
  const ids = new Set<string>();
  const begin = (sources: Sources) => {
    const line: MergedLine = { id: freeId(sources, ids), sources, pieces: [], origins: new Set() };
    ids.add(line.id);
    lines.push(line);
    return line;
  };
  let ends: readonly number[] = [];
  for (const { places, length } of strands) {
    for (let done = 0; done < length; ) {
      const starts = places.map((place) => (place < 0 ? -1 : place + done));
      const runs = documents.map((document, index) =>
        starts[index]! < 0 ? undefined : runAt(document, starts[index]!),
      );
      // As far as it looks the same in all of them.
      const step = Math.min(
        length - done,
        ...runs.flatMap((run, index) => (run ? [run.to - starts[index]!] : [])),
      );
      const there = starts.findIndex((start) => start >= 0);
      const text = documents[there]!.text.slice(starts[there], starts[there]! + step);
      const sources = runs.map((run) => run?.line);
      const look = mergeVersions(runs.map((run) => run?.look));
      if (text === LINE_START) begin(sources);
      else if (!look.isWhole) {
        const last = lines.at(-1);
        // Words that come to stand below a table, or at the very top, have lost their line.
        const line = last?.sources.some((source) => source && holdsText(source.part)) ? last : begin(sources);
        const isApart = line.pieces.length > 0 && isLetter(text[0]) && areTwoWords(documents, ends, starts);
        line.pieces.push({ text: isApart ? ` ${text}` : text, look });
        for (const source of sources) if (source) line.origins.add(source);
      }
      done += step;
      ends = starts.map((start) => (start < 0 ? -1 : start + step));
    }
  }
  return withoutTwins(lines);
}

function freeId([base, one, other]: Sources, taken: ReadonlySet<string>): string {
  const id = base?.id ?? [one?.id, other?.id].filter((own) => own !== undefined).toSorted()[0]!;
  let free = id;
  for (let count = 2; taken.has(free); count++) free = `${id}-${count}`;
  return free;
}

/** Whether two words come together that stood apart: the one that ended at some places, and the one that begins at others. */
function areTwoWords(
  documents: readonly FlatDocument[],
  ends: readonly number[],
  starts: readonly number[],
): boolean {
  if (starts.some((start, index) => start >= 0 && start === ends[index])) return false;
  const isEnd = documents.some(
    ({ text }, index) =>
      ends[index]! > 0 && isLetter(text[ends[index]! - 1]) && !isLetter(text[ends[index]!]),
  );
  return (
    isEnd && documents.some(({ text }, index) => starts[index]! >= 0 && !isLetter(text[starts[index]! - 1]))
  );
}

const textOf = ({ pieces }: MergedLine) =>
  pieces
    .map(({ text }) => text)
    .join('')
    .trim();

/** A new line that stands elsewhere in the other version, among lines that somebody has split, is still one line. */
function withoutTwins(lines: readonly MergedLine[]): MergedLine[] {
  const met = new Map<string, MergedLine>();
  return lines.filter((line) => {
    const { id } = line.sources.find(Boolean)!;
    const twin = met.get(id);
    met.set(id, twin ?? line);
    if (!twin) return true;
    const [text, twinText] = [textOf(line), textOf(twin)];
    if (!text.includes(twinText) && !twinText.includes(text)) return true;
    if (text.length > twinText.length) twin.pieces = line.pieces;
    twin.sources = twin.sources.map((source, index) => source ?? line.sources[index]);
    return false;
  });
}
