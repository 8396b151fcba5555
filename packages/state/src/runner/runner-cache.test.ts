/*
 * Drives runner caches as core and as window through replies, events, patches and snapshots, and
 * reads back their lists. Tests with both kinds pass the core's bytes to a window by
 * `applySnapshot`, so they also cover the conversion to messages and back. What they guard above
 * all is that partial or late news changes the runners it speaks of and leaves the others alone.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  GetRunnerResponseSchema,
  ListRunnersResponseSchema,
  RunnerSchema,
} from '@corvantile/schema/runner_api';
import { PatchCachedRunnerRequestSchema } from '@corvantile/schema/runner_state';
import { expect, it } from 'vitest';
import { decodeMessage, encodeMessage } from '../messages/encoded.ts';
import { RunnerCache } from './runner-cache.ts';
import { runnerToCache } from './runner-records.ts';

type Runner = MessageInitShape<typeof RunnerSchema>;
/**
 * Enabled and with room for two pods, so that nothing but a test's own change keeps it from being
 * available.
 */
const online = (id: bigint): Runner => ({ id, status: 'online', isEnabled: true, maxConcurrentPods: 2 });
/**
 * `total` is given apart from the items, so that a test can send a page that holds fewer runners
 * than there are.
 */
const reply = (total: number, ...items: Runner[]) =>
  encodeMessage(ListRunnersResponseSchema, { items, total: BigInt(total) });
const ids = (runners: readonly { id: number }[]) => runners.map(({ id }) => id);

// Encoding and decoding first turns the few given fields into a full message, with defaults in
// place of what was left out. Those defaults must not show up in the record as empty texts or
// lists.
it('leaves out what a runner has none of, and reads its host', () => {
  const bare = decodeMessage(
    RunnerSchema,
    encodeMessage(RunnerSchema, { id: 1n, hostInfoJson: '{"os":"linux"}' }),
  );
  const record = runnerToCache(bare);
  expect(record.host_info).toEqual({ os: 'linux' });
  const { description, available_agents, agent_versions, tags } = record;
  expect([description, available_agents, agent_versions, tags]).toEqual(Array(4).fill(undefined));
  // Host info that is not valid JSON is left out and must not make the whole runner fail.
  expect(runnerToCache({ ...bare, hostInfoJson: 'linux?' }).host_info).toBeUndefined();
});

it('puts a patched runner where it stands, or at the end', () => {
  const cache = new RunnerCache('window');
  cache.applyFetched(reply(2, online(1n), online(2n)));
  // Runner 1 is in the list and is changed in place; runner 3 is not and goes behind runner 2.
  for (const id of [1n, 3n]) {
    const runner = { ...online(id), description: 'patched' };
    cache.patch(encodeMessage(PatchCachedRunnerRequestSchema, { runner }));
  }
  expect(cache.runners).toMatchObject([{ id: 1, description: 'patched' }, { id: 2 }, { id: 3 }]);
});

it('shortens the core’s list only by a complete reply', () => {
  const cache = new RunnerCache('core');
  cache.applyFetched(reply(2, online(1n), online(2n)));
  // One item of a total of two is an incomplete page: it says nothing about runner 1, which stays.
  // The next reply has one of one, so it is complete, and runner 1 goes.
  cache.applyFetched(reply(2, online(2n)));
  expect(ids(cache.runners)).toEqual([1, 2]);
  cache.applyFetched(reply(1, online(2n)));
  expect(ids(cache.runners)).toEqual([2]);
});

it('offers a runner for new pods while it is online and has room', () => {
  const cache = new RunnerCache('core');
  // Ids and type are strings here and numbers further down; events may bring either for the same
  // runner.
  const event = (type: string, runner: object) =>
    cache.applyEvent({
      type,
      data: { runner_id: '1', runner: { id: '1', max_concurrent_pods: 2, ...runner } },
    });
  event('runner:online', { status: 'online', is_enabled: true });
  expect(ids(cache.availableRunners)).toEqual([1]);
  // Two pods of two: the runner is online but full. With one of two, below, it would have room
  // again, so it is the offline event that keeps it out.
  event('runner:updated', { status: 'online', is_enabled: true, current_pods: 2 });
  expect(ids(cache.availableRunners)).toEqual([]);
  event('runner:updated', { status: 'online', is_enabled: true, current_pods: 1 });
  cache.applyEvent({ type: 'runner:offline', data: { runner_id: 1 } });
  expect(ids(cache.availableRunners)).toEqual([]);
  expect(cache.runners).toMatchObject([{ id: 1, status: 'offline' }]);
  // News without the runner's record: what is known of it goes on.
  cache.applyEvent({ type: 'runner:online', data: { runner_id: 1 } });
  cache.applyEvent({ type: 'runner:updated', data: { runner_id: 1 } });
  // Runner 9 was never seen and the event brings no record of it, so there is nothing to offer.
  cache.applyEvent({ type: 'runner:online', data: { runner_id: 9 } });
  expect(cache.availableRunners).toMatchObject([{ id: 1, status: 'online' }]);
});

it('refreshes the runner that a window has open, and never puts another one in its place', () => {
  const core = new RunnerCache('core');
  const [left, right] = [new RunnerCache('window'), new RunnerCache('window')];
  for (const [window, id] of [
    [left, 1n],
    [right, 2n],
  ] as const) {
    const opened = encodeMessage(GetRunnerResponseSchema, { runner: online(id) });
    window.applyFetchedCurrent(opened);
    // The core opens both runners, 2 last, while each window opens just one. Both windows then get
    // the same snapshot, and each must pick out its own runner.
    core.applyFetchedCurrent(opened);
  }
  core.applyEvent({ type: 'runner:offline', data: { runner_id: 1 } });
  for (const window of [left, right]) {
    window.applySnapshot(core.runnersBytes(), core.availableRunnersBytes(), core.currentRunnerSnapshot());
  }
  expect(left.currentRunner).toMatchObject({ id: 1, status: 'offline' });
  expect(right.currentRunner).toMatchObject({ id: 2, status: 'online' });
});

it('takes the one runner that an event named without losing the others, also from an older reply', () => {
  const [core, window] = [new RunnerCache('core'), new RunnerCache('window')];
  // Taken before the event, so that the list applied later to the window counts as older than it.
  const askedAt = Date.now();
  const list = reply(2, online(1n), online(2n));
  core.applyFetched(list);
  // Sends the window the part of the core's state that belongs to one id. The last argument marks
  // it as a part, so that runners missing from it are not taken as removed.
  const hear = (id: number) =>
    window.applySnapshot(
      core.runnersBytes(id),
      core.availableRunnersBytes(id),
      core.currentRunnerSnapshot(),
      true,
    );
  core.applyEvent({ type: 'runner:offline', data: { runner_id: 2 } });
  hear(2);
  // The list was asked for before the event, and comes behind it.
  window.applyFetched(list, askedAt);
  // The late reply still has runner 2 online and with room. It must stay out of the available
  // ones, as the event has already put it offline.
  window.applyFetchedAvailable(list, askedAt);
  expect(window.runners).toMatchObject([
    { id: 1, status: 'online' },
    { id: 2, status: 'offline' },
  ]);
  expect(ids(window.availableRunners)).toEqual([1]);
  core.applyEvent({ type: 'runner:online', data: { runner_id: 2 } });
  hear(2);
  // The core knows no runner 9, so this part is empty and must leave both lists as they are.
  hear(9);
  expect(ids(window.availableRunners)).toEqual([1, 2]);
  expect(ids(window.runners)).toEqual([1, 2]);
});

it('keeps the versions of a runner’s agents on the way from the core to a window', () => {
  const [core, window] = [new RunnerCache('core'), new RunnerCache('window')];
  const agentVersions = [{ slug: 'coder', version: '2.1' }];
  core.applyFetched(
    encodeMessage(ListRunnersResponseSchema, { items: [{ id: 1n, agentVersions }], total: 1n }),
  );
  // The versions are converted three times up to here: from the reply to the core's record, from
  // there to bytes, and from the bytes to the window's record.
  window.applySnapshot(core.runnersBytes(), core.availableRunnersBytes(), core.currentRunnerSnapshot());
  expect(window.runners[0]?.agent_versions).toMatchObject([{ slug: 'coder', version: '2.1' }]);
});
