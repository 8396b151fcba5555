/*
 * Drives one pod's conversation through the public methods of `AgentSessions` and checks the
 * session record that comes out. Each test starts with an empty store whose clock stands still, so
 * order in time rests on the store's own stamps and on the timestamps in snapshots. The later
 * tests replace a live conversation by a snapshot, or start from one, and then send more text, to
 * see whether it continues the last message or begins a new one.
 */
import { beforeEach, expect, it } from 'vitest';
import { AgentSessions } from './agent-session.ts';

const POD = 'p';
let sessions: AgentSessions;
// With the clock fixed at 1000, the first entry gets 1000 and each later one the previous stamp
// plus one: 1001, 1002 and so on. Without that step the entries would tie and sorting could not
// show their order.
beforeEach(() => {
  sessions = new AgentSessions(() => 1000);
});

const session = () => sessions.session(POD)!;
const tool = (update: object) => sessions.updateToolCall(POD, JSON.stringify(update));
/** What the activity stream shows, in its order. */
const timeline = () => {
  const { messages, tool_calls, thinkings, logs } = session();
  // Messages and thinkings have `text`, tool calls have `id`, and a log entry has neither, so its
  // `message` is what remains.
  return [...messages, ...tool_calls, ...thinkings, ...logs]
    .sort((a, b) => a.timestamp - b.timestamp)
    .map((entry) => ('text' in entry ? entry.text : 'id' in entry ? entry.id : entry.message));
};

it('has no session before anything happened', () => {
  expect(sessions.session(POD)).toBeNull();
});

it('makes one message of pieces of text, and a new one after something else', () => {
  sessions.addContentChunk(POD, 'tidy up', 'user');
  sessions.addContentChunk(POD, 'I will', 'assistant');
  sessions.addContentChunk(POD, ' look', 'assistant');
  tool({ id: 'grep', name: 'Search', status: 'running' });
  sessions.addThinking(POD, 'hm');
  sessions.addThinking(POD, 'm');
  sessions.addContentChunk(POD, 'Done', 'assistant');
  expect(timeline()).toEqual(['tidy up', 'I will look', 'grep', 'hmm', 'Done']);
  expect(session().messages.map(({ complete }) => complete)).toEqual([true, true, false]);
  expect(session().thinkings[0]?.complete).toBe(true);
  sessions.updateState(POD, 'idle');
  sessions.markLastMessageComplete(POD);
  expect(session().messages.at(-1)?.complete).toBe(true);
  // Going idle has already closed "Done", so this text starts a message of its own although the
  // role is the same.
  sessions.addContentChunk(POD, 'more', 'assistant');
  expect(session().messages.at(-1)?.text).toBe('more');
});

it('keeps what an update of a tool call leaves out, and completes it with its result', () => {
  tool({ id: 't', name: 'Edit', status: 'running', args: { file: 'a' } });
  // A null counts as left out, just like the missing name, so both earlier values survive.
  tool({ id: 't', status: 'running', args: null });
  expect(session().tool_calls).toMatchObject([{ name: 'Edit', args: { file: 'a' } }]);
  sessions.setToolCallResult(POD, 't', false, '', 'denied');
  sessions.setToolCallResult(POD, 'unknown', true, 'x', '');
  expect(session().tool_calls).toMatchObject([
    { status: 'completed', success: false, error_message: 'denied' },
  ]);
});

it('reads an empty mode or model as unchanged', () => {
  sessions.updateConfiguration(
    POD,
    '{"permission_mode":"default","model":"large","supported_permission_modes":["default","plan"]}',
  );
  sessions.updateConfiguration(POD, '{"permission_mode":"plan","model":""}');
  expect(session().configuration).toEqual({
    permission_mode: 'plan',
    model: 'large',
    supported_permission_modes: ['default', 'plan'],
  });
});

it('asks once for a permission', () => {
  const ask = (id: string) => sessions.addPermissionRequest(POD, JSON.stringify({ id, tool_name: 'Shell' }));
  // The second "a" takes the place of the first and moves to the end, giving b, a; removing "b"
  // then leaves a single "a".
  for (const id of ['a', 'b', 'a']) ask(id);
  sessions.removePermissionRequest(POD, 'b');
  expect(session().pending_permissions).toEqual([{ id: 'a', tool_name: 'Shell' }]);
});

it('leaves the parts alone that didn’t change', () => {
  sessions.addContentChunk(POD, 'a', 'assistant');
  sessions.addLog(POD, 'warn', 'careful');
  const before = session();
  sessions.updatePlan(POD, '[{"title":"One","status":"pending"}]');
  expect(session()).not.toBe(before);
  expect(session().messages).toBe(before.messages);
  expect(session().logs).toBe(before.logs);
});

it('keeps its order when the connection broke and the whole session comes again', () => {
  sessions.addContentChunk(POD, 'go', 'user');
  tool({ id: 't', name: 'Edit' });
  sessions.addContentChunk(POD, 'Edi', 'assistant');
  // Nothing here has a timestamp, so the entries take over the ones known before: "go" 1000, the
  // tool call 1001, the answer 1002. The empty thinking and the log entry without a message are
  // dropped, and permissions that aren't a list count as none.
  sessions.applySnapshot(POD, {
    state: 'processing',
    messages: [
      { role: 'user', text: 'go' },
      { role: 'assistant', text: 'Edited' },
    ],
    toolCalls: [{ toolCallId: 't', toolName: 'Edit', argumentsJson: '{"a":1}', success: true }],
    thinkings: [{ text: '' }],
    logs: [{ level: 'warn' }],
    pendingPermissions: 'none',
  });
  expect(timeline()).toEqual(['go', 't', 'Edited']);
  expect(session().tool_calls).toMatchObject([{ status: 'completed', args: { a: 1 } }]);
  sessions.addContentChunk(POD, ' it', 'assistant');
  expect(timeline()).toEqual(['go', 't', 'Edited it']);
});

it('goes on in the middle of a sentence after a snapshot of a service whose clock is behind', () => {
  sessions.addContentChunk(POD, 'Step ', 'assistant');
  // The message at 990 is reopened although the log entry is at 995 and the store had already
  // reached 1000, because only messages, thinkings and tool calls are compared.
  sessions.applySnapshot(POD, {
    state: 'processing',
    messages: [{ role: 'assistant', text: 'Step by ', timestamp: 990 }],
    logs: [{ level: 'warn', message: 'slow', timestamp: 995 }],
  });
  sessions.addContentChunk(POD, 'step', 'assistant');
  expect(session().messages.map(({ text }) => text)).toEqual(['Step by step']);
});

it('puts what happens next after a snapshot of a service whose clock is ahead', () => {
  // The received 5,000,000 becomes the latest time, so the next entry gets 5,000,001 and not the
  // local 1000.
  sessions.applySnapshot(POD, { messages: [{ role: 'user', text: 'first', timestamp: 5_000_000 }] });
  sessions.addContentChunk(POD, 'second', 'assistant');
  expect(timeline()).toEqual(['first', 'second']);
});
