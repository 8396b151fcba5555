// The user's unconfirmed messages, at the end of the conversation.
import { TextsOnTheirWay } from '@/components/ui/TextsOnTheirWay.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { useChannelDraft, useDropArrivedMessages } from './channel-drafts.ts';
import { type ChannelMessageView, continuesGroup } from './channel-message-view.ts';
import { SenderAvatar, SenderLine } from './MessageSender.tsx';
import { ownMessages } from './own-messages.ts';

const DELAY_MS = 200;

export interface UnconfirmedMessagesProps {
  channelId: number;
  messages: readonly ChannelMessageView[];
}

/**
 * The list of messages serves two purposes. Each new list triggers a check whether texts in the
 * draft have arrived after all, and its last message decides whether the heading is needed.
 */
export function UnconfirmedMessages({ channelId, messages }: UnconfirmedMessagesProps) {
  const { draft } = useChannelDraft(channelId);
  useDropArrivedMessages(channelId, messages);
  return (
    <TextsOnTheirWay
      draft={draft}
      readArrived={() => ownMessages(channelId)}
      patienceMs={DELAY_MS}
      heading={<OwnName after={messages.at(-1)} />}
      className="py-0.5 pr-4 pl-14"
    />
  );
}

/** After another user's message, the unconfirmed ones need a line with the sender. */
function OwnName({ after }: { after: ChannelMessageView | undefined }) {
  const t = useTranslations();
  const user = useCurrentUser();
  // Without a current user there is no name to show, and the message below couldn't be built.
  if (!user) return null;
  // Exists only for this render, so that continuesGroup and the sender components can treat the
  // unconfirmed texts like a real message. It is never sent or stored, and its id of 0 and empty
  // body are fillers.
  const message = { id: 0, body: '', messageType: 'text', createdAt: new Date().toISOString(), user };
  // If the last message already belongs to the same group, its sender line covers the unconfirmed
  // texts too. In an empty channel, after is undefined.
  if (continuesGroup(message, after)) return null;
  return (
    <div className="-mb-0.5 flex h-7 gap-3 px-4 pt-2">
      <SenderAvatar message={message} />
      <SenderLine message={message} time="" t={t} />
    </div>
  );
}
