// Replies that were asked for before an event, in the caches that follow events.
import {
  GetIterationsResponseSchema,
  ListAutopilotControllersResponseSchema,
} from '@corvantile/schema/autopilot';
import { ReplaceTopologyRequestSchema } from '@corvantile/schema/mesh_state';
import { ListRunnersResponseSchema } from '@corvantile/schema/runner_api';
import { RemoveCachedRunnerRequestSchema } from '@corvantile/schema/runner_state';
import { BoardSchema } from '@corvantile/schema/ticket';
import { ApplyTicketStatusEventRequestSchema } from '@corvantile/schema/ticket_state';
import { afterEach, expect, it, vi } from 'vitest';
import { AutopilotCache } from '../autopilot/autopilot-cache.ts';
import { MeshCache } from '../mesh/mesh-cache.ts';
import { encodeMessage } from '../messages/encoded.ts';
import { RunnerCache } from '../runner/runner-cache.ts';
import { TicketCache } from '../ticket/ticket-cache.ts';
import { ChangeTimes } from './change-times.ts';

// Tests below fake `Date`; without this the moved clock would reach the tests that run after them.
afterEach(() => void vi.useRealTimers());

/**
 * What the shared test needs of a cache: feed it a reply, feed it an event, read the one record
 * back. The statuses are free words such as 'older' and 'newest', chosen to tell which message
 * won.
 */
interface Domain {
  /** A reply that holds one record with this status. */
  reply(status: string, askedAt?: number): void;
  /**
   * Takes no time, unlike `reply`: an event counts from the moment it is applied.
   */
  event(status: string): void;
  status(): string | undefined;
  /** What a window shows after it has applied the core's state, and then the same late reply. */
  mirrored?(lateStatus: string, askedAt: number): string | undefined;
}

function runners(): Domain {
  // The window cache never sees the event itself. What it knows of the change comes to it through
  // the core's snapshot.
  const [core, window] = [new RunnerCache('core'), new RunnerCache('window')];
  const bytes = (status: string) =>
    encodeMessage(ListRunnersResponseSchema, { items: [{ id: 1n, status }], total: 1n });
  return {
    reply: (status, askedAt) => core.applyFetched(bytes(status), askedAt),
    // The event names the runner by the number 1 and the reply by 1n. Both have to lead to the
    // same record, or the event would change nothing.
    event: (status) => core.applyEvent({ type: 'runner:updated', data: { runner_id: 1, status } }),
    status: () => core.runners[0]?.status,
    mirrored(lateStatus, askedAt) {
      // The snapshot has to come first: it brings the event's status into the window and must also
      // shield it from the late reply. `askedAt` lies before the event, so the reply is older than
      // what the snapshot told.
      window.applySnapshot(core.runnersBytes(), core.availableRunnersBytes(), core.currentRunnerSnapshot());
      window.applyFetched(bytes(lateStatus), askedAt);
      return window.runners[0]?.status;
    },
  };
}

/**
 * Has no `mirrored`, so the shared test checks just the cache that hears the event.
 */
function meshNodes(): Domain {
  const cache = new MeshCache();
  return {
    reply: (status, askedAt) =>
      cache.replaceTopology(
        encodeMessage(ReplaceTopologyRequestSchema, { topology: { nodes: [{ podKey: 'p', status }] } }),
        askedAt,
      ),
    event: (status) => cache.applyEvent({ type: 'pod:status_changed', data: { pod_key: 'p', status } }),
    status: () => cache.node('p')?.status,
  };
}

function autopilots(): Domain {
  const [core, window] = [new AutopilotCache(), new AutopilotCache()];
  // Reply and event share this builder, so they name the same controller and differ in nothing but
  // the phase.
  const controller = (phase: string) => ({ autopilotControllerKey: 'a', podKey: 'p', phase });
  const bytes = (phase: string) =>
    encodeMessage(ListAutopilotControllersResponseSchema, { items: [controller(phase)] });
  return {
    reply: (phase, askedAt) => core.applyFetchedControllers(bytes(phase), askedAt),
    event: (phase) =>
      core.applyEvent({ type: 'autopilot:status_changed', data: { controller: controller(phase) } }),
    status: () => core.controllers[0]?.phase,
    mirrored(latePhase, askedAt) {
      // The controllers are what is tested here; the other parts of the snapshot are left empty.
      window.applySnapshot(core.controllersBytes(), '', [], '', '');
      window.applyFetchedControllers(bytes(latePhase), askedAt);
      return window.controllers[0]?.phase;
    },
  };
}

function tickets(): Domain {
  const cache = new TicketCache();
  const board = (status: string) => {
    // The column takes the same status as its ticket, so each reply is a board that agrees with
    // itself. After the event, the late board still has the ticket in its former column, and the
    // ticket must keep the newer status all the same.
    const columns = [{ status, tickets: [{ slug: 'WEB-1', status }], totalCount: 1n }];
    return encodeMessage(BoardSchema, { columns });
  };
  return {
    reply: (status, askedAt) => cache.applyFetchedBoardColumns(board(status), askedAt),
    event: (status) =>
      cache.applyTicketStatusEvent(
        encodeMessage(ApplyTicketStatusEventRequestSchema, { slug: 'WEB-1', status }),
      ),
    status: () => cache.tickets[0]?.status,
  };
}

// Each row opens its own caches, so nothing carries over from one kind of record to the next.
it.each([
  ['runner', runners],
  ['mesh node', meshNodes],
  ['autopilot', autopilots],
  ['ticket', tickets],
])('an older reply does not undo what an event changed in a %s', (_name, open) => {
  const domain = open();
  domain.reply('first');
  // Taken after the first reply and before the event. Both may fall into the same millisecond;
  // that still counts as changed since the request, because `since` compares with `>=`.
  const askedAt = Date.now();
  domain.event('newer');
  domain.reply('older', askedAt);
  expect(domain.status()).toBe('newer');
  if (domain.mirrored) expect(domain.mirrored('older', askedAt)).toBe('newer');
  // Asked for later, a reply is the newest word.
  domain.reply('newest', askedAt + 1e6);
  // That request lies 1,000,000 ms, nearly 17 minutes, after `askedAt` and so after the event. No
  // noted change is as late as that, and the reply is taken whole.
  expect(domain.status()).toBe('newest');
});

// There is no node yet when the event comes, so there is no record to change. The status has to be
// held until the topology brings the node, and then win over the 'initializing' that the older
// reply carries.
it('applies pod events that came before the mesh with the pod’s node', () => {
  const mesh = meshNodes();
  const askedAt = Date.now();
  mesh.event('running');
  mesh.reply('initializing', askedAt);
  expect(mesh.status()).toBe('running');
});

// Times are kept for 60 s. At 50 s the change of `silent` is still there. At 200 s the note in
// `busy` drops its own 2 and sweeps all holding instances of times up to 140 s, so `silent` loses
// its 1 without being touched itself.
it('drops the change times of an idle channel once another one changes', () => {
  const [silent, busy] = [new ChangeTimes<number>(), new ChangeTimes<number>()];
  // Just `Date` is faked, since `ChangeTimes` reads nothing else; the clock then stands still
  // until it is set.
  vi.useFakeTimers({ toFake: ['Date'] });
  const start = Date.now();
  silent.note(1);
  vi.setSystemTime(start + 50_000);
  busy.note(2);
  expect(silent.since(0)).toEqual([1]);
  vi.setSystemTime(start + 200_000);
  busy.note(3);
  expect([silent.since(0), busy.since(0)]).toEqual([[], [3]]);
});

// The event is noted an hour ahead of the new clock. Were that time kept, each reply asked for in
// the next hour would seem older than the event, and 'offline' would stay.
it('takes replies for new again after this machine’s clock was set back', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const domain = runners();
  domain.reply('first');
  domain.event('offline');
  vi.setSystemTime(Date.now() - 3_600_000);
  domain.reply('online', Date.now());
  expect(domain.status()).toBe('online');
  // The clock stands still, so request and event carry the same time. The event must win again:
  // dropping times from the future must not switch off the protection for changes noted
  // afterwards.
  const askedAt = Date.now();
  domain.event('busy');
  domain.reply('online', askedAt);
  expect(domain.status()).toBe('busy');
});

it('does not bring back a runner that was removed while the list was on its way', () => {
  const cache = new RunnerCache('window');
  const list = encodeMessage(ListRunnersResponseSchema, { items: [{ id: 1n }, { id: 2n }], total: 2n });
  cache.applyFetched(list);
  // The list applied below is the same as the first one, but now it counts as asked for before the
  // removal. A window replaces its list by the fetched page, so runner 1 would return if the
  // removal weren't remembered.
  const askedAt = Date.now();
  cache.remove(encodeMessage(RemoveCachedRunnerRequestSchema, { runnerId: 1n }));
  cache.applyFetched(list, askedAt);
  expect(cache.runners.map(({ id }) => id)).toEqual([2]);
});

it('keeps the lists that a window has just fetched when the core sends a snapshot before it has them', () => {
  const [runnersInCore, runners] = [new RunnerCache('core'), new RunnerCache('window')];
  runners.applyFetched(
    encodeMessage(ListRunnersResponseSchema, { items: [{ id: 1n }, { id: 2n }], total: 2n }),
  );
  const runner = { id: 2, status: 'offline' };
  // The core has had no list yet and learns of runner 2 through this event alone, so its snapshot
  // lacks runner 1.
  runnersInCore.applyEvent({ type: 'runner:offline', data: { runner_id: 2, runner } });
  runners.applySnapshot(
    runnersInCore.runnersBytes(),
    runnersInCore.availableRunnersBytes(),
    runnersInCore.currentRunnerSnapshot(),
  );
  // Runner 1 stays, because the window's reply is too recent for the snapshot to prove a removal.
  // Runner 2 still takes the newer status. The empty status is what a message gives for a field
  // that was not set.
  expect(runners.runners.map(({ id, status }) => [id, status])).toEqual([
    [1, ''],
    [2, 'offline'],
  ]);

  const [autopilotInCore, autopilot] = [new AutopilotCache(), new AutopilotCache()];
  const items = ['a', 'b'].map((autopilotControllerKey) => ({ autopilotControllerKey }));
  autopilot.applyFetchedControllers(encodeMessage(ListAutopilotControllersResponseSchema, { items }));
  const iterations = encodeMessage(GetIterationsResponseSchema, { items: [{ id: 1n }, { id: 2n }] });
  autopilot.applyFetchedIterations('b', iterations);
  const told = { autopilot_controller_key: 'b' };
  autopilotInCore.applyEvent({ type: 'autopilot:status_changed', data: { controller: told } });
  // Iteration 3 is known to the core alone, and 1 and 2 to the window alone, so the result must
  // join both sides.
  autopilotInCore.applyEvent({ type: 'autopilot:iteration', data: { ...told, iteration: { id: 3 } } });
  autopilot.applySnapshot(
    autopilotInCore.controllersBytes(),
    'b',
    autopilotInCore.iterationsBytes('b'),
    '',
    '',
  );
  expect(autopilot.controllers.map((controller) => controller.autopilot_controller_key)).toEqual(['a', 'b']);
  expect(autopilot.iterations('b').map(({ id }) => id)).toEqual([1, 2, 3]);
});
