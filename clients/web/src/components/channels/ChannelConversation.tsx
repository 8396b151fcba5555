// What people say in a channel and the field to answer in: the same in the page, the pop-out, a narrow window and the
// workspace's bottom panel.
import { Archive } from 'lucide-react';
import { type Ref, useCallback, useImperativeHandle, useRef } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ChannelMessageList, type ChannelMessageListHandle } from './ChannelMessageList.tsx';
import { MessageInput } from './MessageInput.tsx';
import { typeOn } from './type-on.ts';
import type { ChannelChat } from './use-channel-chat.ts';

export interface ChannelConversationProps {
  chat: ChannelChat;
  /** Of the field; by default it names the channel. */
  placeholder?: string;
  /** For low places, such as the workspace's bottom panel. */
  compact?: boolean;
  ref?: Ref<ChannelMessageListHandle>;
}

export function ChannelConversation({ chat, placeholder, compact, ref }: ChannelConversationProps) {
  const t = useTranslations();
  const { channelId, currentChannel } = chat;
  const input = useRef<{ focus: () => void }>(null);
  const list = useRef<ChannelMessageListHandle>(null);
  const writeOn = useCallback(() => input.current?.focus(), []);
  useImperativeHandle(
    ref,
    () => ({
      showMessage(messageId) {
        writeOn();
        return list.current?.showMessage(messageId) ?? false;
      },
    }),
    [writeOn],
  );

  if (currentChannel?.is_member === false) {
    const isPrivate = currentChannel.visibility === 'private';
    return (
      <p className="grid min-h-0 flex-1 place-items-center px-6 text-center text-muted-foreground">
        {/* Nobody joins a private one by themselves. */}
        {t(`channels.actions.${isPrivate ? 'privateToOthers' : 'joinToParticipate'}`)}
      </p>
    );
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the field in it
    <div
      key={channelId}
      className="flex min-h-0 flex-1 flex-col"
      onKeyDown={(event) => typeOn(event, writeOn)}
    >
      <ChannelMessageList ref={list} chat={chat} onDone={writeOn} />
      {currentChannel?.is_archived ? (
        <p className="flex shrink-0 items-center justify-center gap-2 border-t bg-secondary px-4 py-3 text-muted-foreground">
          <Archive className="size-4 shrink-0" />
          {t('channels.archivedBanner')}
        </p>
      ) : (
        <MessageInput
          ref={input}
          onSend={chat.handleSendMessage}
          channelId={channelId}
          channelName={chat.channelName}
          placeholder={placeholder}
          compact={compact}
        />
      )}
    </div>
  );
}
