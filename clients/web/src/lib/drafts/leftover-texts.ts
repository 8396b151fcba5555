// Texts whose place disappeared while the user was writing there: a block was deleted, a pod ended, an edit was refused. They
// are offered to be copied until the user closes them, after a restart as well.
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import { draftKeyOf, readStoredDraft, storeDraft, useDraftKey, useStoredDraft } from './draft-storage.ts';

export interface LeftoverText {
  id: string;
  /** Why the text could not stay where it was written. */
  reason: string;
  text: string;
}

/** The current user's. Keep the key for a text that may be left over when the session ends. */
const leftoverKey = () => draftKeyOf('leftover-texts', '');
export const useLeftoverKey = () => useDraftKey('leftover-texts', '');

const isLeftoverText = (value: unknown): value is LeftoverText =>
  isJsonObject(value) && [value.id, value.reason, value.text].every((part) => typeof part === 'string');

const parse = (stored: unknown): readonly LeftoverText[] =>
  Array.isArray(stored) ? stored.filter(isLeftoverText) : [];

export const readLeftoverTexts = (key = leftoverKey()) => parse(readStoredDraft(key));
export const useLeftoverTexts = (key: string) => parse(useStoredDraft(key));

/** Several places may report one text: the field that it was typed in, its refused edits, and other windows. */
const isPartOf = (part: string, whole: string) =>
  whole.startsWith(part) || `\n${whole}\n`.includes(`\n${part}\n`);

export function keepLeftoverText(reason: string, text: string, key = leftoverKey()): void {
  const kept = readLeftoverTexts(key);
  if (text.trim() === '' || kept.some((other) => isPartOf(text, other.text))) return;
  const others = kept.filter((other) => !isPartOf(other.text, text));
  storeDraft(key, [...others, { id: crypto.randomUUID(), reason, text }]);
}

export function closeLeftoverText(key: string, id: string): void {
  const others = readLeftoverTexts(key).filter((text) => text.id !== id);
  storeDraft(key, others.length > 0 ? others : undefined);
}
