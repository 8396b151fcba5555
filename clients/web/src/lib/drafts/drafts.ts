// The drafts of messages: in channels, to agents, in comments and support tickets. What is sent leaves the box, but not the
// disk, until the service has taken it: see `draft-record.ts`.
import { useMemo } from 'react';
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
  takeBack,
  type UnconfirmedMessage,
  changeDraft as withChange,
} from './draft-record.ts';
import { openWindows, WINDOW_ID } from './open-windows.ts';
import {
  keepUnsent,
  readUnsent,
  restored,
  storedPlaces,
  type UnsentKind,
  useUnsent,
} from './unsent-texts.ts';

const MESSAGE_KINDS: readonly UnsentKind[] = [
  'channel-drafts',
  'agent-prompts',
  'ticket-comments',
  'block-comments',
  'support-replies',
];

export const readDraft = (place: string): DraftRecord => readDraftRecord(readUnsent(place));

export function useDraft(place: string): DraftRecord {
  const stored = useUnsent(place);
  return useMemo(() => readDraftRecord(stored), [stored]);
}

/** Changes the record as it is now, whichever window has written there last. */
function update(place: string, change: (draft: DraftRecord) => DraftRecord): DraftRecord {
  const draft = readDraft(place);
  const changed = change(draft);
  if (changed === draft) return draft;
  const next = { ...changed, revision: nextRevision() };
  keepUnsent(place, isEmpty(next) ? undefined : next, isWorthStoring(next));
  return next;
}

const isEmpty = (draft: DraftRecord) => draft.text === '' && !isWorthStoring(draft);

/** `seen` is the draft as it was shown when the user typed. */
export function changeDraft(place: string, change: Partial<DraftContent>, seen?: DraftRecord): void {
  update(place, (draft) => withChange(draft, change, seen));
}

export function forgetDraft(place: string): void {
  keepUnsent(place, undefined);
}

/** What the service has of the writer at this moment, as far as it is loaded. */
export type ReadArrived = () => readonly ArrivedMessage[];

/** Messages that this window has sent and that have no answer yet. */
const unanswered = new Map<string, { place: string; readArrived: ReadArrived }>();

/** By place, the newest id that the service gave to a message from there. What is loaded here may be older. */
const newestSent = new Map<string, number>();

/** What is sent from there now can only arrive after this one. */
export const newestArrived = (place: string): number => newestSent.get(place) ?? 0;

/** For when the ids of a place begin anew. */
export const forgetArrived = (place: string): void => void newestSent.delete(place);

/**
 * Takes the message out of the box and sends it. `send` gives the id under which the service has it, if it tells. When
 * sending fails, it stands in the box again, and this rejects, unless the service has the message after all. Gives that id.
 */
export async function sendFromDraft(
  place: string,
  message: DraftContent & Pick<UnconfirmedMessage, 'after'>,
  send: () => Promise<number | undefined>,
  readArrived: ReadArrived,
): Promise<number | undefined> {
  const id = crypto.randomUUID();
  unanswered.set(id, { place, readArrived });
  const after = message.after === undefined ? undefined : Math.max(message.after, newestArrived(place));
  update(place, (draft) => beginSending(draft, { ...message, after, id, window: WINDOW_ID }));
  try {
    const arrivedId = await send();
    newestSent.set(place, Math.max(arrivedId ?? 0, newestArrived(place)));
    update(place, (draft) => confirmSent(draft, id, arrivedId));
    return arrivedId;
  } catch (failure) {
    update(place, (draft) => takeBack(draft, (sent) => sent.id === id));
    const arrivedId = dropArrivedFrom(place, readArrived).get(id);
    if (arrivedId === undefined) throw failure;
    return arrivedId;
  } finally {
    unanswered.delete(id);
  }
}

/** Takes out of the box what came back although the service has it. Gives the ids that these messages have there. */
export function dropArrivedFrom(place: string, readArrived: ReadArrived): ReadonlyMap<string, number> {
  const draft = readDraft(place);
  if (draft.returned.length === 0) return new Map();
  const found = findArrived(draft, readArrived());
  update(place, () => dropArrived(draft, found));
  return new Map([...found].map(([{ id }, arrivedId]) => [id, arrivedId]));
}

// A window that closes hears no answer any more. It may only seem to close: then the answer still counts.
window.addEventListener('pagehide', () => {
  for (const [id, { place }] of unanswered)
    update(place, (draft) => takeBack(draft, (sent) => sent.id === id));
  for (const { place, readArrived } of unanswered.values()) dropArrivedFrom(place, readArrived);
});

/** Puts back what windows were sending that ended without a word, as in a crash. */
async function bringBackAbandoned(): Promise<void> {
  await restored;
  const open = await openWindows();
  const isAbandoned = ({ window }: UnconfirmedMessage) => !open.has(window ?? '');
  for (const place of MESSAGE_KINDS.flatMap(storedPlaces))
    update(place, (draft) => takeBack(draft, isAbandoned));
}
bringBackAbandoned().catch((error) => console.warn('Unconfirmed messages stay where they are:', error));
