// @vitest-environment jsdom
import { getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import { PodService } from '@corvantile/schema/pod';
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AgentPanel } from '@/components/agent/AgentPanel.tsx';
import { dispatchInsertController } from '@/lib/autopilot/autopilot-store.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { AutopilotOverlay } from './AutopilotOverlay.tsx';
import { PaneIconButton } from './PaneIconButton.tsx';
import { PaneLoadingState } from './PaneLoadingState.tsx';
import { PodPaneBody } from './PodPaneBody.tsx';
import { usePodStatus } from './use-pod-status.ts';

/**
 * Opened anew before each test; a test scripts the server's replies on it with `answer`.
 */
let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
});
afterEach(cleanup);

it('shows how far a pod has started, but not once it has ended', () => {
  const initProgress = { phase: 'starting_agent', progress: 85, message: 'Starting the agent' };
  const { rerender } = render(<PaneLoadingState podStatus="initializing" initProgress={initProgress} />);
  expect(screen.getByText('starting_agent - 85%')).toBeDefined();
  // The same progress is passed again, so it is the status that hides it and not its absence.
  rerender(<PaneLoadingState podStatus="completed" initProgress={initProgress} />);
  expect(document.body.textContent).toBe('Pod completedStatus: completed');
});

/**
 * Read at each render of Fragile, so the test can mend the component between two attempts.
 */
let isBroken = true;
function Fragile() {
  if (isBroken) throw new Error('no such thing');
  return 'the agent';
}

it('can be closed or tried again when its pod can not be drawn', () => {
  // React reports an error caught by a boundary through console.error, which would clutter the
  // output of a passing test.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const close = vi.fn();
  // The status describes a healthy pod, and its onRetry does nothing. What brings the agent back
  // below is therefore that the child is drawn again.
  const status = { isPodReady: true, podStatus: 'running', podError: null, onRetry: () => {} };
  render(
    <PodPaneBody podKey="p" status={status} onClose={close}>
      <Fragile />
    </PodPaneBody>,
  );
  // The mock only records the call and unmounts nothing, so the retry button is still there for
  // the second half.
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  expect(close).toHaveBeenCalledOnce();
  // Has to come before the click: the retry renders Fragile again, and it would throw once more.
  isBroken = false;
  fireEvent.click(screen.getByRole('button', { name: /retry/ }));
  expect(document.body.textContent).toBe('the agent');
});

it('shows that a pod has ended while the connection was away', async () => {
  host.answer(PodService.method.getPod, { podKey: 'p', status: 'running' });
  const { result } = renderHook(() => usePodStatus('p').podError);
  // The first answer must have arrived before the second is scripted. Otherwise the first fetch
  // could already bring `terminated`, and the test would pass without any renewal.
  await waitFor(() => expect(getPodState().cache.pod('p')?.status).toBe('running'));
  host.answer(PodService.method.getPod, { podKey: 'p', status: 'terminated' });
  // The pod is in the cache by now, so the fetching effect of usePodStatus returns early. Only the
  // renewal, run here as after a reconnect, can learn of the new status.
  reconnectRegistry.execute();
  await waitFor(() => expect(result.current).toBe('Pod terminated'));
});

it('keeps the field in which an input method composes, though the agent is ready meanwhile', () => {
  // `act` applies the store's change to the rendered panel before the next line looks at it. The
  // cast allows a record with just the fields this test needs.
  const show = (status: string) =>
    act(() => usePodStore.getState().upsertPod({ id: 1, pod_key: 'p', status } as CachedPod));
  const prompt = () => screen.getByRole('textbox');
  show('initializing');
  render(<AgentPanel paneId="1" podKey="p" isActive onClose={() => {}} showHeader={false} />);
  const early = prompt();
  fireEvent.compositionStart(early);
  show('running');
  // Compares the DOM node itself: an equal field in its place would still have broken off the
  // composition.
  expect(prompt()).toBe(early);
  fireEvent.compositionEnd(early);
  // The exchange was only put off. It takes place as soon as the composition ends, with no further
  // change of the pod.
  expect(prompt()).not.toBe(early);
});

it('opens the bottom panel for the autopilot of the active pane alone, once for each reason', () => {
  const isOpen = () => useIDEStore.getState().bottomPanelOpen;
  const { setBottomPanelOpen } = useIDEStore.getState();
  dispatchInsertController({
    id: 1,
    autopilot_controller_key: 'c',
    pod_key: 'p',
    phase: 'waiting_approval',
    current_iteration: 3,
    max_iterations: 10,
    circuit_breaker: { state: 'open' },
    user_takeover: false,
    created_at: '',
  });
  // The panel's state is in a store outside the component, so it is closed explicitly to make the
  // later opening visible.
  setBottomPanelOpen(false);
  const { rerender } = render(<AutopilotOverlay podKey="p" isActive={false} />);
  expect(screen.getByText('Circuit Breaker Triggered')).toBeDefined();
  // The inactive pane shows the warning but leaves the panel, which the window's panes share, as
  // it is.
  expect(isOpen()).toBe(false);
  rerender(<AutopilotOverlay podKey="p" isActive />);
  expect(isOpen()).toBe(true);
  // Closes the panel as a user would. The pane then loses and regains its active state with the
  // breaker still open for the same reason, and that must not open the panel again.
  setBottomPanelOpen(false);
  rerender(<AutopilotOverlay podKey="p" isActive={false} />);
  rerender(<AutopilotOverlay podKey="p" isActive />);
  expect(isOpen()).toBe(false);
});

it('closes no second pane by a double click, though its button has moved to the place of the first', () => {
  const close = vi.fn();
  render(<PaneIconButton title="Close" icon="x" onClick={close} />);
  const button = screen.getByRole('button', { name: 'Close' });
  // `detail` is the browser's count of successive clicks: 2 marks the second half of a double
  // click, which is ignored, while a single click with 1 goes through.
  fireEvent.click(button, { detail: 2 });
  expect(close).not.toHaveBeenCalled();
  fireEvent.click(button, { detail: 1 });
  expect(close).toHaveBeenCalledOnce();
});
