// What people have begun to write and not sent: messages, prompts, comments. It outlives its screen and the window, and
// belongs to its writer, in the organisation where it was written: nobody else on this machine sees it.
//
// A place names one such text together with its owner. Whoever sends a text keeps the place of that moment, so that a
// refusal that comes late brings the text back to the same person. All windows read and write the same storage, and none
// keeps a copy of its own.

import { parseJson } from '@corvantile/state/messages/json-text.ts';
import { useCallback, useSyncExternalStore } from 'react';
import { currentOrgSlug, currentPerson, useAuthStore } from '@/lib/session/auth-store.ts';
import { noteChange, restoredPlaces } from './draft-journal.ts';
import { renameOlderPlaces } from './older-places.ts';

export type UnsentKind =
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
  | 'open-forms';

try {
  renameOlderPlaces(window.localStorage);
} catch (error) {
  console.warn('Texts of an older version stay where they are:', error);
}

/** The stored texts as they were last read, so that the same text gives the same object. */
const lastRead = new Map<string, { json: string; value: unknown }>();
/** What is not stored: it says nothing yet, or there is no room. It ends when another window writes at the same place. */
const unstored = new Map<string, unknown>();
const listeners = new Map<string, Set<() => void>>();

export function unsentPlace(kind: UnsentKind, id: string | number): string {
  // What people write to the service's operators belongs to no organisation.
  const organization = kind.startsWith('support-') ? '' : currentOrgSlug();
  return `corvantile.${kind}:${currentPerson()}:${organization}:${id}`;
}

/** The same for a screen, which may outlive its person. */
export function useUnsentPlace(kind: UnsentKind, id: string | number): string {
  return useAuthStore(() => unsentPlace(kind, id));
}

export function readUnsent<Draft>(place: string): Draft | undefined {
  return (unstored.has(place) ? unstored.get(place) : readStored(place)) as Draft | undefined;
}

export function useUnsent<Draft>(place: string): Draft | undefined {
  const listen = useCallback((listener: () => void) => listenTo(place, listener), [place]);
  return useSyncExternalStore(listen, () => readUnsent<Draft>(place));
}

/** Nothing removes it. What is not worth storing is there for this window alone. Gives whether others can read it. */
export function keepUnsent<Draft>(place: string, draft: Draft | undefined, isWorthStoring = true): boolean {
  let isStored = isWorthStoring;
  unstored.delete(place);
  try {
    const json = draft === undefined || !isWorthStoring ? null : JSON.stringify(draft);
    const isNews = json !== window.localStorage.getItem(place);
    if (json === null) {
      window.localStorage.removeItem(place);
    } else {
      window.localStorage.setItem(place, json);
      lastRead.set(place, { json, value: draft });
    }
    if (isNews) noteChange(place, json);
  } catch (error) {
    console.warn('What is written here is kept only while this window is open:', error);
    isStored = false;
  }
  if (draft !== undefined && !isStored) unstored.set(place, draft);
  tell(place);
  return isStored;
}

function readStored(place: string): unknown {
  let json: string | null;
  try {
    json = window.localStorage.getItem(place);
  } catch (error) {
    console.warn('A stored text is unreadable:', error);
    return undefined;
  }
  if (json === null) {
    lastRead.delete(place);
    return undefined;
  }
  const known = lastRead.get(place);
  if (known?.json === json) return known.value;
  const value = parseJson(json);
  lastRead.set(place, { json, value });
  return value;
}

/** All places of a kind that hold something, those of other users included. */
export function storedPlaces(kind: UnsentKind): string[] {
  return Object.keys(window.localStorage).filter((place) => place.startsWith(`corvantile.${kind}:`));
}

export function listenTo(place: string, listener: () => void): () => void {
  const here = listeners.get(place) ?? new Set();
  listeners.set(place, here.add(listener));
  return () => {
    here.delete(listener);
    if (here.size === 0 && listeners.get(place) === here) listeners.delete(place);
  };
}

function tell(place: string): void {
  for (const listener of listeners.get(place) ?? []) listener();
}

/** Settles when the texts of before a crash are there again. */
export const restored: Promise<void> = restoredPlaces.then((places) => places.forEach(tell));

/** Another window of the same person has written there, or everything was cleared. */
window.addEventListener('storage', ({ key }) => {
  for (const place of key === null ? listeners.keys() : [key]) {
    unstored.delete(place);
    tell(place);
  }
});
