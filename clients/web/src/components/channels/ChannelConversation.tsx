// The messages of a channel and the input field below them, for the channel page, the pop-out window, narrow windows and the
// workspace's bottom panel.
import { Archive } from 'lucide-react';
import { type Ref, useCallback, useImperativeHandle, useRef } from 'react';
import { UnsentText } from '@/components/ui/UnsentText.tsx';
import { useDraftKey } from '@/lib/drafts/draft-storage.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ChannelMessageList, type ChannelMessageListHandle } from './ChannelMessageList.tsx';
import { MessageInput } from './MessageInput.tsx';
import { focusOnTyping } from './type-to-focus.ts';
import type { ChannelChat } from './use-channel-chat.ts';

export interface ChannelConversationProps {
  chat: ChannelChat;
  /** For the input field. By default it names the channel. */
  placeholder?: string;
  /** For panels with little height. */
  compact?: boolean;
  ref?: Ref<ChannelMessageListHandle>;
}

export function ChannelConversation({ chat, placeholder, compact, ref }: ChannelConversationProps) {
  const t = useTranslations();
  const { channelId, currentChannel } = chat;
  const draftKey = useDraftKey('channel-drafts', channelId);
  const input = useRef<{ focus: () => void }>(null);
  const list = useRef<ChannelMessageListHandle>(null);
  const focusInput = useCallback(() => input.current?.focus(), []);
  useImperativeHandle(
    ref,
    () => ({
      showMessage(messageId) {
        focusInput();
        return list.current?.showMessage(messageId) ?? false;
      },
    }),
    [focusInput],
  );

  if (currentChannel?.is_member === false) {
    const isPrivate = currentChannel.visibility === 'private';
    return (
      <>
        <p className="grid min-h-0 flex-1 place-items-center px-6 text-center text-muted-foreground">
          {/* Only members can add others to a private channel. */}
          {t(`channels.actions.${isPrivate ? 'privateToOthers' : 'joinToParticipate'}`)}
        </p>
        <UnsentText draftKey={draftKey} />
      </>
    );
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only passes keys on to the input field
    <div
      key={channelId}
      className="flex min-h-0 flex-1 flex-col"
      onKeyDown={(event) => focusOnTyping(event, focusInput)}
    >
      <ChannelMessageList ref={list} chat={chat} onDone={focusInput} />
      {currentChannel?.is_archived ? (
        <>
          <UnsentText draftKey={draftKey} />
          <p className="flex shrink-0 items-center justify-center gap-2 border-t bg-secondary px-4 py-3 text-muted-foreground">
            <Archive className="size-4 shrink-0" />
            {t('channels.archivedBanner')}
          </p>
        </>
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
