// `connect`: a call of the service from a window, through host and transport, against what it cannot do without: Node's
// own request and one round trip of the browser's protocol. Then 200 calls a second for 24 seconds, which must not grow
// the host.

import { fork } from 'node:child_process';
import { rmSync } from 'node:fs';
import * as http from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { LoopbackService } from '@corvantile/core/testing/loopback-service.ts';
import type { Page } from 'playwright-core';
import { startApplication } from '../e2e/harness/application.ts';
import { type Figure, median } from './figure.ts';
import { hostClock, samplesSince } from './host-clock.ts';

const SERVICE = 'proto.user.v1.UserService';
const METHOD = 'SearchUsers';
/**
 * Each round takes its own medians from 60 calls. With 15 rounds, `median` picks the eighth ratio
 * in order, so a few disturbed rounds do not move the result.
 */
const ROUNDS = 15;
const CALLS_A_ROUND = 60;
const AT_MOST = 1.3;
const CALLS_A_SECOND = 200;
/**
 * `steadyMemory` splits these into three parts of 8 seconds, each of 200 * 8 = 1,600 calls.
 */
const SECONDS = 24;
const FLAT = 1.15;

/**
 * Forks this same module as the service: `BENCH_SERVICE` makes its last line call `echoRequests`
 * in the child, whose first message is the URL that the application and the plain requests both
 * use.
 */
export async function measure(): Promise<Figure[]> {
  // A process of its own, so that a plain request has as far to go as the host's.
  const service = fork(fileURLToPath(import.meta.url), { env: { ...process.env, BENCH_SERVICE: '1' } });
  const apiUrl = await new Promise<string>((resolve) =>
    service.once('message', (message) => resolve(String(message))),
  );
  const clock = join(tmpdir(), `bench-connect-${process.pid}`);
  const application = await startApplication({
    environment: { ...hostClock(clock), CORVANTILE_API_URL: apiUrl, CORVANTILE_LOG_LEVEL: 'info' },
  });
  try {
    const page = await application.window();
    // The second measurement starts only when the first is over, so its steady load cannot disturb
    // the round trips.
    return [await roundTrip(page, apiUrl), await steadyMemory(page, clock)];
  } finally {
    await application.end();
    service.kill();
    // Comes last, because a host that still runs would create the file again with its next sample.
    rmSync(clock, { force: true });
  }
}

/**
 * The reported value is derived, not timed directly: with a reference of 2 ms and a ratio of 1.2
 * it is 2.4 ms, against a limit of 2.6 ms.
 */
async function roundTrip(page: Page, apiUrl: string): Promise<Figure> {
  // Keeps the connection open between requests. Otherwise each plain request would also pay for
  // connecting, and the reference would look too slow.
  const agent = new http.Agent({ keepAlive: true });
  const session = await page.context().newCDPSession(page);
  const request = () => plainRequest(`${apiUrl}/${SERVICE}/${METHOD}`, agent);
  const protocol = () => session.send('Runtime.evaluate', { expression: '1' });
  const calls: number[] = [];
  const references: number[] = [];
  // Alternately, so that other load on the machine affects them alike.
  for (let round = 0; round < ROUNDS; round++) {
    calls.push(median(await timesInPage(page)));
    // Both parts are timed apart and their medians added: 0.4 ms for the request and 0.6 ms for
    // the protocol make a reference of 1 ms.
    references.push(median(await times(request)) + median(await times(protocol)));
  }
  agent.destroy();
  // Each round is divided by its own reference before the median is taken, so a slow phase of the
  // machine cancels out.
  const ratio = median(calls.map((time, round) => time / references[round]!));
  const reference = median(references);
  return {
    name: 'connect',
    unit: 'ms',
    value: reference * ratio,
    limit: reference * AT_MOST,
    ratio,
    ok: ratio <= AT_MOST,
  };
}

/**
 * The clock runs inside the page, so Playwright's own trip there is not counted. The function is
 * sent as source text, so the constants have to go along as arguments.
 */
function timesInPage(page: Page): Promise<number[]> {
  return page.evaluate(
    async ([serviceName, method, count]) => {
      const request = new Uint8Array(200);
      const taken: number[] = [];
      for (let i = 0; i < count; i++) {
        const began = performance.now();
        await window.desktopApi?.invoke('connectCall', serviceName, method, request);
        taken.push(performance.now() - began);
      }
      return taken;
    },
    [SERVICE, METHOD, CALLS_A_ROUND] as const,
  );
}

/**
 * Awaits each call before the next begins, so these are times of single calls, as in
 * `timesInPage`.
 */
async function times(work: () => Promise<unknown>): Promise<number[]> {
  const taken: number[] = [];
  for (let i = 0; i < CALLS_A_ROUND; i++) {
    const began = performance.now();
    await work();
    taken.push(performance.now() - began);
  }
  return taken;
}

function plainRequest(url: string, agent: http.Agent): Promise<void> {
  return new Promise((resolve, reject) => {
    const request = http.request(
      url,
      { method: 'POST', agent, headers: { 'Content-Length': 200 } },
      (response) => {
        // Without a reader the response stays paused, `end` never comes and the promise never
        // settles.
        response.on('data', () => {});
        response.on('end', resolve);
      },
    );
    request.on('error', reject);
    // As many bytes as the calls in the page send, and as the `Content-Length` above announces.
    request.end(Buffer.alloc(200));
  });
}

async function steadyMemory(page: Page, clock: string): Promise<Figure> {
  const callFor = (seconds: number) =>
    page.evaluate(
      async ([serviceName, method, perSecond, count]) => {
        const request = new Uint8Array(200);
        const began = performance.now();
        const calls: (Promise<unknown> | undefined)[] = [];
        for (let i = 0; i < count; i++) {
          calls.push(window.desktopApi?.invoke('connectCall', serviceName, method, request));
          // Call 100 is due after 500 ms. If only 480 ms have passed, the loop waits 20 ms; if it
          // is late, it goes on at once and catches up. Answers are not awaited here, so slow ones
          // do not lower the rate.
          const ahead = (i / perSecond) * 1000 - (performance.now() - began);
          if (ahead > 0) await new Promise((resolve) => setTimeout(resolve, ahead));
        }
        await Promise.all(calls);
      },
      [SERVICE, METHOD, CALLS_A_SECOND, CALLS_A_SECOND * seconds] as const,
    );
  const memoryDuring = async (seconds: number) => {
    // The host stamps its samples with `Date.now()` too, so both times can be compared.
    const began = Date.now();
    await callFor(seconds);
    return median(samplesSince(clock, began).map((sample) => sample.residentMegabytes));
  };
  // Memory that the first calls take is no growth.
  await callFor(SECONDS / 3);
  const before = await memoryDuring(SECONDS / 3);
  // Seconds 16 to 24 are held against seconds 8 to 16. With 200 MB before, up to 230 MB is
  // accepted.
  const value = await memoryDuring(SECONDS / 3);
  return {
    name: 'connect-memory',
    unit: 'MB',
    value,
    limit: before * FLAT,
    ratio: value / before,
    ok: value <= before * FLAT,
  };
}

async function echoRequests(): Promise<void> {
  const service = await LoopbackService.start();
  service.methods.set(METHOD, ({ body }) => {
    // Emptied at each request, so that the list cannot grow over thousands of calls.
    service.calls.length = 0;
    return body;
  });
  process.send?.(service.url);
  // Fires when the channel to the parent closes, so the child does not outlive it.
  process.on('disconnect', () => process.exit());
}

if (process.env.BENCH_SERVICE) await echoRequests();
