// `events`: 10,000 realtime events into the core's caches and out to two windows, in order and without holding the host
// up; and what one event costs when the caches hold much.

import { rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { create, toBinary } from '@bufbuild/protobuf';
import { Caches } from '@corvantile/core/caches.ts';
import { LoopbackService } from '@corvantile/core/testing/loopback-service.ts';
import { ListChannelMessagesResponseSchema } from '@corvantile/schema/channel';
import { ListPodsResponseSchema } from '@corvantile/schema/pod';
import { encodeApplySession, encodeSetOrganizations } from '@corvantile/state/session/session-records.ts';
import type { Page } from 'playwright-core';
import { startApplication } from '../e2e/harness/application.ts';
import { type Figure, median } from './figure.ts';
import { hostClock, SAMPLE_MS, samplesSince } from './host-clock.ts';

/**
 * Sent in groups of 20 with a pause of 10 ms after each: 500 pauses, so sending takes at least
 * five seconds.
 */
const EVENTS = 10_000;
const PODS = 500;
const CHANNELS = 200;
const SETTLE_MS = 3000;
const LONGEST_BLOCK_MS = 50;
/** The cost with 10,000 records may be this many times that with 100: the same, as far as that can be measured. */
const FLAT = 1.5;

declare global {
  interface Window {
    seenEvents: number[];
  }
}

export async function measure(): Promise<Figure[]> {
  // One after the other, since `costByRecords` computes in this process, where the service of
  // `stream` runs as well.
  return [await stream(), await costByRecords()];
}

/**
 * The number decides both pod and status: 503 with 500 pods gives `pod-3` and `running`.
 */
const podEvent = (i: number, pods: number) => ({
  type: 'pod:status_changed',
  data: { pod_key: `pod-${i % pods}`, status: i % 2 ? 'running' : 'paused' },
});

/**
 * Channels count from 1, so 400 with 200 channels falls on channel 1. Message ids begin at a
 * million, above the ids that `microsecondsAnEvent` fills in, so an event adds a message instead
 * of meeting a fetched one.
 */
const messageEvent = (i: number, channels: number) => {
  const channel_id = 1 + (i % channels);
  const message = { id: 1_000_000 + i, channel_id, body: `message ${i}`, sender_user_id: 2 };
  return { type: 'channel:message', data: { channel_id, message } };
};

/**
 * The keys run from `pod-0` to `count - 1`, the same range that `podEvent` draws from, so each pod
 * event names a listed pod.
 */
function listedPods(count: number): Uint8Array {
  const items = Array.from({ length: count }, (_, i) => ({
    id: BigInt(i),
    podKey: `pod-${i}`,
    status: 'running',
  }));
  return toBinary(ListPodsResponseSchema, create(ListPodsResponseSchema, { items }));
}

/** Through the whole application: service, core, host, two windows. */
async function stream(): Promise<Figure> {
  const service = await LoopbackService.start();
  const clock = join(tmpdir(), `bench-events-${process.pid}`);
  const application = await startApplication({
    environment: { ...hostClock(clock), CORVANTILE_API_URL: service.url, CORVANTILE_LOG_LEVEL: 'info' },
  });
  try {
    const page = await application.window();
    const user = { id: 1, email: 'a@b.example', username: 'a' };
    await invoke(page, 'authApplySessionProto', encodeApplySession('token', user));
    const organizations = encodeSetOrganizations([{ id: 1, name: 'Acme', slug: 'acme' }]);
    await invoke(page, 'authSetOrganizationsProto', organizations);
    // Listed before the first event, so that the pod events find their records.
    await invoke(page, 'appPodApplyFetchedPods', listedPods(PODS));
    const second = await application.windowOpenedBy(() =>
      page.evaluate(() => window.desktopApi?.invoke('window:open', 'channel', { id: 1 })),
    );
    const windows = [page, second];
    for (const each of windows) {
      await each.evaluate(() => {
        // The array comes first, then the listener, then the connection, so no event can arrive
        // before something takes it down.
        window.seenEvents = [];
        window.desktopApi?.onRealtimeEvent((json) => window.seenEvents.push(JSON.parse(json).number));
        return window.desktopApi?.invoke('realtime:connect');
      });
    }
    // An event published before a client is connected would reach nobody, and the windows would
    // wait for it in vain.
    while (service.eventClients.length === 0) await delay(10);

    // Windows that are still loading keep the host busy with their files.
    await delay(SETTLE_MS);
    const began = Date.now();
    for (let i = 0; i < EVENTS; i++) {
      service.publish({ ...(i % 2 ? podEvent(i, PODS) : messageEvent(i, CHANNELS)), number: i });
      // The pause also lets this process send what it has published, as the service shares its
      // event loop.
      if (i % 20 === 19) await delay(10);
    }
    let complete = true;
    for (const each of windows) {
      await each.waitForFunction((count) => window.seenEvents.length >= count, EVENTS);
      // Numbers must equal their places: 0, 1, 3 fails at place 2, and so does a duplicate or a
      // swap. Once one window has failed, the next is still awaited but no longer checked.
      complete &&= await each.evaluate(() => window.seenEvents.every((number, place) => number === place));
    }
    // A sample looks back 250 ms. One stamped 100 ms after the start would still include 150 ms
    // from before it, so those of the first 250 ms are left out.
    const value = Math.max(...samplesSince(clock, began + SAMPLE_MS).map((sample) => sample.longestBlockMs));
    return {
      name: complete ? 'events' : 'events (lost or out of order)',
      unit: 'ms longest block',
      value,
      limit: LONGEST_BLOCK_MS,
      ratio: value / LONGEST_BLOCK_MS,
      ok: complete && value < LONGEST_BLOCK_MS,
    };
  } finally {
    // The application goes before the service it is connected to, and the clock's file after the
    // host that writes it.
    await application.end();
    await service.stop();
    rmSync(clock, { force: true });
  }
}

/**
 * The bytes travel to the page as a plain array of numbers.
 */
function invoke(page: Page, channel: string, request: Uint8Array): Promise<unknown> {
  return page.evaluate(([name, bytes]) => window.desktopApi?.invoke(name, bytes), [
    channel,
    [...request],
  ] as const);
}

async function costByRecords(): Promise<Figure> {
  const few: number[] = [];
  const many: number[] = [];
  // Small and large caches take turns, so load on the machine and the warming up of the code touch
  // both. The median then drops the slow first rounds.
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

/**
 * Fills new caches with as many pods as messages, so no round inherits events from an earlier one.
 */
function microsecondsAnEvent(records: number): number {
  const caches = new Caches();
  caches.pods.applyFetchedPods(listedPods(records));
  const items = Array.from({ length: records }, (_, i) => ({ id: BigInt(i), channelId: 1n, body: 'hello' }));
  const page = create(ListChannelMessagesResponseSchema, { items });
  caches.channels.applyFetchedMessages(1, toBinary(ListChannelMessagesResponseSchema, page));
  // Built before the clock starts. With one channel, all messages go to channel 1, which holds the
  // fetched ones.
  const events = Array.from({ length: 2000 }, (_, i) => (i % 2 ? podEvent(i, records) : messageEvent(i, 1)));
  const began = performance.now();
  for (const event of events) caches.takeIn(event);
  // Milliseconds for all events become microseconds for one: 30 ms for 2,000 events are 15 µs.
  return ((performance.now() - began) / events.length) * 1000;
}
