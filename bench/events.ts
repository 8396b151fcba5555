// `events`: 10,000 realtime events into the core's caches and on to its callback, in order and without holding the
// process up; and what one event costs when the caches hold much.

import * as fs from 'node:fs/promises';
import * as os from 'node:os';
import * as path from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { create, toBinary } from '@bufbuild/protobuf';
import { AppState } from '@corvantile/core/app-state.ts';
import { Caches } from '@corvantile/core/caches.ts';
import { LoopbackService } from '@corvantile/core/testing/loopback-service.ts';
import { ListChannelMessagesResponseSchema } from '@corvantile/schema/channel';
import { ListPodsResponseSchema } from '@corvantile/schema/pod';
import { encodeApplySession, encodeSetOrganizations } from '@corvantile/state/session/session-records.ts';
import { type Figure, median } from './figure.ts';

const EVENTS = 10_000;
const LONGEST_BLOCK_MS = 50;
/** The cost with 10,000 records may be this many times that with 100: the same, as far as that can be measured. */
const FLAT = 1.5;

export async function measure(): Promise<Figure[]> {
  return [await stream(), await costByRecords()];
}

const podEvent = (i: number, pods: number) => ({
  type: 'pod:status_changed',
  data: { pod_key: `pod-${i % pods}`, status: i % 2 ? 'running' : 'paused' },
});

const messageEvent = (i: number) => ({
  type: 'channel:message',
  data: {
    channel_id: 1,
    message: { id: 1_000_000 + i, channel_id: 1, body: `message ${i}`, sender_user_id: 2 },
  },
});

function listedPods(count: number): Uint8Array {
  const items = Array.from({ length: count }, (_, i) => ({
    id: BigInt(i),
    podKey: `pod-${i}`,
    status: 'running',
  }));
  return toBinary(ListPodsResponseSchema, create(ListPodsResponseSchema, { items }));
}

async function stream(): Promise<Figure> {
  const folder = await fs.mkdtemp(path.join(os.tmpdir(), 'bench-events-'));
  const service = await LoopbackService.start();
  const core = new AppState(service.url, folder);
  const user = { id: 1, email: 'a@b.example', username: 'a' };
  await core.authApplySessionProto(encodeApplySession('token', user));
  await core.authSetOrganizationsProto(encodeSetOrganizations([{ id: 1, name: 'Acme', slug: 'acme' }]));
  core.appPodApplyFetchedPods(listedPods(500));

  let next = 0;
  let misplaced = 0;
  const all = Promise.withResolvers<void>();
  core.eventsSubscribeAll((_error, text) => {
    if (JSON.parse(text).number !== next++) misplaced++;
    if (next === EVENTS) all.resolve();
  });
  const connected = Promise.withResolvers<void>();
  core.eventsOnConnectionStateChange((_error, state) => state === 'connected' && connected.resolve());
  core.eventsConnect();
  await connected.promise;

  const blocked = monitorEventLoopDelay({ resolution: 1 });
  blocked.enable();
  for (let i = 0; i < EVENTS; i++) {
    service.publish({ ...(i % 2 ? podEvent(i, 500) : messageEvent(i)), number: i });
    if (i % 100 === 99) await new Promise(setImmediate);
  }
  await all.promise;
  blocked.disable();
  const value = blocked.max / 1e6;
  await core.dispose();
  await service.stop();
  await fs.rm(folder, { recursive: true });
  return {
    name: 'events',
    unit: 'ms longest block',
    value,
    limit: LONGEST_BLOCK_MS,
    ratio: value / LONGEST_BLOCK_MS,
    ok: value < LONGEST_BLOCK_MS && misplaced === 0,
  };
}

async function costByRecords(): Promise<Figure> {
  const few: number[] = [];
  const many: number[] = [];
  for (let round = 0; round < 9; round++) {
    few.push(microsecondsAnEvent(100));
    many.push(microsecondsAnEvent(10_000));
  }
  const reference = median(few);
  const value = median(many);
  return {
    name: 'events-by-records',
    unit: 'µs an event',
    value,
    limit: reference * FLAT,
    ratio: value / reference,
    ok: value <= reference * FLAT,
  };
}

function microsecondsAnEvent(records: number): number {
  const caches = new Caches();
  caches.pods.applyFetchedPods(listedPods(records));
  const items = Array.from({ length: records }, (_, i) => ({ id: BigInt(i), channelId: 1n, body: 'hello' }));
  const page = create(ListChannelMessagesResponseSchema, { items });
  caches.channels.applyFetchedMessages(1, toBinary(ListChannelMessagesResponseSchema, page));
  const events = Array.from({ length: 2000 }, (_, i) => (i % 2 ? podEvent(i, records) : messageEvent(i)));
  const began = performance.now();
  for (const event of events) caches.takeIn(event);
  return ((performance.now() - began) / events.length) * 1000;
}
