// Texts that were sent and that the service has not confirmed yet. They go one after the other, so that they stand in the
// order in which they were written, however the line behaves.
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { create } from 'zustand';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';

export interface SentText {
  text: string;
  /** The newest message that was known before it; 0 for none. */
  after: number;
}

export interface MessageOnItsWay extends SentText {
  key: number;
}

/** By channel id. */
const useSending = create<Readonly<Record<number, readonly MessageOnItsWay[]>>>()(() => ({}));
const lastSends = new Map<number, Promise<unknown>>();
const NONE: readonly MessageOnItsWay[] = [];
let sent = 0;

// Whoever signs in next sees nothing of them, and waits for none.
registerOrgScopedReset(() => {
  useSending.setState({}, true);
  lastSends.clear();
});

/** Sends it once those before it have come through or failed. */
export async function sendInTurn<Result>(
  channelId: number,
  message: Omit<MessageOnItsWay, 'key'>,
  send: () => Promise<Result>,
): Promise<Result> {
  const change = (next: (known: readonly MessageOnItsWay[]) => readonly MessageOnItsWay[]) =>
    useSending.setState((all) => ({ [channelId]: next(all[channelId] ?? NONE) }));
  sent += 1;
  const key = sent;
  change((known) => [...known, { ...message, key }]);
  const before = lastSends.get(channelId);
  const sending = before ? before.then(send, send) : send();
  lastSends.set(channelId, sending);
  try {
    return await sending;
  } finally {
    change((known) => known.filter((each) => each.key !== key));
    if (lastSends.get(channelId) === sending) lastSends.delete(channelId);
  }
}

export function newestMessageId(channelId: number): number {
  return getChannelState().cache.newestMessageId(channelId) ?? 0;
}

/** Whether the channel has it: its event may come before the answer to its sending, or without one. */
export function hasArrived(channelId: number, { text, after }: SentText): boolean {
  const userId = readCurrentUser()?.id;
  const { messages } = getChannelState().cache.messages(channelId);
  return messages.some(
    ({ id, body, sender_user_id }) => id > after && body === text && sender_user_id === userId,
  );
}

/**
 * The same, surely enough to let go of the text. Before its messages are loaded nothing is known of a channel: an older one
 * may say the same.
 */
export function hasSurelyArrived(channelId: number, sent: SentText): boolean {
  return sent.after > 0 && hasArrived(channelId, sent);
}

export function useMessagesOnTheirWay(channelId: number): readonly MessageOnItsWay[] {
  return useSending((all) => all[channelId] ?? NONE);
}
