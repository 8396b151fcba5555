// The kit page's lists: long ones and conversations.
import { ArrowDown } from 'lucide-react';
import { useCallback, useRef, useState } from 'react';
import { Button } from './Button.tsx';
import { ConversationList, type ConversationListHandle } from './ConversationList.tsx';
import { Spinner } from './Spinner.tsx';

interface Message {
  id: number;
  text: string;
}

const SENTENCE = 'The runner reconnects by itself and the build goes on where it stopped. ';
const messageOf = (id: number): Message => ({ id, text: `${id}: ${SENTENCE.repeat(1 + ((id * 7) % 11))}` });
const PAGE = 30;
/** `?messages=N` shows that many from the start, and nothing older. */
const messagesAtOnce = Number(new URLSearchParams(location.search).get('messages')) || PAGE;

function Conversation() {
  const list = useRef<ConversationListHandle>(null);
  const [messages, setMessages] = useState(() =>
    Array.from({ length: messagesAtOnce }, (_, index) => messageOf(5000 - messagesAtOnce + index + 1)),
  );
  const [loadingOlder, setLoadingOlder] = useState(false);
  const [isAtEnd, setAtEnd] = useState(true);
  const first = messages[0]?.id ?? 1;
  const loadOlder = () => {
    setLoadingOlder(true);
    setTimeout(() => {
      setLoadingOlder(false);
      const older = Array.from({ length: Math.min(PAGE, first - 1) }, (_, index) =>
        messageOf(Math.max(first - PAGE, 1) + index),
      );
      setMessages((current) => [...older, ...current]);
    }, 250);
  };
  const row = useCallback((message: Message) => <p className="px-3 py-1">{message.text}</p>, []);
  return (
    <div className="relative flex flex-col gap-2">
      <ConversationList
        ref={list}
        label="Conversation"
        className="h-80 rounded-md border"
        items={messages}
        keyOf={(message) => message.id}
        rowHeight={68}
        row={row}
        hasOlder={first > 1}
        loadingOlder={loadingOlder}
        onLoadOlder={loadOlder}
        onAtEndChange={setAtEnd}
        header={loadingOlder && <Spinner size="sm" className="absolute top-1 left-1/2" />}
      />
      {!isAtEnd && (
        <Button
          size="icon"
          variant="outline"
          aria-label="To the newest"
          className="absolute right-4 bottom-12"
          onClick={() => list.current?.scrollToEnd()}
        >
          <ArrowDown />
        </Button>
      )}
      <div className="flex gap-2">
        <Button
          size="sm"
          variant="outline"
          onClick={() => setMessages((all) => [...all, messageOf((all.at(-1)?.id ?? 0) + 1)])}
        >
          New message
        </Button>
        <Button size="sm" variant="outline" onClick={() => list.current?.scrollToRow(first + 10)}>
          To the tenth
        </Button>
      </div>
    </div>
  );
}

export function Lists() {
  return (
    <section className="grid grid-cols-2 gap-8">
      <Conversation />
    </section>
  );
}
