// The user's messages that a channel has, to tell whether an unconfirmed one has arrived.
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { useChannelMessageStore } from '@/lib/channels/channel-message-store.ts';
import type { ArrivedMessage } from '@/lib/drafts/draft-record.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { structuredContent } from './message-content.ts';

/** 0 for a channel without messages. Undefined while the messages are not loaded. */
export function newestMessageId(channelId: number): number | undefined {
  const load = useChannelMessageStore.getState().cache[channelId];
  const isLoaded = load && !load.loading && !load.error;
  return getChannelState().cache.newestMessageId(channelId) ?? (isLoaded ? 0 : undefined);
}

/** Only the loaded messages. */
export function ownMessages(channelId: number): ArrivedMessage[] {
  const userId = readCurrentUser()?.id;
  return getChannelState()
    .cache.messages(channelId)
    .messages.filter(({ sender_user_id }) => sender_user_id === userId)
    .map(({ id, body, content }) => ({ id, text: body, file: structuredContent(content)?.attachment_key }));
}
