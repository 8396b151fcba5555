// The kit page's lists: long ones and conversations.
import { ArrowDown, Pencil, Trash2 } from 'lucide-react';
import { useCallback, useRef, useState } from 'react';
import { Button } from './Button.tsx';
import { ConversationList, type ConversationListHandle } from './ConversationList.tsx';
import { DataTable, type TableColumn } from './DataTable.tsx';
import { GradualList } from './GradualList.tsx';
import { IconButton } from './IconButton.tsx';
import { LongList, type LongListHandle } from './LongList.tsx';
import { rowLook } from './row-look.ts';
import { Spinner } from './Spinner.tsx';

/**
 * Fills the conversation, the long list, the gradual list and the tables with generated data, so
 * that their scrolling, loading and failing can be tried by hand. The conversation adds messages
 * at both ends, with a timer in place of a server. The other lists share the constant `runners`.
 * Buttons below the first two lists drive them through their refs.
 */
interface Message {
  id: number;
  text: string;
}

const SENTENCE = 'The runner reconnects by itself and the build goes on where it stopped. ';
/**
 * The length follows from the id, so a message has the same text whenever it is built, while its
 * neighbours differ in height. It has 1 to 11 sentences: 5000 * 7 % 11 is 9, which gives 10.
 */
const messageOf = (id: number): Message => ({ id, text: `${id}: ${SENTENCE.repeat(1 + ((id * 7) % 11))}` });
const PAGE = 30;
/** `?messages=N` starts with N messages, `?start=ID` opens at that message. */
const asked = new URLSearchParams(location.search);
/**
 * A missing, zero or unreadable number falls back to one page.
 */
const messagesAtOnce = Number(asked.get('messages')) || PAGE;

function Conversation() {
  const list = useRef<ConversationListHandle>(null);
  // The ids end at 5000, which leaves older ones to load. With 30 messages they run from 4971 to
  // 5000.
  const [messages, setMessages] = useState(() =>
    Array.from({ length: messagesAtOnce }, (_, index) => messageOf(5000 - messagesAtOnce + index + 1)),
  );
  const [loadingOlder, setLoadingOlder] = useState(false);
  const [isAtEnd, setAtEnd] = useState(true);
  // An empty list gives 1, which means that nothing older exists.
  const first = messages[0]?.id ?? 1;
  // Builds the page before `first`: for 4971 the ids 4941 to 4970. Near the beginning the page
  // gets shorter, so for 11 it holds 1 to 10. `first` is the value at the time of the call, so one
  // call has to finish before the next; `loadingOlder` tells the list that one is under way.
  const loadOlder = () => {
    setLoadingOlder(true);
    setTimeout(() => {
      setLoadingOlder(false);
      const older = Array.from({ length: Math.min(PAGE, first - 1) }, (_, index) =>
        messageOf(Math.max(first - PAGE, 1) + index),
      );
      // Works on the current list, so messages that were added during the wait are kept.
      setMessages((current) => [...older, ...current]);
    }, 250);
  };
  // Stays the same function across renders, so a change of `loadingOlder` or `isAtEnd` gives the
  // list no new `row`.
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
        startAt={Number(asked.get('start')) || undefined}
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

/**
 * The pods are spread over 0 to 1199. The tables show runners 31 to 34 with 1110, 1147, 1184 and
 * 21, so the numeric column has numbers of different widths to line up.
 */
const runners = Array.from({ length: 2000 }, (_, index) => ({ id: index + 1, pods: (index * 37) % 1200 }));

/**
 * Hiding the list unmounts it, so that its return to the same `place` can be tried. The rows are
 * 32, 44 or 56 high although `rowHeight` says 32, which makes the jump to runner 1200 a real test.
 * While the list is hidden its ref is null and the jump does nothing.
 */
function Runners() {
  const list = useRef<LongListHandle>(null);
  const [isShown, setShown] = useState(true);
  return (
    <div className="flex flex-col gap-2">
      <div className="h-80 rounded-md border p-1">
        {isShown && (
          <LongList
            ref={list}
            place="kit-runners"
            letterKeys
            className="h-full"
            items={runners}
            keyOf={({ id }) => id}
            rowHeight={32}
            row={({ id }) => (
              <button type="button" className={`${rowLook} w-full`} style={{ height: 32 + (id % 3) * 12 }}>
                Runner {id}
              </button>
            )}
          />
        )}
      </div>
      <div className="flex gap-2">
        <Button size="sm" variant="outline" onClick={() => setShown(!isShown)}>
          Leave or return
        </Button>
        <Button size="sm" variant="outline" onClick={() => list.current?.scrollToRow(1200, { focus: true })}>
          To runner 1200
        </Button>
      </div>
    </div>
  );
}

const runnerColumns: TableColumn<(typeof runners)[number]>[] = [
  {
    id: 'name',
    header: 'Runner',
    grows: true,
    // Long on purpose: this is the column that grows.
    cell: ({ id }) => `build-machine-with-a-long-name-in-the-cellar-${id}`,
  },
  { id: 'state', header: 'State', cell: () => 'Online' },
  { id: 'pods', header: 'Pods', numeric: true, cell: ({ pods }) => pods.toLocaleString('en') },
];

function Tables() {
  const [retrying, setRetrying] = useState(false);
  // Shows the retrying state for 800 ms and then the error again, since `items` and `error` don't
  // change.
  const retry = () => {
    setRetrying(true);
    setTimeout(() => setRetrying(false), 800);
  };
  // What the four tables have in common. They differ in `items`: rows, `undefined` while loading,
  // an empty list for the `empty` text, and `undefined` with an `error` for the failure.
  const shared = {
    columns: runnerColumns,
    keyOf: ({ id }: (typeof runners)[number]) => id,
    empty: 'No runners yet',
    actions: () => (
      <>
        <IconButton label="Rename">
          <Pencil />
        </IconButton>
        <IconButton label="Remove" busy>
          <Trash2 />
        </IconButton>
      </>
    ),
  };
  return (
    <>
      <DataTable label="Runners" items={runners.slice(30, 34)} {...shared} />
      <DataTable label="Loading runners" items={undefined} {...shared} />
      <DataTable label="No runners" items={[]} {...shared} />
      <DataTable
        label="Failed runners"
        items={undefined}
        {...shared}
        error={{ title: 'The runners could not be loaded', onRetry: retry }}
        retrying={retrying}
      />
    </>
  );
}

/**
 * `GradualList` gets all 2000 runners. Its `row` returns the whole `<li>` and therefore sets the
 * key itself, while `LongList` is given `keyOf`.
 */
export function Lists() {
  return (
    <section className="grid grid-cols-2 gap-8">
      <Conversation />
      <Runners />
      <GradualList
        aria-label="All runners"
        className="h-40 overflow-y-auto rounded-md border"
        items={runners}
        row={({ id }) => (
          <li key={id} className="px-4 py-3">
            Runner {id}
          </li>
        )}
      />
      <Tables />
    </section>
  );
}
