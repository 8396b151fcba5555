// Two people in one rich-text document: paragraphs that one of them left alone are as the other has them.

import { sameRecord } from '../records/same-record.ts';
import { hasAddition, longestAddition, mergeTexts } from './merge-texts.ts';

/** A paragraph, heading and so on of the editor, with what is nested in it. */
export type DocumentPart = Readonly<Record<string, unknown>>;

type Parts = readonly DocumentPart[];

function hashOf(text: string): string {
  let hash = 0;
  for (let index = 0; index < text.length; index++) hash = (hash * 31 + text.charCodeAt(index)) >>> 0;
  return `${hash.toString(36)}-${text.length}`;
}

/** Parts that somebody wrote without ids have them from what they say, so that all who open them call them the same. */
export function withIds(parts: Parts): Parts {
  const met = new Map<string, number>();
  return parts.map((part) => {
    if (typeof part !== 'object' || part === null || part.id) return part;
    const hash = hashOf(JSON.stringify(part));
    const count = (met.get(hash) ?? 0) + 1;
    met.set(hash, count);
    return { ...part, id: `${hash}-${count}` };
  });
}

const byId = (parts: Parts) => new Map(parts.map((part) => [part.id, part]));

/** Whether a value says what the other said, with what the editor fills in where an agent has left it out. */
function fillsOut(value: unknown, said: unknown): boolean {
  if (typeof said === 'string' && Array.isArray(value)) return value.length === 1 && value[0]?.text === said;
  if (typeof said !== 'object' || said === null) return value === said;
  if (typeof value !== 'object' || value === null) return false;
  if (Array.isArray(said) && said.length !== (value as unknown[]).length) return false;
  return Object.entries(said).every(([key, part]) => fillsOut((value as DocumentPart)[key], part));
}

interface Piece {
  text: string;
}

const isPiece = (value: unknown): value is Piece => typeof (value as Piece | null)?.text === 'string';

/** The words of a part, piece by piece; nothing for one that holds more than words. */
function piecesOf({ content }: DocumentPart): readonly Piece[] | undefined {
  if (typeof content === 'string') return [{ text: content }];
  return Array.isArray(content) && content.every(isPiece) ? content : undefined;
}

const partsBelow = ({ children }: DocumentPart) => (Array.isArray(children) ? (children as Parts) : []);

/** What kind of part it is, and how it is marked. */
const lookOf = ({ type, props = {} }: DocumentPart) => ({ type, props });

/** What two people made of the same part and of what stands below it; of its words as far as its pieces are the same. */
function mergeParts(base: DocumentPart, mine: DocumentPart, theirs: DocumentPart): DocumentPart {
  const children = mergeDocuments(partsBelow(base), partsBelow(mine), partsBelow(theirs));
  const merged = { ...mine, ...((mine.children || children.length > 0) && { children }) };
  const [before, own, other] = [piecesOf(base), piecesOf(mine), piecesOf(theirs)];
  if (!before || !own || !other) return merged;
  const former = lookOf(base);
  if (fillsOut(lookOf(mine), former) && !fillsOut(lookOf(theirs), former))
    Object.assign(merged, lookOf(theirs));
  if (own.length !== other.length) return merged;
  // An empty part has no piece yet.
  const content = own.map((piece, index) => ({
    ...piece,
    text: mergeTexts(before[index]?.text ?? '', piece.text, other[index]!.text),
  }));
  return { ...merged, content };
}

/** `base` is what both began with. Where both changed the same words, `mine` holds, unless it only added a look. */
export function mergeDocuments(...versions: [base: Parts, mine: Parts, theirs: Parts]): Parts {
  const [base, mine, theirs] = versions.map(withIds) as typeof versions;
  if (sameRecord(base, theirs)) return mine;
  const [before, own, other] = [byId(base), byId(mine), byId(theirs)];
  const isChanged = (part: DocumentPart) => !sameRecord(before.get(part.id), part);
  const merged = mine.flatMap((part) => {
    const former = before.get(part.id);
    const theirPart = other.get(part.id);
    if (!former || (theirPart && !isChanged(theirPart))) return [part];
    if (!fillsOut(part, former)) return [theirPart ? mergeParts(former, part, theirPart) : part];
    return theirPart ? [theirPart] : [];
  });
  // What they have added, or have gone on writing after it was deleted here, goes where it stands with them.
  for (const [index, part] of theirs.entries()) {
    const former = before.get(part.id);
    if (own.has(part.id) || (former && fillsOut(part, former))) continue;
    // Below the nearest part above it that is still there.
    const above = theirs.slice(0, index).findLast(({ id }) => merged.some((kept) => kept.id === id));
    merged.splice(merged.findIndex(({ id }) => id === above?.id) + 1, 0, part);
  }
  return merged;
}

function wordsOf(part: DocumentPart | undefined): string {
  if (!part) return '';
  return [...(piecesOf(part) ?? []).map(({ text }) => text), ...partsBelow(part).map(wordsOf)].join('');
}

const isEmpty = (part: DocumentPart) =>
  piecesOf(part)?.every(({ text }) => !text.trim()) && partsBelow(part).length === 0;

/** Empty paragraphs aside, which stay behind where somebody deletes a line. */
export function isSameDocument(...documents: [one: Parts, other: Parts]): boolean {
  const [one, other] = documents.map((parts) => withIds(parts).filter((part) => !isEmpty(part)));
  return sameRecord(one, other);
}

/** Whether `theirs` has nothing of what `mine` has added to `base`: whoever saved it had not seen it yet. */
export function lacksAdditions(
  started: Parts,
  written: Parts,
  stored: Parts,
  hasPiece = hasAddition,
): boolean {
  const [base, mine, theirs] = [withIds(started), withIds(written), withIds(stored)];
  const [before, other] = [byId(base), byId(theirs)];
  const additions = mine.flatMap((part) => {
    const former = wordsOf(before.get(part.id));
    const text = longestAddition(former, wordsOf(part));
    return text.trim() ? [{ id: part.id, former, text }] : [];
  });
  const isMissing = ({ id, former, text }: (typeof additions)[number]) =>
    !hasPiece(former, wordsOf(other.get(id)), text);
  return additions.length > 0 && additions.every(isMissing);
}
