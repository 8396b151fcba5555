// Drafts of messages in channels, prompts to agents, comments and replies to support tickets. A message that is sent leaves
// the input field, but stays stored until the service has confirmed it: see `draft-record.ts`.
import { useMemo } from 'react';
import { openWindows, WINDOW_ID } from '@/lib/window/open-windows.ts';
import { nextRevision } from './draft-journal.ts';
import {
  type ArrivedMessage,
  beginSending,
  confirmSent,
  type DraftContent,
  type DraftRecord,
  dropArrived,
  findArrived,
  isWorthStoring,
  readDraftRecord,
  returnToDraft,
  type UnconfirmedMessage,
  changeDraft as withChange,
} from './draft-record.ts';
import {
  type DraftKind,
  draftsRestored,
  readStoredDraft,
  storeDraft,
  storedDraftKeys,
  useStoredDraft,
} from './draft-storage.ts';

const MESSAGE_KINDS: readonly DraftKind[] = [
  'channel-drafts',
  'agent-prompts',
  'ticket-comments',
  'block-comments',
  'support-replies',
];

export const readDraft = (key: string): DraftRecord => readDraftRecord(readStoredDraft(key));

export function useDraft(key: string): DraftRecord {
  const stored = useStoredDraft(key);
  return useMemo(() => readDraftRecord(stored), [stored]);
}

/** Applies a change to the current record, which another window may have changed since this one has rendered it. */
function update(key: string, change: (draft: DraftRecord) => DraftRecord): DraftRecord {
  const draft = readDraft(key);
  const changed = change(draft);
  if (changed === draft) return draft;
  // The counter can't grow while the local storage is full.
  const next = { ...changed, revision: Math.max(nextRevision(), draft.revision + 1) };
  storeDraft(key, isEmpty(next) ? undefined : next, isWorthStoring(next));
  return next;
}

const isEmpty = (draft: DraftRecord) => draft.text === '' && !isWorthStoring(draft);

/** `seen` is the draft that was on show when the user typed. */
export function changeDraft(key: string, change: Partial<DraftContent>, seen?: DraftRecord): void {
  update(key, (draft) => withChange(draft, change, seen));
}

export function discardDraft(key: string): void {
  storeDraft(key, undefined);
}

/** Reads the user's messages that the service has, as far as they are loaded. */
export type ReadArrived = () => readonly ArrivedMessage[];

/** Messages that this window is sending, by id. */
const unanswered = new Map<string, { key: string; readArrived: ReadArrived }>();

/** The newest id that the service gave to a message from each draft. The messages that are loaded may be older. */
const newestSent = new Map<string, number>();

/** Messages that are sent from this draft from now on get greater ids. */
export const newestArrived = (key: string): number => newestSent.get(key) ?? 0;

/** For conversations whose ids start again, as when an agent is restarted. */
export const forgetArrived = (key: string): void => void newestSent.delete(key);

/**
 * Moves the message out of the draft and sends it. `send` resolves with the id that the service gave to the message, if it
 * tells. If sending fails, the message is returned to the draft and this rejects, unless the service has the message after
 * all. Resolves with that id. A message that was returned is sent again under the same `draftId`.
 */
export async function sendFromDraft(
  key: string,
  message: DraftContent & Pick<UnconfirmedMessage, 'after'>,
  send: (draftId: string) => Promise<number | undefined>,
  readArrived: ReadArrived,
): Promise<number | undefined> {
  const id = readDraft(key).returned[0]?.id ?? crypto.randomUUID();
  unanswered.set(id, { key, readArrived });
  const after = message.after === undefined ? undefined : Math.max(message.after, newestArrived(key));
  update(key, (draft) => beginSending(draft, { ...message, after, id, window: WINDOW_ID }));
  try {
    const arrivedId = await send(id);
    newestSent.set(key, Math.max(arrivedId ?? 0, newestArrived(key)));
    update(key, (draft) => confirmSent(draft, id, arrivedId));
    return arrivedId;
  } catch (failure) {
    update(key, (draft) => returnToDraft(draft, (sent) => sent.id === id));
    const arrivedId = dropArrivedFrom(key, readArrived).get(id);
    if (arrivedId === undefined) throw failure;
    return arrivedId;
  } finally {
    unanswered.delete(id);
  }
}

/**
 * Removes returned messages that the service has after all: only the reply was lost. Returns their ids at the service by
 * their ids in the draft.
 */
export function dropArrivedFrom(key: string, readArrived: ReadArrived): ReadonlyMap<string, number> {
  const draft = readDraft(key);
  if (draft.returned.length === 0) return new Map();
  const found = findArrived(draft, readArrived());
  update(key, () => dropArrived(draft, found));
  return new Map([...found].map(([{ id }, arrivedId]) => [id, arrivedId]));
}

// A closing window gets no replies any more. If the window stays open after all, the reply still counts.
window.addEventListener('pagehide', () => {
  for (const [id, { key }] of unanswered)
    update(key, (draft) => returnToDraft(draft, (sent) => sent.id === id));
  for (const { key, readArrived } of unanswered.values()) dropArrivedFrom(key, readArrived);
});

/** After a crash: returns the messages that closed windows were sending to their drafts. */
async function returnAbandonedMessages(): Promise<void> {
  await draftsRestored;
  const open = await openWindows();
  const isAbandoned = ({ window }: UnconfirmedMessage) => !open.has(window ?? '');
  for (const key of MESSAGE_KINDS.flatMap(storedDraftKeys))
    update(key, (draft) => returnToDraft(draft, isAbandoned));
}
returnAbandonedMessages().catch((error) =>
  console.warn('Unconfirmed messages of closed windows could not be returned to their drafts:', error),
);
