// The shell's promises, kept by a real browser: the sample application runs off-screen, and the tests act as its page.

import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';

interface Sample {
  request(channel: string, ...args: unknown[]): Promise<unknown>;
  onPush(channel: string, listener: (payload: unknown) => void): () => void;
  readonly startArguments: readonly string[];
  readonly atStart: { window: number; reads: number };
}

declare global {
  interface Window {
    sample: Sample;
    received: unknown[];
    bridgeWasFirst: boolean;
  }
}

const HOST = fileURLToPath(new URL('../sample/host.ts', import.meta.url));
/** The application's own Node, whichever runs the tests. */
const NODE = fileURLToPath(new URL('../../../node_modules/.bin/node', import.meta.url));

let folder: string;
let host: ChildProcess;
let browser: Browser;
let page: Page;
const said: { event: string; detail: unknown }[] = [];
const newlySaid = new EventTarget();

function start(...args: string[]): ChildProcess {
  return spawn(NODE, [HOST, '--headless', '--user-data-dir', folder, ...args], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
}

/** Waits until the host has said this; what it said before counts. */
async function hostSays(event: string, detail?: unknown): Promise<unknown> {
  for (;;) {
    const found = said.findIndex(
      (entry) =>
        entry.event === event &&
        (detail === undefined || JSON.stringify(entry.detail) === JSON.stringify(detail)),
    );
    if (found !== -1) return said.splice(found, 1)[0]?.detail;
    await new Promise((resolve) => newlySaid.addEventListener('line', resolve, { once: true }));
  }
}

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'shell-test-'));
  host = start('--devtools-port', '0', 'first-argument');
  const address = new Promise<string>((resolve) => {
    createInterface({ input: host.stdout as NodeJS.ReadableStream }).on('line', (line) => {
      if (line.startsWith('{')) said.push(JSON.parse(line));
      const port = /http:\/\/127\.0\.0\.1:\d+/.exec(line);
      if (port) resolve(port[0]);
      newlySaid.dispatchEvent(new Event('line'));
    });
  });
  browser = await chromium.connectOverCDP(await address);
  await hostSays('loaded', 1);
  page = browser.contexts()[0]?.pages()[0] as Page;
}, 30_000);

afterAll(async () => {
  await browser?.close();
  host?.kill('SIGKILL');
  await rm(folder, { recursive: true, force: true, maxRetries: 5 });
});

// Real windows on a busy machine take their time.
vi.setConfig({ testTimeout: 30_000 });

describe('a window of the application', () => {
  it('has its bridge before its own code runs, and nothing else of the host', async () => {
    expect(await page.evaluate(() => window.bridgeWasFirst)).toBe(true);
    expect(await page.evaluate(() => window.sample.startArguments)).toEqual(['--kind=sample']);
    expect(await page.evaluate(() => window.sample.atStart.window)).toBe(1);
    expect(await page.evaluate(() => 'callDesktopHost' in window || 'shellDeliver' in window)).toBe(false);
  });

  it('carries every kind of value there and back', async () => {
    const same = await page.evaluate(async () => {
      const bytes = Uint8Array.from({ length: 100_000 }, (_, i) => i % 256);
      const [text, list, back, big, empty, missing, number] = (await window.sample.request(
        'echo',
        'Grüße, 世界 "quoted"',
        [1, 2.5, null],
        { deep: [{ bytes }] },
        2n ** 60n,
        new Uint8Array(),
        undefined,
        Number.NaN,
      )) as [string, unknown, { deep: [{ bytes: Uint8Array }] }, bigint, Uint8Array, undefined, number];
      const returned = back.deep[0].bytes;
      return {
        text,
        list,
        sameBytes:
          returned instanceof Uint8Array &&
          returned.length === bytes.length &&
          returned.every((byte, i) => byte === bytes[i]),
        big: big === 2n ** 60n,
        empty: empty.length === 0,
        missing: missing === undefined,
        number: Number.isNaN(number),
      };
    });
    expect(same).toEqual({
      text: 'Grüße, 世界 "quoted"',
      list: [1, 2.5, null],
      sameBytes: true,
      big: true,
      empty: true,
      missing: true,
      number: true,
    });
  });

  it('fails a call that can not be answered, and goes on', async () => {
    const outcome = (channel: string, argument?: string) =>
      page.evaluate(
        ([name, size]) =>
          window.sample.request(name as string, size ? new Uint8Array(Number(size)) : undefined).then(
            () => 'answered',
            (failure: Error) => failure.message,
          ),
        [channel, argument],
      );
    expect(await outcome('fail')).toContain('This always fails.');
    expect(await outcome('unheard-of')).toContain('"unheard-of"');
    expect(await outcome('echo', String(50 * 2 ** 20))).toContain('too much');
    expect(await outcome('who')).toBe('answered');
  });

  it('loses none of 10,000 requests in flight', async () => {
    const sum = await page.evaluate(async () => {
      const asked = Array.from(
        { length: 10_000 },
        (_, i) => window.sample.request('echo', i) as Promise<[number]>,
      );
      return (await Promise.all(asked)).reduce((total, [i]) => total + i, 0);
    });
    expect(sum).toBe((9999 * 10_000) / 2);
  });

  it('gets what the host pushes in order, also far more than fits at once', async () => {
    const order = await page.evaluate(async () => {
      let bytes = 0;
      const end = new Promise((resolve) => {
        window.sample.onPush('flood', (payload) => {
          if (payload === 'end') resolve(bytes);
          else bytes += (payload as { data: Uint8Array }).data.length;
        });
      });
      await window.sample.request('flood', 20);
      return await end;
    });
    expect(order).toBe(20 * 2 ** 20);
  });
});

describe('a window never leaves its page', () => {
  it.each([
    ['a link', '#outside', ['navigation', 'https://example.com/docs']],
    ['a link to a window', '#outside-window', ['new-window', 'https://example.com/window']],
    ['a link to a file', '#file', ['navigation', 'file:///etc/hosts']],
  ])('%s goes to the host', async (_name, selector, expected) => {
    await page.click(selector);
    await hostSays('outside', expected);
    expect(new URL(page.url()).origin).toBe('https://sample.example.internal');
  });

  it('nor by a script', async () => {
    await page.evaluate(() => {
      location.href = 'https://example.com/script';
    });
    await hostSays('outside', ['navigation', 'https://example.com/script']);
    expect(await page.evaluate(() => window.open('https://example.com/popup'))).toBe(null);
    await hostSays('outside', ['new-window', 'https://example.com/popup']);
    expect(await page.title()).toBe('Sample');
  });

  it('but follows its own routes', async () => {
    await page.click('#inside');
    expect(new URL(page.url()).hash).toBe('#/inside');
  });

  it('and gives a frame no bridge', async () => {
    const found = await page.evaluate(async () => {
      const frame = document.createElement('iframe');
      frame.srcdoc = '<p>Framed</p>';
      document.body.append(frame);
      await new Promise((resolve) => frame.addEventListener('load', resolve));
      return Object.keys(frame.contentWindow as Window).filter((key) => /sample|shell|host/i.test(key));
    });
    expect(found).toEqual([]);
  });
});

describe('the menu', () => {
  it('runs an item by its keys, unless the page keeps them', async () => {
    await page.keyboard.press('Control+n');
    await hostSays('menu', 'new');
    await page.evaluate(() => {
      document.addEventListener('keydown', (event) => event.key === 'n' && event.preventDefault());
    });
    await page.keyboard.press('Control+n');
    await page.evaluate(() => window.sample.request('who'));
    expect(said.filter(({ event }) => event === 'menu')).toEqual([]);
  });

  it('opens by Alt and is steered by the keyboard', async () => {
    await page.focus('#note');
    await page.keyboard.press('Alt');
    await page.keyboard.press('h');
    await page.keyboard.press('Enter');
    await hostSays('menu', 'logs');
    expect(await page.evaluate(() => document.activeElement?.id)).toBe('note');
  });

  it('edits where the person was', async () => {
    await page.fill('#note', 'copied');
    await page.focus('#note');
    for (const key of ['F10', 'e', 's', 'Enter', 'F10', 'e', 'ArrowDown', 'ArrowDown', 'Enter'])
      await page.keyboard.press(key);
    await expect.poll(() => page.inputValue('#note')).toBe('');
  });
});

describe('the application', () => {
  it('opens further windows, and tells which one calls', async () => {
    const id = await page.evaluate(() => window.sample.request('open', 640, 480));
    await hostSays('loaded', id);
    const second = browser.contexts()[0]?.pages().at(-1) as Page;
    expect(await second.evaluate(() => window.sample.request('who'))).toBe(id);
    await second.close();
    await hostSays('closed', id);
  });

  it('hands the arguments of a second start to the first', async () => {
    const second = start('sample://link?token=1');
    const ended = new Promise((resolve) => second.on('exit', resolve));
    expect(await hostSays('second-instance')).toEqual(['sample://link?token=1']);
    expect(await ended).toBe(0);
  });

  it('brings its windows back when the browser crashes, and ends when the last one closes', async () => {
    await page.evaluate(() => window.sample.request('who'));
    const session = await browser.newBrowserCDPSession();
    session.send('Browser.crash').catch(() => {});
    await hostSays('log-error');
    await hostSays('loaded', 1);
    const ended = new Promise((resolve) => host.on('exit', resolve));
    host.kill('SIGTERM');
    await hostSays('closed', 1);
    await hostSays('quit');
    expect(await ended).toBe(0);
  });
});
