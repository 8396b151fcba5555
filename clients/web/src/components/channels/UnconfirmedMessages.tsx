// What the user has sent and the service has not confirmed yet, at the foot of the conversation: nobody wonders where a text
// has gone. On a good line it never shows.
import { useEffect, useState } from 'react';
import type { ChannelMessageView } from './channel-message-view.ts';
import { useMessagesOnTheirWay } from './messages-on-their-way.ts';

const PATIENCE_MS = 200;

export interface UnconfirmedMessagesProps {
  channelId: number;
  messages: readonly ChannelMessageView[];
}

export function UnconfirmedMessages({ channelId, messages }: UnconfirmedMessagesProps) {
  const sent = useMessagesOnTheirWay(channelId);
  // Its event may come before the answer to its sending.
  const isHere = (text: string, after: number) =>
    messages.slice(-sent.length * 2).some(({ id, body }) => id > after && body === text);
  const waiting = sent.filter(({ text, after }) => text && !isHere(text, after));
  return waiting.map(({ key, text }) => <Unconfirmed key={key} text={text} />);
}

function Unconfirmed({ text }: { text: string }) {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  if (!isLate) return null;
  return <p className="whitespace-pre-line break-words py-0.5 pr-4 pl-14 opacity-50">{text}</p>;
}
