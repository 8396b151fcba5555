// `channel`: what a request from a page to the host and back costs, against a round trip of the browser's own protocol.
// `push`: how much output a page can be given, against the plain protocol call that carries it.
// `host-memory`: what 250 reloads of a window leave behind in the host.

import { RunningSample } from '../packages/shell/sample/run-sample.ts';
import type { Figure } from './figure.ts';
import { type PlainBrowser, startPlainBrowser } from './plain-browser.ts';

const ROUNDS = 8;
const ROUND_TRIPS = 200;
const MEGABYTES = 16;
const PUSH_BYTES = 64 * 1024;
const RELOADS = 250;

export async function measure(): Promise<Figure[]> {
  const [sample, plain] = await Promise.all([RunningSample.start(), startPlainBrowser(true)]);
  try {
    return [...(await speed(sample, plain)), await memory(sample)];
  } finally {
    await Promise.all([sample.end(), plain.end()]);
  }
}

async function speed(sample: RunningSample, plain: PlainBrowser): Promise<Figure[]> {
  const times = { ours: [] as number[], protocol: [] as number[] };
  const rates = { ours: [] as number[], protocol: [] as number[] };
  // Alternately, so that other load on the machine affects them alike.
  for (let round = 0; round < ROUNDS; round++) {
    times.protocol.push(await protocolRoundTrip(plain));
    times.ours.push(await requestRoundTrip(sample));
    rates.protocol.push(await protocolThroughput(plain));
    rates.ours.push(await pushThroughput(sample));
  }
  // The fastest round of each counts: it was disturbed least by other work.
  const [request, roundTrip] = [Math.min(...times.ours), Math.min(...times.protocol)];
  const [pushed, carried] = [Math.max(...rates.ours), Math.max(...rates.protocol)];
  return [
    {
      name: 'channel',
      unit: 'ms',
      value: request,
      limit: 2 * roundTrip,
      ratio: request / roundTrip,
      ok: request <= 2 * roundTrip,
    },
    {
      name: 'push',
      unit: 'MB/s',
      value: pushed,
      limit: 0.8 * carried,
      ratio: pushed / carried,
      ok: pushed >= 0.8 * carried,
    },
  ];
}

async function protocolRoundTrip({ browser, window }: PlainBrowser): Promise<number> {
  const start = performance.now();
  for (let i = 0; i < ROUND_TRIPS; i++) {
    await browser.pipe.call('Runtime.evaluate', { expression: '1' }, window.sessionId);
  }
  return (performance.now() - start) / ROUND_TRIPS;
}

function requestRoundTrip({ page }: RunningSample): Promise<number> {
  return page.evaluate(async (count) => {
    const start = performance.now();
    for (let i = 0; i < count; i++) await window.sample.request('who');
    return (performance.now() - start) / count;
  }, ROUND_TRIPS);
}

/** The same bytes as plain calls: each hands the page one piece of base64, which it turns into bytes. */
async function protocolThroughput(plain: PlainBrowser): Promise<number> {
  const piece = Buffer.alloc(PUSH_BYTES, 'A').toString('base64');
  const params = JSON.stringify({ expression: `Uint8Array.fromBase64('${piece}').length` });
  let left = (MEGABYTES * 2 ** 20) / PUSH_BYTES;
  const start = performance.now();
  const callInTurn = async () => {
    while (left-- > 0) {
      await plain.browser.pipe.callWithText('Runtime.evaluate', params, plain.window.sessionId);
    }
  };
  await Promise.all(Array.from({ length: 8 }, callInTurn));
  return MEGABYTES / ((performance.now() - start) / 1000);
}

function pushThroughput({ page }: RunningSample): Promise<number> {
  return page.evaluate(async (megabytes) => {
    const start = performance.now();
    await new Promise<void>((resolve) => {
      const end = window.sample.onPush('flood', (payload) => {
        if (payload !== 'end') return;
        end();
        resolve();
      });
      void window.sample.request('flood', megabytes);
    });
    return megabytes / ((performance.now() - start) / 1000);
  }, MEGABYTES);
}

async function memory(sample: RunningSample): Promise<Figure> {
  const reload = async (times: number) => {
    for (let i = 0; i < times; i++) await sample.page.reload({ waitUntil: 'load' });
    return (await sample.page.evaluate(() => window.sample.request('memory'))) as number;
  };
  const before = await reload(50);
  const after = await reload(RELOADS);
  // A little is noise of the garbage collector; a leak of one page each time would be many times this.
  const limit = before + 16;
  return { name: 'host-memory', unit: 'MB', value: after, limit, ratio: after / before, ok: after <= limit };
}
