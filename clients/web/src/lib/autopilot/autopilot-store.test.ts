// @vitest-environment jsdom
import { getAuthManager, getAutopilotState } from '@corvantile/desktop-adapter/service-registry.ts';
import { AutopilotControllerService } from '@corvantile/schema/autopilot';
import { beforeEach, expect, it, vi } from 'vitest';
import { rememberOrganizationOfPod } from '@/lib/pods/pod-organization.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { useAutopilotStore } from './autopilot-store.ts';

/**
 * Exercises the autopilot store against a scripted host that answers, refuses and records service
 * calls. Before each test a window is opened, the store goes back to its initial state and a list
 * with one stopped and one running controller of pod p1 is fetched. Some answers are functions,
 * which lets a test deliver an event before the reply to an action.
 */
const methods = AutopilotControllerService.method;
/**
 * Reads the state anew on each call, since zustand replaces the state object with every change.
 */
const store = () => useAutopilotStore.getState();
const active = () => store().getAutopilotControllerByPodKey('p1');

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
  // With `true` the initial state replaces the present one instead of being merged into it, so no
  // error or flag of an earlier test remains.
  useAutopilotStore.setState(useAutopilotStore.getInitialState(), true);
  // The stopped controller comes first, so finding `c` for p1 shows that ended ones are passed
  // over.
  host.answer(methods.listAutopilotControllers, {
    items: [
      { autopilotControllerKey: 'old', podKey: 'p1', phase: 'stopped' },
      { autopilotControllerKey: 'c', podKey: 'p1', phase: 'running', maxIterations: 10 },
    ],
  });
  await store().fetchAutopilotControllers();
});

it('shows accepted changes, and no refused ones', async () => {
  host.answer(methods.pauseAutopilotController, {});
  await store().pauseAutopilotController('c');
  expect(active()?.phase).toBe('paused');
  host.refuse(methods.resumeAutopilotController, { kind: 'http', status: 409, message: 'Not now' });
  await store().resumeAutopilotController('c');
  expect([active()?.phase, store().error]).toEqual(['paused', 'Not now']);
});

it('goes on with more iterations, or ends, as the user answers the circuit breaker', async () => {
  host.answer(methods.approveAutopilotController, () => {
    // The service sends the event before the reply.
    store().updateAutopilotControllerStatus('c', 'running', 3, 15, 'closed');
    return {};
  });
  // The limit of 10 plus 5 gives 15. The event has set 15 by the time of the reply, so adding to
  // the limit then would give 20.
  await store().approveAutopilotController('c', { continue_execution: true, additional_iterations: 5 });
  expect(active()).toMatchObject({ phase: 'running', max_iterations: 15 });
  // The event says `running` again, which is no change of phase, so the store still applies
  // `stopped`.
  await store().approveAutopilotController('c', { continue_execution: false });
  expect(active()).toBeUndefined();
});

it('keeps newer data from events that came before the reply', async () => {
  host.answer(methods.pauseAutopilotController, () => {
    store().updateAutopilotControllerStatus('c', 'waiting_approval', 3, 10, 'open');
    return {};
  });
  // The event moved the phase from `running` to `waiting_approval` before the reply, so `paused`
  // must not overwrite it.
  await store().pauseAutopilotController('c');
  expect(active()?.phase).toBe('waiting_approval');
});

it('recalls what the control agent thought before this window opened', async () => {
  host.handle('appAutopilotThinkingJson', () => '{"reasoning":"stuck"}');
  await store().fetchAutopilotControllers({ silent: true });
  // The fetch does not wait for the recall, so the result has to be polled for.
  await vi.waitFor(() => expect(getAutopilotState().cache.thinking('c')?.reasoning).toBe('stuck'));
});

it('rejects when the creation is refused', async () => {
  host.refuse(methods.createAutopilotController, { kind: 'http', status: 400, message: 'No agent' });
  await expect(store().createAutopilotController({ pod_key: 'p2' })).rejects.toThrow('No agent');
  expect(store().error).toBeNull();
});

it("uses the organisation of the pod in a window of the pod's own", async () => {
  rememberOrganizationOfPod('p1', 'acme');
  // The window now belongs to p1, whose remembered organisation must win over the session's
  // current one.
  window.location.hash = '#/popout/terminal/p1';
  const session = getAuthManager().cache;
  session.setCurrentOrganization({ ...session.currentOrganization!, slug: 'other' });
  host.answer(methods.createAutopilotController, { autopilotControllerKey: 'n', podKey: 'p1' });
  host.answer(methods.pauseAutopilotController, {});
  await store().fetchAutopilotControllers({ silent: true });
  await store().pauseAutopilotController('c');
  await store().createAutopilotController({ pod_key: 'p1' });
  window.location.hash = '';
  const asked = [
    ...host.requests(methods.listAutopilotControllers),
    ...host.requests(methods.pauseAutopilotController),
    ...host.requests(methods.createAutopilotController),
  ];
  // Two list requests, one of them from the setup, a pause and a creation make four.
  expect(asked.map(({ orgSlug }) => orgSlug)).toEqual(['acme', 'acme', 'acme', 'acme']);
});
