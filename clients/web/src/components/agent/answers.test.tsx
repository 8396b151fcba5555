// @vitest-environment jsdom
import { getRelayManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useAcpSessionField, useAcpSessionStore } from '@/lib/acp/acp-session-store.ts';
import { draftKeyOf, storeDraft } from '@/lib/drafts/draft-storage.ts';
import { IntlProvider } from '@/lib/i18n/translations.tsx';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import messages from '@/messages/en/app.json' with { type: 'json' };
import { AcpPermissionDialog } from './AcpPermissionDialog.tsx';
import { AcpPromptInput } from './AcpPromptInput.tsx';

/** What reached the agent. */
let sent: Record<string, unknown>[];
/**
 * While this is false both relay commands reject, as for an agent that is gone. Tests switch it
 * midway to let a failed answer go out later.
 */
let takesCommands: boolean;

/**
 * Made once, outside the component, so that rendering again doesn't look like the user choosing
 * the pane again.
 */
const FOCUS_REQUEST = {};

/**
 * Takes the requests from the store, so that a dialog disappears when its answered request is
 * removed there.
 */
function Panel() {
  const requests = useAcpSessionField('p', (session) => session.pendingPermissions);
  return (
    <IntlProvider locale="en" messages={messages}>
      <AcpPermissionDialog podKey="p" requests={requests} />
      <AcpPromptInput podKey="p" focusRequest={FOCUS_REQUEST} />
    </IntlProvider>
  );
}

const ask = (toolName: string, args: object, requestId = 'r') =>
  useAcpSessionStore.getState().addPermissionRequest('p', {
    requestId,
    toolName,
    argumentsJson: JSON.stringify(args),
    description: 'May I?',
  });
/**
 * The asynchronous `act` lets the promises that a click starts settle, so `sent` can be checked
 * right after it.
 */
const click = (name: string | RegExp) => act(async () => screen.getByRole('button', { name }).click());
const box = () => screen.getByPlaceholderText<HTMLTextAreaElement>('Send instruction...');
const enter = (init: object = {}) =>
  act(async () => void fireEvent.keyDown(box(), { key: 'Enter', ...init }));

beforeEach(async () => {
  await openScriptedWindow();
  // `true` replaces the whole state instead of merging into it. Together with the removal of the
  // stored draft below, this keeps requests and text of one test out of the next.
  useAcpSessionStore.setState(useAcpSessionStore.getInitialState(), true);
  storeDraft(draftKeyOf('agent-prompts', 'p'), undefined);
  sent = [];
  takesCommands = true;
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(relayPool, 'isConnected').mockReturnValue(true);
  // Stands in for both ways to the agent. It throws before it records, so `sent` holds only
  // commands that were taken.
  const take = async (_podKey: string, command: string) => {
    if (!takesCommands) throw new Error('The agent is not connected.');
    sent.push(JSON.parse(command));
  };
  vi.spyOn(getRelayManager(), 'send_acp_command').mockImplementation(take);
  vi.spyOn(getRelayManager(), 'deliver_acp_command').mockImplementation(take);
});
// The real timers must come back after the test with fake ones, or later tests would wait on a
// clock that nobody moves.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it('denies once without an answer for a minute', async () => {
  vi.useFakeTimers();
  ask('Shell', {});
  render(<Panel />);
  // From here the denial at the end of the minute fails, which leaves the request open.
  takesCommands = false;
  await act(() => vi.advanceTimersByTimeAsync(59_000));
  expect(screen.getByText('1s')).toBeDefined();
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(screen.getByText('0s')).toBeDefined();
  expect(screen.getByText(/^Relay not connected/).role).toBe('alert');
  takesCommands = true;
  // The agent can be reached again, yet two more minutes bring no second attempt: after the one
  // failed denial, the answer is up to the user.
  await act(() => vi.advanceTimersByTimeAsync(120_000));
  expect(sent).toEqual([]);
  await click('Deny');
  expect(sent).toEqual([{ type: 'permission_response', requestId: 'r', approved: false }]);
  expect(screen.queryByText('May I?')).toBeNull();
});

// One request has the mark in its tool name, the other in its description. Both must appear as
// code points, in the alert as well as in the region's name.
it('is read out with what it asks for, and shows what would turn the words around', () => {
  ask('Shell\u2066', {});
  useAcpSessionStore.getState().addPermissionRequest('p', {
    requestId: 's',
    toolName: 'Shell',
    argumentsJson: '{}',
    description: 'echo \u202Eexe.lla mr',
  });
  render(<Panel />);
  // `textContent` joins title, description and tool name without spaces, hence `RequiredMay
  // I?Shell` in the expected text.
  const alerts = screen.getAllByRole('alert').map(({ textContent }) => textContent);
  expect(alerts).toEqual([
    'Permission RequiredMay I?Shell<U+2066>',
    'Permission Requiredecho <U+202E>exe.lla mrShell',
  ]);
  expect(screen.getByRole('region', { name: 'Permission Required: echo <U+202E>exe.lla mr' })).toBeDefined();
});

it('does not answer the next request with the second half of a double click', async () => {
  ask('Read', {}, 'first');
  ask('Shell', {}, 'second');
  render(<Panel />);
  // `detail` is the browser's click count: 1 for a single click or the first half of a double
  // click, 2 for the second half.
  const press = (position: number, detail: number) =>
    act(async () => {
      fireEvent.click(screen.getAllByRole('button', { name: 'Approve' })[position]!, { detail });
    });
  await press(1, 1);
  // The answered dialog is gone, so position 0 is now the only button left and belongs to `first`.
  // A click that counts as 2 must not approve it, while the fresh click below does.
  await press(0, 2);
  expect(sent.map(({ requestId }) => requestId)).toEqual(['second']);
  await press(0, 1);
  expect(sent.map(({ requestId }) => requestId)).toEqual(['second', 'first']);
});

it('allows a tool for the rest of the session', async () => {
  ask('Shell', {});
  render(<Panel />);
  await click('Always Allow');
  // `toMatchObject` compares only the fields given here; the type and the id of the request are
  // left out. The rule names the tool and is limited to the session by its destination.
  expect(sent).toMatchObject([
    {
      approved: true,
      updatedInput: {
        updatedPermissions: [
          { type: 'addRules', destination: 'session', rules: [{ tool: 'Shell', permission: 'allow' }] },
        ],
      },
    },
  ]);
});

it('sends the answers as they were given, and keeps them while they cannot be sent', async () => {
  const options = [{ label: 'A' }, { label: 'B' }, { label: 'C' }];
  const questions = [
    { question: 'One?', options, multiSelect: false },
    { question: 'Many?', options, multiSelect: true },
    { question: 'Other?', options, multiSelect: false },
    { question: 'None?', options, multiSelect: false },
  ];
  ask('AskUserQuestion', { questions });
  const { unmount } = render(<Panel />);
  // Each question has its own buttons A, B and C, so the position among the buttons of one label
  // is the position of the question.
  const choose = (question: number, label: string) =>
    act(async () => screen.getAllByRole('button', { name: label })[question]?.click());
  await choose(0, 'A');
  // With a single choice, B takes the place of A.
  await choose(0, 'B');
  await choose(1, 'C');
  await choose(1, 'B');
  await choose(1, 'A');
  // A second click takes B out again. What remains is `C, A`, in the order of choosing and not
  // that of the options.
  await choose(1, 'B');
  await choose(2, 'A');
  // Text of the user's own replaces the A chosen just before. The last question is left alone and
  // is sent as an empty answer.
  fireEvent.change(screen.getAllByPlaceholderText('Other...')[2]!, { target: { value: 'my own' } });
  takesCommands = false;
  await click('Submit');
  expect(screen.getByText(/^Relay not connected/).role).toBe('alert');

  // The dialog is drawn anew after the failed attempt, so the answers must outlive the component
  // to be sent by the second click.
  unmount();
  takesCommands = true;
  render(<Panel />);
  await click('Submit');
  expect(sent).toMatchObject([
    {
      approved: true,
      updatedInput: { questions, answers: { 'One?': 'B', 'Many?': 'C, A', 'Other?': 'my own', 'None?': '' } },
    },
  ]);
});

// None of these arguments holds a question that can be shown: the list is absent, unreadable,
// empty or has a number for its text. The request must still be answerable, and the approval then
// carries no `updatedInput`.
it.each([['{}'], ['not JSON at all'], ['{"questions":[]}'], ['{"questions":[{"question":5}]}']])(
  'asks plainly when the questions are %s',
  async (argumentsJson) => {
    const request = { requestId: 'r', toolName: 'AskUserQuestion', argumentsJson, description: 'Go on?' };
    render(
      <IntlProvider locale="en" messages={messages}>
        <AcpPermissionDialog podKey="p" requests={[request]} />
      </IntlProvider>,
    );
    await click('OK');
    expect(sent).toEqual([{ type: 'permission_response', requestId: 'r', approved: true }]);
  },
);

it('sends a prompt as typed, by Enter and not by the input method', async () => {
  render(<Panel />);
  fireEvent.change(box(), { target: { value: '  日本語 ' } });
  // During composition Enter confirms what the input method offers, and with Shift it is meant for
  // a new line. Neither may send.
  await enter({ isComposing: true });
  await enter({ shiftKey: true });
  expect(sent).toEqual([]);
  await enter();
  // The box is already empty, so this one sends nothing. The spaces around the text arrive
  // unchanged.
  await enter();
  expect(sent).toEqual([{ type: 'prompt', prompt: '  日本語 ' }]);
  expect(box().value).toBe('');
});

it('never loses a prompt that did not go out', async () => {
  render(<Panel />);
  fireEvent.change(box(), { target: { value: 'first' } });
  // Without a connection the text simply stays in the box, next to the alert.
  vi.mocked(relayPool.isConnected).mockReturnValue(false);
  await enter();
  expect([box().value, screen.getByRole('alert').textContent]).toEqual(['first', 'Not connected']);

  vi.mocked(relayPool.isConnected).mockReturnValue(true);
  // The test settles this promise itself, so that the user can type on while the first prompt is
  // still under way.
  const handOver = Promise.withResolvers<void>();
  vi.mocked(getRelayManager().deliver_acp_command).mockReturnValueOnce(handOver.promise);
  await enter();
  fireEvent.change(box(), { target: { value: 'second' } });
  await act(async () => handOver.reject(new Error('The agent is not connected.')));
  // The failed prompt returns before the newer text, on a line of its own, so that neither
  // overwrites the other.
  expect([box().value, screen.getByRole('alert').textContent]).toEqual(['first\nsecond', 'Not connected']);
});

it('brings back unconfirmed prompts when the window closes, until the agent shows them', async () => {
  const store = useAcpSessionStore.getState();
  const shows = (text: string) =>
    act(() => {
      store.addContentChunk('p', text, 'user');
      store.addContentChunk('p', 'Sure.', 'assistant');
    });
  // The same text is in the conversation before anything is sent. It must not be taken for the
  // arrival of a later `go on`.
  shows('go on');
  render(<Panel />);
  const tell = async (text: string) => {
    fireEvent.change(box(), { target: { value: text } });
    await enter();
  };
  // The first one waits until the agent has time for it. The others go out on a line that is dead.
  await tell('go on');
  // From here a hand-over neither succeeds nor fails, so nothing but the conversation can confirm
  // these prompts.
  vi.mocked(getRelayManager().deliver_acp_command).mockReturnValue(new Promise(() => {}));
  await tell('go on');
  await tell('and then');
  act(() => void window.dispatchEvent(new Event('pagehide')));
  // The first `go on` was handed over and doesn't return; the two pending prompts do, each with a
  // line end.
  expect(box().value).toBe('go on\nand then\n');
  // This is the arrival of the first `go on`, so the draft keeps its own. Only the next one shown
  // removes it.
  shows('go on');
  expect(box().value).toBe('go on\nand then\n');
  shows('go on');
  expect(box().value).toBe('and then\n');
});

it('brings back no unconfirmed prompt that the agent of a restarted pod shows', async () => {
  const store = useAcpSessionStore.getState();
  const tell = async (text: string) => {
    fireEvent.change(box(), { target: { value: text } });
    await enter();
  };
  // Five equal prompts, so that an old position could easily be mistaken for one of the new
  // agent's.
  store.applySnapshot('p', { messages: Array(5).fill({ role: 'user', text: 'go on' }) });
  render(<Panel />);
  await tell('go on');
  // The empty conversation of the new agent: the number of prompts falls from 5 to 0, and
  // positions count from 1 again.
  act(() => store.applySnapshot('p', {}));
  vi.mocked(getRelayManager().deliver_acp_command).mockReturnValue(new Promise(() => {}));
  for (const text of ['go on', 'go on']) {
    // As copied, with the end of its line, which an agent may leave out.
    await tell(`${text}\n`);
    act(() => {
      store.addContentChunk('p', text, 'user');
      store.addContentChunk('p', 'Sure.', 'assistant');
    });
  }
  await tell('and then');
  act(() => void window.dispatchEvent(new Event('pagehide')));
  // Both `go on` were recognised despite the missing line end, so only the prompt that was never
  // shown comes back.
  expect(box().value).toBe('and then\n');
});

it('does not interrupt the agent by the rest of the double click that sent it on', async () => {
  render(<Panel />);
  fireEvent.change(box(), { target: { value: 'go on' } });
  const press = (name: string | RegExp, detail: number) =>
    act(async () => void fireEvent.click(screen.getByRole('button', { name }), { detail }));
  await press(/send$/i, 1);
  // Once the agent works, Cancel is offered, and the second half of the double click on Send may
  // land on it.
  act(() => useAcpSessionStore.getState().updateSessionState('p', 'processing'));
  await press('Cancel', 2);
  expect(sent.map(({ type }) => type)).toEqual(['prompt']);
  // A click that counts as 1 is a new decision and does interrupt.
  await press('Cancel', 1);
  expect(sent.map(({ type }) => type)).toEqual(['prompt', 'interrupt']);
});
