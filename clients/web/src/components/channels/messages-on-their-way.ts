// Messages that were sent and that the service has not confirmed yet.
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { create } from 'zustand';
import { useChannelMessageStore } from '@/lib/channels/channel-message-store.ts';
import { type ArrivedText, isAmong, type SentText } from '@/lib/saved-text/returned-texts.ts';
import { sendInTurn } from '@/lib/saved-text/sending-in-turn.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';

export interface MessageOnItsWay extends SentText {
  key: number;
}

/** By channel id. */
const useSending = create<Readonly<Record<number, readonly MessageOnItsWay[]>>>()(() => ({}));
const NONE: readonly MessageOnItsWay[] = [];
let sent = 0;

// Whoever signs in next sees nothing of them.
registerOrgScopedReset(() => useSending.setState({}, true));

/** Sends it after those before it, and shows it until then. */
export async function sendMessageInTurn<Result>(
  channelId: number,
  message: Omit<MessageOnItsWay, 'key'>,
  send: () => Promise<Result>,
): Promise<Result> {
  const change = (next: (known: readonly MessageOnItsWay[]) => readonly MessageOnItsWay[]) =>
    useSending.setState((all) => ({ [channelId]: next(all[channelId] ?? NONE) }));
  sent += 1;
  const key = sent;
  change((known) => [...known, { ...message, key }]);
  try {
    return await sendInTurn(`channel ${channelId}`, send);
  } finally {
    // Those behind it go out only now: what the channel has is none of them, also when it says the same.
    const newest = newestMessageId(channelId);
    change((known) =>
      known.filter((each) => each.key !== key).map((each) => ({ ...each, after: newest ?? each.after })),
    );
  }
}

/** 0 for none; nothing while nobody knows the channel's messages. */
export function newestMessageId(channelId: number): number | undefined {
  const load = useChannelMessageStore.getState().cache[channelId];
  const isLoaded = load && !load.loading && !load.error;
  return getChannelState().cache.newestMessageId(channelId) ?? (isLoaded ? 0 : undefined);
}

/** What the user has written there, as far as it is loaded. */
export function ownMessages(channelId: number): ArrivedText[] {
  const userId = readCurrentUser()?.id;
  return getChannelState()
    .cache.messages(channelId)
    .messages.filter(({ sender_user_id }) => sender_user_id === userId)
    .map(({ id, body }) => ({ id, text: body }));
}

/** Whether the channel has it: its event may come before the answer to its sending, or without one. */
export function hasArrived(channelId: number, { text, after = 0 }: SentText): boolean {
  return isAmong(ownMessages(channelId), { text, after });
}

/**
 * The same, surely enough to let go of the text. Before its messages are loaded nothing is known of a channel: an older one
 * may say the same.
 */
export function hasSurelyArrived(channelId: number, sent: SentText): boolean {
  return sent.after !== undefined && hasArrived(channelId, sent);
}

export function useMessagesOnTheirWay(channelId: number): readonly MessageOnItsWay[] {
  return useSending((all) => all[channelId] ?? NONE);
}
