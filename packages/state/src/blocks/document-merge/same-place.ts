// A picture, a table and the like take the place and the id of the empty line in which they are inserted. When two users do
// so in one line, these are still two things.

import { isJsonObject } from '../../messages/json-text.ts';
import type { DocumentPart } from './document-part.ts';
import { holdsText, type Line } from './flat-document.ts';
import { hashOf } from './part-ids.ts';

/** Gives one of two things that were inserted in the same line an id of its own: in both windows the same. */
export function separateInserted(base: readonly Line[], one: readonly Line[], other: readonly Line[]): void {
  const former = new Map(base.map((line) => [line.id, line]));
  const theirs = new Map(other.map((line) => [line.id, line]));
  for (const line of one) {
    const before = former.get(line.id);
    const twin = theirs.get(line.id);
    // A file without an address was being uploaded: both may have pasted one of the same name.
    const isKnown = before && !holdsText(before.part) && fileOf(before.part).url !== '';
    if (!twin || isKnown || isSameThing(line.part, twin.part)) continue;
    const texts = [line, twin].filter(({ part }) => holdsText(part));
    // What was written in the former line gets a line of its own when the lines are merged.
    if (texts.length === 2 || (texts.length === 1 && before)) continue;
    if (before) before.pieces = [];
    const moved = rankOf(line) < rankOf(twin) ? line : twin;
    moved.id = `${moved.id}-${hashOf(rankOf(moved))}`;
  }
}

const fileOf = ({ props }: DocumentPart) => {
  const { url = '', name = '' } = isJsonObject(props) ? props : {};
  return { url: String(url), name: String(name) };
};

/** For two parts that hold no text. A file has no address until it is uploaded. */
export function isSameThing(part: DocumentPart, other: DocumentPart): boolean {
  if (part.type !== other.type) return false;
  const [file, otherFile] = [fileOf(part), fileOf(other)];
  return file.url && otherFile.url ? file.url === otherFile.url : file.name === otherFile.name;
}

/** The greater one keeps its id. That is a file which is being uploaded: the editor will look for it by this id. */
function rankOf({ part }: Line): string {
  const { url, name } = fileOf(part);
  const rank = holdsText(part) ? 0 : url ? 1 : 2;
  return `${rank} ${part.type} ${name} ${url}`;
}
