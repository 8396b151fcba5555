// Drafts: texts that the user has begun and the service doesn't have yet. They outlive their screen, the window and a crash,
// and belong to one user in one organisation: no other user of this machine sees them.
//
// How the files of this folder work together:
// - `draft-storage.ts` keeps every draft in the local storage, which all windows share. No window has a copy of its own.
// - `draft-journal.ts` writes each change to IndexedDB as well, for the next start after a crash, and when the local storage is
//   full.
// - `message-drafts.ts` has the drafts of messages, prompts and comments, and keeps what was sent until the service has
//   confirmed it. The rules for that are in `draft-record.ts`.
// - `use-autosave.ts` saves texts by itself while the user types, such as descriptions. It debounces with
//   `debounced-save.ts`, merges with what others write by `text-versions.ts`, and stores what could not be saved through
//   `autosave-storage.ts`.
// - `leftover-texts.ts` has texts whose place disappeared, for the user to copy.
// - `form-draft.ts` keeps half-filled forms of dialogs, in memory only.
// - `pending-files.ts` keeps files that were chosen and not uploaded yet.

import { parseJson } from '@corvantile/state/messages/json-text.ts';
import { useCallback, useSyncExternalStore } from 'react';
import { currentOrgSlug, currentPerson, useAuthStore } from '@/lib/session/auth-store.ts';
import { KeyedListeners } from '@/lib/window/keyed-listeners.ts';
import { entryKeys, followEntries, readEntry, restoredKeys, writeEntry } from './draft-journal.ts';
import { migrateDrafts } from './migrate-drafts.ts';

/** Part of the stored keys: a renamed kind would lose the drafts that users have. */
export type DraftKind =
  | 'channel-drafts'
  | 'message-edits'
  | 'agent-prompts'
  | 'new-tickets'
  | 'ticket-comments'
  | 'block-comments'
  | 'refused-texts'
  | 'support-replies'
  | 'support-files'
  | 'support-tickets'
  | 'inline-edits'
  | 'leftover-texts'
  | 'open-forms';

try {
  migrateDrafts(window.localStorage);
} catch (error) {
  console.warn('Failed to migrate the drafts of an older version:', error);
}

/** The drafts as they were last parsed, so that the same JSON gives the same object. */
const parsed = new Map<string, { json: string; value: unknown }>();
/** Drafts of this window alone, not worth storing yet. A draft that another window stores under the same key replaces them. */
const unstored = new Map<string, unknown>();
const listeners = new KeyedListeners();

/** The key of a draft of the current user. Keep it while sending, so that a late failure finds the same user's draft. */
export function draftKeyOf(kind: DraftKind, id: string | number): string {
  // Support tickets belong to the user, whatever the organisation.
  const organization = kind.startsWith('support-') ? '' : currentOrgSlug();
  return `corvantile.${kind}:${currentPerson()}:${organization}:${id}`;
}

/** The same for a component: it follows the current user and organisation. */
export function useDraftKey(kind: DraftKind, id: string | number): string {
  return useAuthStore(() => draftKeyOf(kind, id));
}

export function readStoredDraft<Draft>(key: string): Draft | undefined {
  return (unstored.has(key) ? unstored.get(key) : parseStored(key)) as Draft | undefined;
}

export function useStoredDraft<Draft>(key: string): Draft | undefined {
  const subscribe = useCallback((listener: () => void) => subscribeToDraft(key, listener), [key]);
  return useSyncExternalStore(subscribe, () => readStoredDraft<Draft>(key));
}

/** For drafts that are plain texts. Anything else under the key is damaged and counts as no draft. */
export function useStoredText(key: string): string | undefined {
  const stored = useStoredDraft<unknown>(key);
  return typeof stored === 'string' ? stored : undefined;
}

/** Stores a draft, or removes it when it is undefined. One that is not worth storing stays in this window's memory. */
export function storeDraft<Draft>(key: string, draft: Draft | undefined, isWorthStoring = true): void {
  unstored.delete(key);
  const json = draft === undefined || !isWorthStoring ? null : JSON.stringify(draft);
  writeEntry(key, json);
  if (json !== null) parsed.set(key, { json, value: draft });
  else if (draft !== undefined) unstored.set(key, draft);
  notify(key);
}

function parseStored(key: string): unknown {
  const json = readEntry(key);
  if (json === null) {
    parsed.delete(key);
    return undefined;
  }
  const known = parsed.get(key);
  if (known?.json === json) return known.value;
  const value = parseJson(json);
  parsed.set(key, { json, value });
  return value;
}

/** The keys of all stored drafts of a kind, including those of other users. */
export function storedDraftKeys(kind: DraftKind): string[] {
  return entryKeys().filter((key) => key.startsWith(`corvantile.${kind}:`));
}

export function subscribeToDraft(key: string, listener: () => void): () => void {
  return listeners.subscribe(key, listener);
}

function notify(key: string): void {
  for (const listener of listeners.of(key)) listener();
}

/** Settles when the drafts that a crash had lost are restored. */
export const draftsRestored: Promise<void> = restoredKeys.then((keys) => keys.forEach(notify));

followEntries((changed) => {
  for (const key of changed === null ? listeners.keys() : [changed]) {
    unstored.delete(key);
    notify(key);
  }
});
