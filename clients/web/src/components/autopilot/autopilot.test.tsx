// @vitest-environment jsdom

import { AutopilotControllerService } from '@corvantile/schema/autopilot';
import type { CachedAutopilotController } from '@corvantile/state/autopilot/autopilot-records.ts';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { toast } from 'sonner';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { AutopilotPanelContent } from './AutopilotPanel.tsx';
import { AutopilotStatusBar } from './AutopilotStatusBar.tsx';
import { timeLeft } from './approval-time.ts';
import { CreateAutopilotControllerModal } from './CreateAutopilotControllerModal.tsx';
import { truncateReasoning } from './reasoning-text.ts';
import { ThinkingTab } from './ThinkingTab.tsx';

/**
 * Tests the status bar, the panel, the create dialog and the small text helpers against a scripted
 * host that plays the service. Tests put thinking into the real store or answer requests by
 * method, then check what is on the screen and which requests the host got. Promises that a test
 * resolves by hand hold a reply back, so that presses or a reopened dialog can come before the
 * answer.
 */
const methods = AutopilotControllerService.method;
const store = () => useAutopilotStore.getState();

let host: ScriptedHost;
// Each test gets a new host and a store that is replaced, not merged, so no thinking is left from
// the test before. This doesn't clear the set of unanswered requests in steer-autopilot.ts: a
// request that a test leaves open would block the same press on the same key later.
beforeEach(async () => {
  host = await openScriptedWindow();
  useAutopilotStore.setState(useAutopilotStore.getInitialState(), true);
});
afterEach(cleanup);

const controller = (phase: string): CachedAutopilotController => ({
  id: 0,
  autopilot_controller_key: 'c',
  pod_key: 'p',
  phase,
  current_iteration: 3,
  max_iterations: 10,
  circuit_breaker: { state: 'closed' },
  user_takeover: false,
  created_at: '',
});
/**
 * Reads the names from aria-label, in the order of the document.
 */
const buttons = () => screen.getAllByRole('button').map((button) => button.getAttribute('aria-label'));

it.each([
  ['initializing', 'Initializing', ['Stop Autopilot']],
  ['running', 'Running', ['Pause', 'Takeover Control', 'Stop Autopilot']],
  ['paused', 'Paused', ['Resume', 'Stop Autopilot']],
  ['user_takeover', 'User Control', ['Handback to Autopilot', 'Stop Autopilot']],
  ['waiting_approval', 'Need Help', []],
  ['completed', 'Completed', []],
  ['max_iterations', 'Max Iterations', []],
])('an autopilot in the phase %s reads "%s"', (phase, label, actions) => {
  render(<AutopilotStatusBar controller={controller(phase)} onTogglePanel={() => {}} />);
  expect(screen.getByText(label)).toBeDefined();
  // Compares the whole list, so an extra button or another order fails too. The order after "View
  // Details" is that of the actions in steer-autopilot.ts.
  expect(buttons()).toEqual(['View Details', ...actions]);
});

it('says that the control agent asks for help, and keeps the control buttons', () => {
  // The phase stays "running" here; only the decision asks for help. That is why the label changes
  // and the buttons don't.
  store().updateThinking('c', { decision_type: 'NEED_HUMAN_HELP' });
  render(<AutopilotStatusBar controller={controller('running')} onTogglePanel={() => {}} />);
  expect(screen.getByText('Need Help')).toBeDefined();
  expect(buttons()).toContain('Pause');
});

it('tells of a refused pause in a toast, and not of another one that was accepted at the same time', async () => {
  const shown = vi.spyOn(toast, 'error');
  const accepted = Promise.withResolvers<object>();
  host.answer(methods.pauseAutopilotController, async ({ key }) => {
    // The accepted request stays open until the test resolves it, so both pauses are under way
    // when the refusal comes.
    if (key === 'other') return accepted.promise;
    throw new Error(JSON.stringify({ kind: 'http', status: 409, message: 'Not now' }));
  });
  const other = { ...controller('running'), autopilot_controller_key: 'other' };
  for (const each of [other, controller('running')]) render(<AutopilotStatusBar controller={each} />);
  await act(async () => {
    for (const button of screen.getAllByRole('button', { name: 'Pause' })) button.click();
  });
  await vi.waitFor(() => expect(shown).toHaveBeenCalledWith('Not now'));
  await act(async () => accepted.resolve({}));
  // Lets the callbacks of the accepted reply run first. Without this turn, a wrong second toast
  // could come after the count below.
  await new Promise((resolve) => setTimeout(resolve));
  expect(shown).toHaveBeenCalledOnce();
});

it('sends one request for two presses before the service has answered', async () => {
  const reply = Promise.withResolvers<object>();
  host.answer(methods.takeoverAutopilotController, () => reply.promise);
  host.answer(methods.stopAutopilotController, {});
  render(<AutopilotStatusBar controller={controller('running')} onTogglePanel={() => {}} />);
  const press = (name: string) => act(async () => screen.getByRole('button', { name }).click());
  // The stop is pressed last, so once it has reached the host, a repeated takeover would have had
  // its chance too. It isn't held up by the open takeover, since requests are told apart by action
  // and key.
  for (const name of ['Takeover Control', 'Takeover Control', 'Stop Autopilot']) await press(name);
  await vi.waitFor(() => expect(host.requests(methods.stopAutopilotController)).toHaveLength(1));
  await act(async () => reply.resolve({}));
  expect(host.requests(methods.takeoverAutopilotController)).toHaveLength(1);
  // The answer has freed the action, so the same press sends a second request.
  await press('Takeover Control');
  await vi.waitFor(() => expect(host.requests(methods.takeoverAutopilotController)).toHaveLength(2));
});

it('starts with the limits of the dialog, and keeps it open after a refusal', async () => {
  const onClose = vi.fn();
  const dialog = (open: boolean) => (
    <CreateAutopilotControllerModal open={open} onClose={onClose} podKey="p" podTitle="Refunds" />
  );
  // The first start is refused, and the dialog must show the reason and stay open for another try.
  host.refuse(methods.createAutopilotController, { kind: 'http', status: 400, message: 'No agent' });
  const { rerender } = render(dialog(true));
  await userEvent.click(screen.getByRole('button', { name: 'Start Autopilot' }));
  expect((await screen.findByRole('alert')).textContent).toBe('No agent');
  expect(onClose).not.toHaveBeenCalled();

  await userEvent.type(screen.getByLabelText('Task Description'), 'Tidy up');
  fireEvent.change(screen.getByLabelText('Max Iterations'), { target: { value: '20' } });
  host.answer(methods.createAutopilotController, { autopilotControllerKey: 'c', podKey: 'p' });
  await userEvent.click(screen.getByRole('button', { name: 'Start Autopilot' }));
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  // Takes the last request, because the refused one is also on record. The description and the 20
  // were typed in; the other limits are what the dialog starts with.
  expect(host.requests(methods.createAutopilotController).at(-1)).toMatchObject({
    podKey: 'p',
    prompt: 'Tidy up',
    maxIterations: 20,
    iterationTimeoutSec: 300,
    noProgressThreshold: 3,
    sameErrorThreshold: 5,
    approvalTimeoutMin: 30,
  });

  // Closing and opening again must give a fresh dialog: the limit goes from 20 back to 10.
  rerender(dialog(false));
  rerender(dialog(true));
  expect(screen.getByLabelText('Max Iterations')).toHaveProperty('value', '10');
  expect(screen.queryByRole('alert')).toBeNull();
});

it('tells of a late refusal in a toast, not in a dialog that was opened since', async () => {
  const shown = vi.spyOn(toast, 'error');
  const reply = Promise.withResolvers<never>();
  host.answer(methods.createAutopilotController, () => reply.promise);
  const onClose = vi.fn();
  const dialog = (open: boolean) => (
    <CreateAutopilotControllerModal open={open} onClose={onClose} podKey="p" />
  );
  const { rerender } = render(dialog(true));
  await userEvent.click(screen.getByRole('button', { name: 'Start Autopilot' }));
  // The dialog is closed and reopened while the request is still open, so the refusal belongs to a
  // dialog that is gone.
  rerender(dialog(false));
  rerender(dialog(true));
  await act(async () => reply.reject(new Error('No agent')));
  await vi.waitFor(() =>
    expect(shown).toHaveBeenCalledWith('ide.startAutopilotFailed', { description: 'No agent' }),
  );
  // The new dialog must neither show the old error nor be closed by it.
  expect(screen.queryByRole('alert')).toBeNull();
  expect(onClose).not.toHaveBeenCalled();
});

it('opens the thinking tab once when help is needed', async () => {
  // The pod has two controllers, with the completed one first. The panel must follow "c", as only
  // that one gets thinking below.
  host.answer(methods.listAutopilotControllers, {
    items: [
      { autopilotControllerKey: 'old', podKey: 'p', phase: 'completed' },
      { autopilotControllerKey: 'c', podKey: 'p', phase: 'running', currentIteration: 1, maxIterations: 10 },
    ],
  });
  host.answer(methods.getIterations, {});
  await store().fetchAutopilotControllers();
  render(<AutopilotPanelContent podKey="p" />);
  const selected = () => screen.getByRole('tab', { selected: true }).textContent;
  const think = (decision_type: string) =>
    act(async () => store().updateThinking('c', { decision_type, reasoning: 'hm' }));
  await userEvent.click(screen.getByRole('tab', { name: 'History' }));
  await think('CONTINUE');
  expect(selected()).toBe('History');
  await think('NEED_HUMAN_HELP');
  expect(selected()).toBe('Thinking');
  await userEvent.click(screen.getByRole('tab', { name: 'Progress' }));
  // The same decision again is no new call for help, so the user stays on the tab they chose.
  await think('NEED_HUMAN_HELP');
  expect(selected()).toBe('Progress');
});

// The texts hold the label first and then the confidence line, if one is expected.
it.each([
  ['TASK_COMPLETED', 0.856, ['Completed', 'Confidence: 86%']],
  ['give_up', 0.004, ['Give Up', 'Confidence: 0%']],
  ['anything', 0, ['Continue']],
])('the decision %s with confidence %s shows %s', (decision_type, confidence, texts) => {
  render(<ThinkingTab thinking={{ decision_type, confidence }} />);
  for (const text of texts) expect(screen.getByText(text)).toBeDefined();
  // One text less than the list gives the number of confidence lines: 1 for the first two rows, 0
  // for the last.
  expect(screen.queryAllByText(/^Confidence/)).toHaveLength(texts.length - 1);
});

it('counts the minutes that are left, and cuts long reasoning', () => {
  // Thirty minutes are 1800 seconds. After 90 there are 1710 left, which is 28:30; after 1795
  // there are 5; after 4000 the result would be negative and stops at 0:00.
  expect([90_000, 1_795_000, 4_000_000].map((elapsed) => timeLeft(0, 30, elapsed))).toEqual([
    '28:30',
    '0:05',
    '0:00',
  ]);
  // Exactly 60 characters fit; the 61st brings the cut and the dots.
  expect(truncateReasoning('x'.repeat(60))).toBe('x'.repeat(60));
  expect(truncateReasoning('x'.repeat(61))).toBe(`${'x'.repeat(60)}...`);
  expect(truncateReasoning('')).toBe('Waiting for Control Agent...');
});
