// A conversation as one list: messages, tool calls, thoughts and log entries in the order of time.
import type { AcpLogEntry, AcpMessage, AcpSession, AcpThinking, AcpToolCall } from '@/lib/acp/acp-session.ts';

interface Records {
  message: AcpMessage;
  toolCall: AcpToolCall;
  thinking: AcpThinking;
  log: AcpLogEntry;
}
type Kind = keyof Records;

export type TimelineEntry = {
  [OneKind in Kind]: {
    readonly kind: OneKind;
    readonly record: Records[OneKind];
    /**
     * Stays the same while the entry exists, however its text grows. Its time doesn't: after a break of the connection it
     * is that of the service's clock.
     */
    readonly id: string;
    readonly timestamp: number;
    /** Decides between entries of the same time. */
    readonly rank: number;
  };
}[Kind];

export interface Timeline {
  readonly session: AcpSession;
  readonly entries: readonly TimelineEntry[];
}

/** At the same time messages come before tool calls, those before thoughts, and log entries last. */
const KINDS: readonly Kind[] = ['message', 'toolCall', 'thinking', 'log'];
const listsOf = ({ messages, toolCalls, thinkings, logs }: AcpSession) => [
  messages,
  toolCalls,
  thinkings,
  logs,
];

/** The entry of each record is cached, so that unchanged rows are not drawn again. */
const entries = new WeakMap<Records[Kind], TimelineEntry>();

function entryOf(record: Records[Kind], list: number, position: number): TimelineEntry {
  let entry = entries.get(record);
  if (!entry) {
    const kind = KINDS[list];
    const { timestamp = 0 } = record;
    const id = 'toolCallId' in record ? record.toolCallId : `${kind}-${position}`;
    entry = { kind, record, id, timestamp, rank: list * 1e9 + position } as TimelineEntry;
    entries.set(record, entry);
  }
  return entry;
}

const byTime = (a: TimelineEntry, b: TimelineEntry) => a.timestamp - b.timestamp || a.rank - b.rank;

export function timelineOf(session: AcpSession): Timeline {
  const all = listsOf(session).flatMap((records, list) =>
    records.map((record, position) => entryOf(record, list, position)),
  );
  return { session, entries: all.sort(byTime) };
}

/** With more changes than this, building the timeline anew is quicker. */
const MOST_CHANGES = 100;

/** The same as `timelineOf`, but costs only what has changed since the timeline before. */
export function timelineAfter(before: Timeline, session: AcpSession): Timeline {
  const after = [...before.entries];
  const listsBefore = listsOf(before.session);
  let changes = 0;
  for (const [list, records] of listsOf(session).entries()) {
    const recordsBefore = listsBefore[list]!;
    if (records === recordsBefore) continue;
    if (records.length < recordsBefore.length) return timelineOf(session);
    for (const [position, record] of records.entries()) {
      const recordBefore = recordsBefore[position];
      if (record === recordBefore) continue;
      if (++changes > MOST_CHANGES) return timelineOf(session);
      if (recordBefore) after.splice(after.lastIndexOf(entryOf(recordBefore, list, position)), 1);
      const entry = entryOf(record, list, position);
      // What changes is nearly always near the end.
      after.splice(after.findLastIndex((other) => byTime(other, entry) < 0) + 1, 0, entry);
    }
  }
  return { session, entries: after };
}

/** Whether the agent works and no entry of the timeline shows it. */
export function worksWithoutOutput({ state, thinkings, toolCalls }: AcpSession): boolean {
  if (state !== 'processing') return false;
  const isThinking = thinkings.at(-1)?.complete === false;
  return !isThinking && toolCalls.every((toolCall) => toolCall.status === 'completed');
}
