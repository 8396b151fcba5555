// What the service has of the user's messages in a channel, to tell whether one that was sent has arrived.
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { useChannelMessageStore } from '@/lib/channels/channel-message-store.ts';
import type { ArrivedMessage } from '@/lib/drafts/draft-record.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { structuredContent } from './message-content.ts';

/** 0 for none; nothing while the channel's messages are not loaded. */
export function newestMessageId(channelId: number): number | undefined {
  const load = useChannelMessageStore.getState().cache[channelId];
  const isLoaded = load && !load.loading && !load.error;
  return getChannelState().cache.newestMessageId(channelId) ?? (isLoaded ? 0 : undefined);
}

/** As far as they are loaded. */
export function ownMessages(channelId: number): ArrivedMessage[] {
  const userId = readCurrentUser()?.id;
  return getChannelState()
    .cache.messages(channelId)
    .messages.filter(({ sender_user_id }) => sender_user_id === userId)
    .map(({ id, body, content }) => ({ id, text: body, file: structuredContent(content)?.attachment_key }));
}
