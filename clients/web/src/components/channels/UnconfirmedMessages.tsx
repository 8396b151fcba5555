// What the user has sent and the service has not confirmed yet, at the foot of the conversation: nobody wonders where a text
// has gone. On a good line it never shows.
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { stillOnTheirWay } from '@/lib/saved-text/draft-record.ts';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { useChannelDraft, useDraftWithoutArrived } from './channel-drafts.ts';
import { type ChannelMessageView, continuesGroup } from './channel-message-view.ts';
import { SenderAvatar, SenderLine } from './MessageSender.tsx';
import { ownMessages } from './own-messages.ts';

const PATIENCE_MS = 200;

export interface UnconfirmedMessagesProps {
  channelId: number;
  messages: readonly ChannelMessageView[];
}

export function UnconfirmedMessages({ channelId, messages }: UnconfirmedMessagesProps) {
  const { draft } = useChannelDraft(channelId);
  useDraftWithoutArrived(channelId, messages);
  const waiting = stillOnTheirWay(draft, ownMessages(channelId)).filter(({ text }) => text);
  return waiting.map(({ id, text }, index) => (
    <Unconfirmed key={id}>
      {index === 0 && <OwnName after={messages.at(-1)} />}
      <p className="whitespace-pre-line break-words py-0.5 pr-4 pl-14">{text}</p>
    </Unconfirmed>
  ));
}

function Unconfirmed({ children }: { children: ReactNode }) {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  return isLate && <div className="opacity-50">{children}</div>;
}

/** Below somebody else's message a text would seem to be theirs. */
function OwnName({ after }: { after: ChannelMessageView | undefined }) {
  const t = useTranslations();
  const user = useCurrentUser();
  if (!user) return null;
  const message = { id: 0, body: '', messageType: 'text', createdAt: new Date().toISOString(), user };
  if (continuesGroup(message, after)) return null;
  return (
    <div className="-mb-0.5 flex h-7 gap-3 px-4 pt-2">
      <SenderAvatar message={message} />
      <SenderLine message={message} time="" t={t} />
    </div>
  );
}
