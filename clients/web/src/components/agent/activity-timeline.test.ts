/*
 * Checks how a session becomes one sorted list, how that list is carried on from one state of the
 * session to the next, when an agent counts as working without output, and where long Markdown is
 * cut. Each session is `EMPTY_SESSION` with some of its fields replaced by records from small
 * factories. The full build by `timelineOf` is the yardstick for `timelineAfter`, so the test of
 * the order also supports the incremental one.
 */
import { expect, it } from 'vitest';
import { EMPTY_SESSION } from '@/lib/acp/acp-session.ts';
import { timelineAfter, timelineOf, worksWithoutOutput } from './activity-timeline.ts';
import { markdownBlocks } from './markdown-blocks.ts';

const message = (text: string, timestamp: number) => ({ role: 'assistant', text, timestamp });
const toolCall = (toolCallId: string, timestamp: number, status = 'completed') => ({
  toolCallId,
  toolName: 'Edit',
  status,
  argumentsJson: '',
  timestamp,
});
const thinking = (timestamp: number, complete = true) => ({ text: 'hm', timestamp, complete });

// `early` is last in its list but first by time. The others share time 5, so the rank decides: 0
// and 1 for the messages, then 1e9, 2e9 and 3e9 for the other lists.
it('orders by time; at the same time messages, tool calls, thoughts and logs', () => {
  const { entries } = timelineOf({
    ...EMPTY_SESSION,
    messages: [message('a', 5), message('b', 5), message('early', 1)],
    toolCalls: [toolCall('t', 5)],
    thinkings: [thinking(5)],
    logs: [{ level: 'warn', message: 'w', timestamp: 5 }],
  });
  expect(entries.map((entry) => (entry.kind === 'message' ? entry.record.text : entry.kind))).toEqual([
    'early',
    'a',
    'b',
    'toolCall',
    'thinking',
    'log',
  ]);
});

// The id is made of kind and position, `thinking-0` both times; the time has no part in it.
it('knows a thought again that comes with the time of another clock', () => {
  const idOf = (timestamp: number) =>
    timelineOf({ ...EMPTY_SESSION, thinkings: [thinking(timestamp)] }).entries[0]?.id;
  expect(idOf(5000)).toBe(idOf(4000));
});

it('goes on from one state of the session to the next as if it began anew', () => {
  const first = {
    ...EMPTY_SESSION,
    messages: [message('a', 1), message('b', 4)],
    toolCalls: [toolCall('t', 2, 'running'), toolCall('u', 4)],
    thinkings: [thinking(3)],
  };
  // The first state is inserted record by record, and the second swaps one message. The third
  // lacks the thought and the fourth a tool call of the state before, and a shorter list leads to
  // a full build. So do the 300 new messages, being more than 100 changes.
  const states = [
    first,
    { ...first, messages: first.messages.with(1, message('b grows', 4)) },
    { ...first, toolCalls: [toolCall('t', 2), first.toolCalls[1]!, toolCall('v', 4)], thinkings: [] },
    { ...first, messages: [...first.messages, message('c', 5), message('late news', 2)] },
    { ...first, messages: Array.from({ length: 300 }, (_, time) => message(`new ${time}`, time)) },
  ];
  let timeline = timelineOf(EMPTY_SESSION);
  for (const session of states) {
    timeline = timelineAfter(timeline, session);
    expect(timeline.entries).toEqual(timelineOf(session).entries);
  }
});

it.each([
  ['works and shows nothing else', true, {}],
  ['thinks', false, { thinkings: [thinking(1), thinking(2, false)] }],
  ['uses a tool', false, { toolCalls: [toolCall('a', 1, 'running'), toolCall('b', 2)] }],
  ['waits for a prompt', false, { state: 'idle' }],
])('an agent that %s: placeholder %s', (_what, expected, part) => {
  // `part` comes last and replaces whole lists. In the tool case the running call stands before a
  // finished one, so a look at the last call alone would not do.
  const done = { thinkings: [thinking(1)], toolCalls: [toolCall('a', 1)] };
  expect(worksWithoutOutput({ ...EMPTY_SESSION, state: 'processing', ...done, ...part })).toBe(expected);
});

/**
 * 2500 characters, above the 2000 that must lie behind a cut.
 */
const LONG = 'word '.repeat(500);

// The number is the count of blocks. `short` stays with its heading because too little text lies
// between them, and three backticks don't close a fence of four.
it.each([
  ['paragraphs', `${LONG}\n\n${LONG}\n\n# End\n\nshort`, 3],
  ['a list with room between its items', `- ${LONG}\n\n- ${LONG}\n\n  ${LONG}`, 1],
  ['code with blank lines', `\`\`\`\`js\n${LONG}\n\n\`\`\`\n\n${LONG}\n\`\`\`\`\n\nend`, 2],
  ['a link that is explained below', `${LONG}\n\n[here][1] ${LONG}\n\n[1]: https://example.com`, 1],
  ['short paragraphs', 'a\n\nb\n\nc', 1],
])('long Markdown is cut between blocks: %s', (_what, text, count) => {
  const blocks = markdownBlocks(text);
  expect(blocks.join('')).toBe(text);
  expect(blocks).toHaveLength(count);
});
