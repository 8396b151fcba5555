// The document from its merged lines.

import { isJsonObject } from '../../messages/json-text.ts';
import { sameRecord } from '../../records/same-record.ts';
import type { DocumentPart, Fields } from './document-part.ts';
import { contentOf, type Piece, PLAIN } from './flat-document.ts';
import { mergeVersions } from './merge-fields.ts';
import type { MergedLine } from './merged-lines.ts';
import { parentsOf } from './nesting.ts';

/** Merges what a line holds in place of text, such as a table. */
export type MergeContent = (base: Fields | undefined, one: Fields, other: Fields) => Fields;

/**
 * Groups the lines by the line they are nested in, then builds from those without a parent
 * downwards. Siblings keep the order they have in `lines`.
 */
export function buildDocument(lines: readonly MergedLine[], mergeContent: MergeContent): DocumentPart[] {
  const parents = parentsOf(lines);
  const below = Map.groupBy(lines, (line) => parents.get(line));
  const build = (line: MergedLine): DocumentPart => {
    const part = partOf(line, mergeContent);
    const children = below.get(line)?.map(build);
    const hasList = line.sources.some((source) => source?.part.children);
    // A part that had a list of children in some version keeps one, even if it is empty now; a
    // part that never had the field doesn't get it.
    return children || hasList ? { ...part, children: children ?? [] } : part;
  };
  return (below.get(undefined) ?? []).map(build);
}

/**
 * Content and children are blanked before the fields are merged, as they come from the pieces and
 * from the nesting instead.
 */
function partOf({ id, sources, pieces }: MergedLine, mergeContent: MergeContent): DocumentPart {
  const parts = sources.map((source) => source?.part);
  const {
    children: _children,
    content: _content,
    ...fields
  } = mergeVersions(parts.map((part) => part && { ...part, content: undefined, children: undefined }));
  // A line that became one of another kind has what belongs to that kind.
  const alike = parts.filter((part) => part && part.type === fields.type) as DocumentPart[];
  // If one user turns a paragraph into a heading with a level while the other colours the
  // paragraph, the merged props have both; the colour goes unless a version that is a heading has
  // that key.
  const isOtherKind = alike.length < parts.length && isJsonObject(fields.props);
  const part = { ...fields, id, ...(isOtherKind && { props: propsFor(fields.props as Fields, alike) }) };
  if (alike.some(({ content }) => isJsonObject(content))) {
    const [base, one, other] = parts.map((source) =>
      isJsonObject(source?.content) ? source.content : undefined,
    );
    // A version without such content takes that of the base, so it counts as unchanged. At least
    // one of the three has it, so neither argument is undefined.
    return { ...part, content: mergeContent(base, (one ?? base ?? other)!, (other ?? base ?? one)!) };
  }
  // Without this, a part that never had content would get an empty string.
  if (pieces.length === 0 && alike.every(({ content }) => content === undefined)) return part;
  const contents = parts.map((source) => source?.content);
  // As the editor writes it, unless only agents have written so far.
  const isPlain = !contents.some(Array.isArray) && pieces.every(({ look }) => sameRecord(look, PLAIN));
  return { ...part, content: isPlain ? pieces.map(({ text }) => text).join('') : contentOf(joined(pieces)) };
}

function propsFor(props: Fields, alike: readonly DocumentPart[]): Fields {
  const known = new Set(alike.flatMap((part) => (isJsonObject(part.props) ? Object.keys(part.props) : [])));
  return Object.fromEntries(Object.entries(props).filter(([key]) => known.has(key)));
}

/** Neighbouring pieces that look the same are one. */
function joined(pieces: readonly Piece[]): Piece[] {
  const all: Piece[] = [];
  for (const { text, look } of pieces) {
    const last = all.at(-1);
    // Two equal things other than text that stand side by side stay two. Text is appended to the
    // copy made below, so the caller's pieces don't change.
    if (last && !look.piece && sameRecord(last.look, look)) last.text += text;
    else all.push({ text, look });
  }
  return all;
}
