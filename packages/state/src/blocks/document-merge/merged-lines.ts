// The lines of a merged flat text, each with what it is in the base and in both versions.

import {
  type FlatDocument,
  holdsText,
  LINE_START,
  type Line,
  type Look,
  type Piece,
  runAt,
} from './flat-document.ts';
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
  let before: Stretch | undefined;
  for (const stretch of stretchesOf(documents, strands)) {
    const { text, look, sources } = stretch;
    if (text === LINE_START) begin(sources);
    else if (!look.isWhole) {
      const last = lines.at(-1);
      // Words that end up below a table, or at the very top, have lost their line.
      const line = last && staysText(last) ? last : begin(sources);
      const isApart = line.pieces.length > 0 && before && areTwoWords(documents, before, stretch);
      line.pieces.push({ text: isApart ? ` ${text}` : text, look });
      for (const source of sources) if (source) line.origins.add(source);
    }
    before = stretch;
  }
  return withoutTwins(lines);
}

/** Merged text that looks the same all through, in each document in which it stands. */
interface Stretch {
  text: string;
  look: Look;
  sources: Sources;
  /** Where it stands in the documents; -1 where it doesn't. */
  places: readonly number[];
}

function* stretchesOf(documents: readonly FlatDocument[], strands: readonly Strand[]): Generator<Stretch> {
  for (const strand of strands) {
    let length = 0;
    for (let done = 0; done < strand.length; done += length) {
      const places = strand.places.map((place) => (place < 0 ? -1 : place + done));
      const runs = documents.map((document, index) =>
        places[index]! < 0 ? undefined : runAt(document, places[index]!),
      );
      const lengths = runs.flatMap((run, index) => (run ? [run.to - places[index]!] : []));
      length = Math.min(strand.length - done, ...lengths);
      const index = places.findIndex((place) => place >= 0);
      const text = documents[index]!.text.slice(places[index], places[index]! + length);
      const look = mergeVersions(runs.map((run) => run?.look));
      yield { text, look, sources: runs.map((run) => run?.line), places };
    }
  }
}

/** Another user may have inserted a table or a picture in a line of text. */
function staysText({ sources: [base, ...versions] }: MergedLine): boolean {
  const known = versions.filter((version) => version !== undefined);
  if (known.length === 0) return base !== undefined && holdsText(base.part);
  return known.every(({ part }) => holdsText(part));
}

function freeId([base, one, other]: Sources, taken: ReadonlySet<string>): string {
  const id = base?.id ?? [one?.id, other?.id].filter((own) => own !== undefined).toSorted()[0]!;
  let free = id;
  for (let count = 2; taken.has(free); count++) free = `${id}-${count}`;
  return free;
}

/** Whether two words that were separate would run together. */
function areTwoWords(
  documents: readonly FlatDocument[],
  before: Stretch,
  { text, places }: Stretch,
): boolean {
  if (!isLetter(before.text.at(-1)) || !isLetter(text[0])) return false;
  const ends = before.places.map((place) => (place < 0 ? -1 : place + before.text.length));
  if (places.some((place, index) => place >= 0 && place === ends[index])) return false;
  const isSomewhere = (at: readonly number[], isApart: (text: string, place: number) => boolean) =>
    documents.some((document, index) => at[index]! >= 0 && isApart(document.text, at[index]!));
  return (
    isSomewhere(ends, (whole, place) => !isLetter(whole[place])) &&
    isSomewhere(places, (whole, place) => !isLetter(whole[place - 1]))
  );
}

const textOf = ({ pieces }: MergedLine) =>
  pieces
    .map(({ text }) => text)
    .join('')
    .trim();

/** A new line may stand elsewhere in the other version, among lines that a user has split: it is merged into one. */
function withoutTwins(lines: readonly MergedLine[]): MergedLine[] {
  const met = new Map<string, MergedLine>();
  return lines.filter((line) => {
    const [base, one, other] = line.sources;
    if (base) return true;
    const { id } = (one ?? other)!;
    const twin = met.get(id);
    met.set(id, twin ?? line);
    if (!twin) return true;
    const [text, twinText] = [textOf(line), textOf(twin)];
    if (text && !staysText(twin)) return true;
    if (!text.includes(twinText) && !twinText.includes(text)) return true;
    if (text.length > twinText.length) twin.pieces = line.pieces;
    twin.sources = twin.sources.map((source, index) => source ?? line.sources[index]);
    return false;
  });
}
