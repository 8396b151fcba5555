// What people have begun to write and not sent: messages, prompts, comments. It outlives its screen and the window, and
// belongs to whoever wrote it, in the organisation where they did: nobody else on this machine sees it.
//
// A place names one such text together with its owner. Whoever sends a text keeps the place of that moment, so that a
// refusal that comes late brings the text back to the same person.

import { parseJson } from '@corvantile/state/messages/json-text.ts';
import { useSyncExternalStore } from 'react';
import { currentOrgSlug, currentPerson, useAuthStore } from '@/lib/session/auth-store.ts';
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
  | 'open-forms';

try {
  renameOlderPlaces(window.localStorage);
} catch (error) {
  console.warn('Texts of an older version stay where they are:', error);
}

/** As far as this window has asked. */
const known = new Map<string, unknown>();
/** Places of which this window holds more than can be stored, such as a file on its way. */
const fuller = new Set<string>();
const listeners = new Set<() => void>();

export function unsentPlace(kind: UnsentKind, id: string | number): string {
  return `corvantile.${kind}:${currentPerson()}:${currentOrgSlug()}:${id}`;
}

/** The same for a screen, which may outlive its person. */
export function useUnsentPlace(kind: UnsentKind, id: string | number): string {
  return useAuthStore(() => unsentPlace(kind, id));
}

export function readUnsent<Draft>(place: string): Draft | undefined {
  if (!known.has(place)) known.set(place, readStored(place));
  return known.get(place) as Draft | undefined;
}

export function useUnsent<Draft>(place: string): Draft | undefined {
  return useSyncExternalStore(listen, () => readUnsent<Draft>(place));
}

/** Nothing removes it. `stored` is what another window or the next start finds, if that is less. */
export function keepUnsent<Draft>(place: string, draft: Draft | undefined, stored = draft): void {
  known.set(place, draft);
  if (stored === draft) fuller.delete(place);
  else fuller.add(place);
  try {
    if (stored === undefined) window.localStorage.removeItem(place);
    else window.localStorage.setItem(place, JSON.stringify(stored));
  } catch (error) {
    console.warn('What is written here is kept only while this window is open:', error);
  }
  for (const tell of listeners) tell();
}

function readStored(place: string): unknown {
  try {
    const text = window.localStorage.getItem(place);
    return text === null ? undefined : parseJson(text);
  } catch (error) {
    console.warn('A stored text is unreadable:', error);
    return undefined;
  }
}

function listen(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Another window of the same person has written there. */
window.addEventListener('storage', ({ key }) => {
  if (key === null || !known.has(key) || fuller.has(key)) return;
  known.delete(key);
  for (const tell of listeners) tell();
});
