// @vitest-environment jsdom
import {
  getBlockstoreService,
  getChannelState,
  getPodState,
  getRunnerState,
} from '@corvantile/desktop-adapter/service-registry.ts';
import { AutopilotControllerService } from '@corvantile/schema/autopilot';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import { ChannelService } from '@corvantile/schema/channel';
import { LoopService } from '@corvantile/schema/loop';
import { ReplaceTopologyRequestSchema } from '@corvantile/schema/mesh_state';
import { PodService } from '@corvantile/schema/pod';
import { RepositoryService } from '@corvantile/schema/repository';
import { RunnerService } from '@corvantile/schema/runner_api';
import { TicketService } from '@corvantile/schema/ticket';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { useChannelMessageStore } from '@/lib/channels/channel-message-store.ts';
import { useLoopStore } from '@/lib/loops/loop-store.ts';
import { useMeshStore } from '@/lib/mesh/mesh-store.ts';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { useReminderStore } from '@/lib/reminders/reminder-store.ts';
import { useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { useRunnerStore } from '@/lib/runners/runner-store.ts';
import { readCurrentOrg, useAuthStore } from '@/lib/session/auth-store.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { useTicketStore } from '@/lib/tickets/ticket-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { useEventSubscription } from './event-subscriptions.ts';
import { RealtimeProvider } from './RealtimeProvider.tsx';
import { reconnectRegistry } from './reconnect-registry.ts';

let host: ScriptedHost;
/**
 * What the window asked of the host's connection, in order. The handlers below push to this very
 * array, so it is emptied through its length and never replaced.
 */
const asked: string[] = [];
const onEvent = vi.fn();
const onPodEvent = vi.fn();

/**
 * Shows nothing. It only holds a subscription through the hook, below the provider, as a component
 * of the application would.
 */
function Screen() {
  useEventSubscription('pod:created', onPodEvent);
  return null;
}

beforeEach(async () => {
  // The clock is replaced before the window opens and the provider mounts, so timers that they
  // start move only with `wait`.
  vi.useFakeTimers();
  localStorage.clear();
  host = await openScriptedWindow();
  // The provider connects when it mounts, so these handlers must be there before `render`.
  for (const channel of ['connect', 'disconnect', 'nudge']) {
    host.handle(`realtime:${channel}`, () => void asked.push(channel));
  }
  // Answers for requests that come up in many tests. A test replaces one by calling `host.answer`
  // again for the same method.
  host.answer(PodService.method.listPods, {});
  host.answer(PodService.method.getPod, ({ podKey }) => ({ podKey, id: 9n }));
  host.answer(TicketService.method.getBoard, {});
  host.answer(ChannelService.method.getChannelUnreadCounts, {});
  render(
    <RealtimeProvider onEvent={onEvent}>
      <Screen />
    </RealtimeProvider>,
  );
  // Lets the effects of mounting finish, then forgets their requests, so that every test counts
  // from zero.
  await wait(0);
  host.called.length = 0;
  asked.length = 0;
});
afterEach(async () => {
  // Unmounting starts a timer of 100 ms that disconnects. It must run out on the fake clock,
  // before the real one returns, or it would be lost or reach into the next test.
  cleanup();
  await wait(1000);
  vi.useRealTimers();
  // The two handler mocks live as long as the module, so their calls would add up from test to
  // test.
  vi.clearAllMocks();
});

/**
 * Runs in `act`, so that state changes caused by timers are rendered before the test goes on. Even
 * `wait(0)` is useful: it lets pending promises settle.
 */
const wait = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));
const push = (type: string, data: unknown = {}) => act(async () => host.pushEvent(type, data));
const connection = (state: string) => act(async () => host.pushConnectionState(state));
/**
 * Counts by the name of the method in the service, with a capital: 'GetPod', not `getPod`.
 */
const calls = (method: string) => host.called.filter((called) => called === method).length;

it('keeps calling the same handlers after a change of the organisation', async () => {
  await act(() => useAuthStore.getState().setCurrentOrg({ id: 2, name: 'Other', slug: 'other' }));
  // The old manager sends its disconnect before its first `await`, so it reaches the host ahead of
  // the new manager's connect. The other way round, it would end the new connection.
  expect(asked).toEqual(['disconnect', 'connect']);
  // Goes past the 100 ms after which the effect's cleanup would disconnect. By then the manager
  // has been replaced, so no second disconnect may appear.
  await wait(200);
  expect(asked).toEqual(['disconnect', 'connect']);
  await push('pod:created');
  // Once, not twice: the subscription has moved to the new manager.
  expect(onPodEvent).toHaveBeenCalledOnce();
});

it('closes the pane of a pod that failed and fetches one that it does not know', async () => {
  // The pane is open although the cache has no pod `p1`, so the failure has to close the one and
  // fetch the other.
  useWorkspaceStore.getState().addPane('p1');
  await push('pod:status_changed', { pod_key: 'p1', status: 'failed' });
  await wait(0);
  expect(useWorkspaceStore.getState().panes).toEqual([]);
  expect(getPodState().cache.pod('p1')).toBeDefined();
  await push('pod:status_changed', { pod_key: 'p1', status: 'running' });
  // The pod is known by now, so the second event is applied without a request and the count stays
  // at 1.
  expect(calls('GetPod')).toBe(1);
});

it('fetches the pods once, not once for each, when many start at the same time', async () => {
  // Lets whatever mounting has left waiting run out, so that the first event below meets a quiet
  // window.
  await wait(1000);
  host.called.length = 0;
  // Pushing does not move the clock, so the 40 events of one burst all fall into the same moment.
  const burst = async (from: number) => {
    for (let pod = from; pod < from + 20; pod++) {
      await push('pod:created', { pod_key: `many-${pod}` });
      await push('pod:status_changed', { pod_key: `many-${pod}`, status: 'running' });
    }
  };
  await burst(0);
  // The first pod is shown at once.
  expect([calls('ListPods'), calls('GetPod')]).toEqual([1, 0]);
  // The last pod of the second burst is 20 + 19 = 39. The first fetch was answered without it, so
  // only the later one can list it.
  const pods = [{ podKey: 'many-39', status: 'running' }];
  host.answer(PodService.method.listPods, { items: pods, total: 1n });
  await burst(20);
  await wait(2000);
  // 80 events for 40 pods make two list requests: one at the start and one for all that followed.
  expect([calls('ListPods'), calls('GetPod')]).toEqual([2, 0]);
  expect(getPodState().cache.isListed('many-39')).toBe(true);
});

it.each([
  ['autopilots that start', 'autopilot:created', {}, 'ListAutopilotControllers'],
  ['channels that the user joins', 'channel:member_added', { channel_id: 3, user_id: 7 }, 'ListChannels'],
])('fetches a list once more, not once for each, after a burst of %s', async (_what, type, data, method) => {
  for (let i = 0; i < 20; i++) await push(type, data);
  // The first event fetches at once, and the other 19 share one later fetch. Without that second
  // one, the list would miss what changed after the first answer.
  expect(calls(method)).toBe(1);
  await wait(2000);
  expect(calls(method)).toBe(2);
});

it('does not restore a message that was deleted while its channel was loading', async () => {
  const slow = Promise.withResolvers<void>();
  host.answer(ChannelService.method.listChannelMessages, async () => {
    await slow.promise;
    return { items: [{ id: 1n }, { id: 2n }] };
  });
  // Not awaited here: the answer is held back until `slow` resolves, so waiting now would never
  // end.
  const opening = useChannelMessageStore.getState().fetchMessages(3);
  await push('channel:message_deleted', { channel_id: 3, message_id: 2 });
  // The answer still contains message 2, as if the service had read its list before the deletion.
  // The cache has to remember the deletion and leave it out.
  slow.resolve();
  await act(() => opening);
  expect(
    getChannelState()
      .cache.messages(3)
      .messages.map(({ id }) => id),
  ).toEqual([1]);
});

it('turns a burst of ticket events into one refetch', async () => {
  for (let i = 0; i < 3; i++) {
    await push('ticket:updated', { slug: 'T-1' });
    await wait(100);
  }
  // The events came at 0, 100 and 200 ms and the clock stands at 300. At 700 there must be exactly
  // one request.
  expect(calls('GetBoard')).toBe(0);
  await wait(400);
  expect(calls('GetBoard')).toBe(1);
});

it('leaves the open ticket alone when another one gets a merge request', async () => {
  host.answer(TicketService.method.getTicket, ({ ticketSlug }) => ({ slug: ticketSlug }));
  await act(() => useTicketStore.getState().fetchTicket('T-1'));
  await push('mr:created', { ticket_slug: 'T-2', source_branch: 'x' });
  await push('mr:created', { ticket_slug: 'T-1', source_branch: 'y' });
  // The first request comes from `fetchTicket`, the second from the event for T-1. The event for
  // T-2 must not add a third.
  expect(host.requests(TicketService.method.getTicket).map(({ ticketSlug }) => ticketSlug)).toEqual([
    'T-1',
    'T-1',
  ]);
});

it('fetches again for a run that the service does not list yet', async () => {
  host.answer(LoopService.method.getLoop, { id: 4n, slug: 'nightly' });
  host.answer(LoopService.method.listLoops, {});
  // The runs stay empty, so run 17 is missing from the first answer and the list is asked for once
  // more. The count of 2 after 5 seconds shows that it does not go on for ever.
  host.answer(LoopService.method.listRuns, {});
  await act(() => useLoopStore.getState().fetchLoop('nightly'));
  await push('loop_run:started', { loop_id: 4, run_id: '17' });
  await wait(5000);
  expect([calls('ListLoops'), calls('ListRuns')]).toEqual([1, 2]);
  // Loop 5 is not the open one, whose id is 4: the loops are fetched again, the runs are not. The
  // run's id is a number here and a string above; both forms occur.
  await push('loop_run:started', { loop_id: 5, run_id: 18 });
  await wait(5000);
  expect([calls('ListLoops'), calls('ListRuns')]).toEqual([2, 2]);
});

it('fetches the runs of all loops in a burst, and is not delayed by further events', async () => {
  host.answer(LoopService.method.getLoop, { id: 4n, slug: 'nightly' });
  host.answer(LoopService.method.listLoops, {});
  host.answer(LoopService.method.listRuns, { items: [{ id: 17n }, { id: 40n }], total: 2n });
  await act(() => useLoopStore.getState().fetchLoop('nightly'));
  for (let i = 0; i < 10; i++) {
    // Only the first event, with loop 4 and run 17, belongs to the open loop. Its run is in the
    // answer, so one `ListRuns` is enough.
    await push('loop_run:started', { loop_id: 4 + i, run_id: 17 + i });
    await wait(100);
  }
  expect(calls('ListRuns')).toBe(1);
  // Checked right after the last event, without a pause. A delay that began anew with each event
  // could still be running, and the count could be 0.
  expect(calls('ListLoops')).toBeGreaterThan(0);
});

it('updates a runner’s number of pods after some were created or ended, and only where runners are shown', async () => {
  const { listRunners } = RunnerService.method;
  host.answer(listRunners, {});
  await push('pod:created');
  await wait(1000);
  // No runners have been fetched yet, so there is no number to update and nothing is asked.
  expect(calls('ListRunners')).toBe(0);
  await act(() => useRunnerStore.getState().fetchRunners());
  host.answer(listRunners, { items: [{ id: 1n, currentPods: 2 }], total: 1n });
  await push('pod:created');
  await push('pod:status_changed', { pod_key: 'p1', status: 'completed' });
  await wait(1000);
  // One request is from `fetchRunners`, the other is shared by the two pod events. The new answer
  // was set in between, so the 2 pods can only come from the second.
  expect(calls('ListRunners')).toBe(2);
  expect(getRunnerState().cache.runners[0]?.current_pods).toBe(2);
});

it('reads only the runner of a pod again where 500 are shown', async () => {
  const { listRunners, getRunner } = RunnerService.method;
  const items = Array.from({ length: 500 }, (_, index) => ({ id: BigInt(index + 1) }));
  host.answer(listRunners, { items, total: 500n });
  host.answer(getRunner, ({ id }) => ({ runner: { id, currentPods: 3 } }));
  await act(() => useRunnerStore.getState().fetchRunners());
  // The event names the runner, so one `GetRunner` for id 7 will do. Ids start at 1, which puts it
  // at index 6 below.
  await push('pod:created', { pod_key: 'p1', pod: { pod_key: 'p1', runner: { id: 7 } } });
  await wait(1000);
  expect([calls('ListRunners'), calls('GetRunner')]).toEqual([1, 1]);
  expect(getRunnerState().cache.runners[6]?.current_pods).toBe(3);
  // Neither the event nor the cache tells which runner had this pod, so the whole list is read
  // again.
  await push('pod:terminated', { pod_key: 'unknown' });
  await wait(1000);
  expect(calls('ListRunners')).toBe(2);
});

it('removes a runner that a colleague has deleted, although no event says so', async () => {
  const { listRunners } = RunnerService.method;
  host.answer(listRunners, { items: [{ id: 1n }, { id: 2n, status: 'offline' }], total: 2n });
  await act(() => useRunnerStore.getState().fetchRunners());
  host.answer(listRunners, { items: [{ id: 1n }], total: 1n });
  // The event only speaks of a runner going offline. The refetch it causes no longer lists runner
  // 2, and the cache has to drop what the answer lacks.
  await push('runner:offline', { runner_id: 2, status: 'offline' });
  await wait(1000);
  expect(getRunnerState().cache.runners.map(({ id }) => id)).toEqual([1]);
});

it('applies a pod’s status event that came before the mesh with that pod', async () => {
  const topology = Promise.withResolvers<Uint8Array>();
  // The topology is held back, so that the status event arrives while the request is under way and
  // no node `p1` exists yet.
  host.handle('meshFetchTopology', () => topology.promise);
  await push('pod:created');
  await wait(500);
  await push('pod:status_changed', { pod_key: 'p1', status: 'running' });
  // The answer is older than the event and still says 'initializing'. The event must be applied
  // again on top of it.
  const nodes = [{ podKey: 'p1', status: 'initializing' }];
  topology.resolve(encodeMessage(ReplaceTopologyRequestSchema, { topology: { nodes } }));
  await wait(0);
  expect(useMeshStore.getState().getNodeByKey('p1')?.status).toBe('running');
});

it('silently refetches what is open after an interruption', async () => {
  const { getRunner, listRunners } = RunnerService.method;
  const { getIterations, listAutopilotControllers } = AutopilotControllerService.method;
  host.answer(getRunner, ({ id }) => ({ runner: { id } }));
  host.answer(getIterations, {});
  host.answer(listAutopilotControllers, {});
  host.answer(LoopService.method.getLoop, ({ loopSlug }) => ({ slug: loopSlug }));
  host.answer(LoopService.method.listRuns, {});
  host.answer(LoopService.method.listLoops, {});
  host.answer(RepositoryService.method.listRepositories, {});
  // The first connection has refetches of its own. They are over before anything is opened, so the
  // counts below belong to the interruption alone.
  await connection('connected');
  await wait(1000);
  await act(async () => {
    await useRunnerStore.getState().fetchRunner(3);
    await useAutopilotStore.getState().fetchIterations('c');
    await useLoopStore.getState().fetchLoop('nightly');
    await useRepositoryStore.getState().fetchRepositories();
  });
  host.called.length = 0;
  // A refetch in the background must neither clear nor replace an error that the user is reading.
  useLoopStore.setState({ error: 'said by the screen' });
  await connection('reconnecting');
  await connection('connected');
  await wait(1000);
  const open = ['GetRunner', 'GetIterations', 'GetLoop', 'ListRuns', 'ListRepositories'];
  // Leaves the methods that were not called exactly once, so a failure names them.
  expect(open.filter((method) => calls(method) !== 1)).toEqual([]);
  // Clearing `called` does not touch these requests: the first is from opening runner 3, the
  // second from the refetch. The list of runners was never opened, so it is not fetched.
  expect(host.requests(getRunner).map(({ id }) => id)).toEqual([3n, 3n]);
  expect(host.requests(listRunners)).toEqual([]);
  expect(useLoopStore.getState().error).toBe('said by the screen');
});

it('drops the blocks of a former organisation, and does not fetch their changes', async () => {
  const blocks = getBlockstoreService();
  const page = Promise.withResolvers<[]>();
  // Starts catching up for the former organisation and leaves the page pending, so that its answer
  // comes after the change and must not write to the cache.
  const underWay = blocks.catch_up('w', () => page.promise);
  await act(() => useAuthStore.getState().setCurrentOrg({ id: 2, name: 'Other', slug: 'other' }));
  page.resolve([]);
  await underWay;
  await connection('connected');
  await wait(1000);
  expect(blocks.cache.lastOpIds).toEqual({});
  expect(host.called).not.toContain('StreamOps');
});

it('keeps a colleague’s changes that arrive while the page is being fetched', async () => {
  const page = Promise.withResolvers<object>();
  host.answer(BlockstoreService.method.getSubtree, () => page.promise);
  const loading = useBlockstoreStore.getState().actions.loadSubtree('w', 'a');
  await wait(0);
  expect(calls('GetSubtree')).toBe(1);
  const op = { id: 5, workspace_id: 'w', op: 'updateBlock', forward: { id: 'a', text: 'new' } };
  await push('blockstore:op', { ...op, applied_at: 2000 });
  const known = () => getBlockstoreService().cache.block('a');
  // The change alone must not create a block: it has a text but no type.
  expect(known()).toBeUndefined();
  // Earlier than the change's `applied_at`, so the page does not contain it yet. The result takes
  // its type from the page and its text from the change.
  const updatedAt = new Date(1000).toISOString();
  page.resolve({ blocks: [{ id: 'a', workspaceId: 'w', type: 'page', text: 'old', updatedAt }] });
  await loading;
  expect(known()).toMatchObject({ type: 'page', text: 'new' });
});

it('passes on events without a family, and ignores unknown ones', async () => {
  await push('notification', { title: 'x' });
  await push('pod:danced', { pod_key: 'p1', extra: 1 });
  // Two events but one call: the notification is passed on, the unknown pod event is not.
  expect(onEvent).toHaveBeenCalledOnce();
});

it('refetches what may have been missed: some at once, some later, nothing after another interruption', async () => {
  const ran: string[] = [];
  // Registered in another order than the expected one, so that the order in which they run can
  // only come from the priorities.
  const ends = (['low', 'immediate', 'deferred'] as const).map((priority) =>
    reconnectRegistry.register({ name: priority, priority, fn: () => void ran.push(priority) }),
  );
  await connection('connected');
  expect(ran).toEqual(['immediate']);
  await connection('reconnecting');
  await wait(1000);
  // The second interruption came before the delayed ones were due. They must not run while the
  // connection is down, and wait for the next 'connected'.
  expect(ran).toEqual(['immediate']);
  await connection('connected');
  await wait(1000);
  expect(ran).toEqual(['immediate', 'immediate', 'deferred', 'low']);
  // A busy window gets the interruption and its end at once.
  await act(async () => {
    host.pushConnectionState('reconnecting');
    // React would render only the last of two states set together, and the interruption would go
    // unnoticed. As each state is rendered, the immediate one runs again: 4 + 1 = 5.
    host.pushConnectionState('connected');
  });
  expect(ran).toHaveLength(5);
  // The registry outlives the test, so entries left in it would run in the following ones.
  for (const end of ends) end();
});

it('learns of another role, and of an organisation that the user is no longer a member of', async () => {
  let organizations = [{ id: 1, name: 'Acme', slug: 'acme', role: 'admin' }];
  // Both handlers read the variable when they are called, so assigning a new list below changes
  // what the service says.
  host.handle('authFetchOrganizations', () => JSON.stringify(organizations));
  host.handle('authGetCurrentOrgJson', () => JSON.stringify(organizations[0]));
  await connection('connected');
  await wait(1000);
  expect(readCurrentOrg()).toMatchObject({ slug: 'acme', role: 'admin' });
  organizations = [{ id: 2, name: 'Other', slug: 'other', role: 'member' }];
  // The refetch has to happen on losing the connection too, as no 'connected' follows here. The
  // current organisation is gone from the list, so the window moves to the one it is given.
  await connection('disconnected');
  await wait(1000);
  expect(readCurrentOrg()?.slug).toBe('other');
});

it('shows a reminder for a lost connection, not for a short interruption', async () => {
  const shown = () => Object.keys(useReminderStore.getState().reminders);
  await connection('reconnecting');
  await wait(4000);
  await connection('connected');
  // Stays past the moment when a reminder from the 'reconnecting' above would be due, to show that
  // coming back cancelled it.
  await wait(4000);
  expect(shown()).toEqual([]);
  await connection('reconnecting');
  await wait(5000);
  expect(shown()).toEqual(['events-disconnected']);
  await connection('connected');
  // No wait before this: the reminder goes as soon as the connection is back.
  expect(shown()).toEqual([]);
});

it('refetches the pod list without reporting a failure', async () => {
  // The refusal must not reach the screen: nobody asked for this refetch, and the list shown
  // before it is still there.
  host.refuse(PodService.method.listPods, { kind: 'network', message: 'offline' });
  await push('pod:created');
  await wait(0);
  expect(usePodStore.getState()).toMatchObject({ loading: false, error: null });
});
