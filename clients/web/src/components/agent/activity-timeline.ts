// Everything that happened between a person and an agent, in the order in which it happened.
import type { AcpLogEntry, AcpMessage, AcpSession, AcpThinking, AcpToolCall } from '@/lib/acp/acp-session.ts';

export type TimelineEntry = {
  /** Stays the same while the entry exists, however its text grows. */
  readonly id: string;
  readonly timestamp: number;
} & (
  | { readonly kind: 'message'; readonly message: AcpMessage }
  | { readonly kind: 'toolCall'; readonly toolCall: AcpToolCall }
  | { readonly kind: 'thinking'; readonly thinking: AcpThinking }
  | { readonly kind: 'log'; readonly log: AcpLogEntry }
);

/** One entry a record, for as long as the record lives: what didn't change is not drawn again. */
const entries = new WeakMap<object, TimelineEntry>();

function entriesOf<Kind extends object>(
  records: readonly Kind[],
  entryOf: (record: Kind, position: number) => TimelineEntry,
): TimelineEntry[] {
  return records.map((record, position) => {
    let entry = entries.get(record);
    if (!entry) {
      entry = entryOf(record, position);
      entries.set(record, entry);
    }
    return entry;
  });
}

/** At equal times messages come before tool calls, those before thoughts, and log entries last. */
export function timelineOf({ messages, toolCalls, thinkings, logs }: AcpSession): TimelineEntry[] {
  return [
    ...entriesOf(messages, (message, position) => {
      const { role, timestamp } = message;
      return { kind: 'message', id: `message-${role}-${timestamp}-${position}`, timestamp, message };
    }),
    ...entriesOf(toolCalls, (toolCall) => {
      const { toolCallId, timestamp = 0 } = toolCall;
      return { kind: 'toolCall', id: toolCallId, timestamp, toolCall };
    }),
    ...entriesOf(thinkings, (thinking, position) => {
      const { timestamp } = thinking;
      return { kind: 'thinking', id: `thinking-${timestamp}-${position}`, timestamp, thinking };
    }),
    ...entriesOf(logs, (log, position) => {
      const { timestamp } = log;
      return { kind: 'log', id: `log-${timestamp}-${position}`, timestamp, log };
    }),
  ].sort((a, b) => a.timestamp - b.timestamp);
}

/** Whether the agent works without any entry that shows it. */
export function worksUnseen({ state, thinkings, toolCalls }: AcpSession): boolean {
  if (state !== 'processing') return false;
  const isThinking = thinkings.at(-1)?.complete === false;
  return !isThinking && toolCalls.every((toolCall) => toolCall.status === 'completed');
}
