// The shell's promises, kept by a real browser: the sample application runs off-screen, and the tests act as its page.

import { createHash, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { RunningSample } from '../sample/run-sample.ts';

/**
 * The tests marked with this send POSIX signals to processes, which Windows can't deliver as such.
 */
const onPosix = it.skipIf(process.platform === 'win32');

/**
 * One application and one page serve nearly all tests, in the order in which they stand.
 * Listeners, focus, route and elements that a test leaves behind are still there for the next one.
 */
let sample: RunningSample;
let page: Page;

beforeAll(async () => {
  sample = await RunningSample.start();
  page = sample.page;
}, 60_000);
// If the start failed, there is no sample to end, and the `?.` keeps this from adding a second
// failure to the first.
afterAll(() => sample?.end());

// Real windows on a busy machine take their time.
vi.setConfig({ testTimeout: 30_000 });

describe('a window of the application', () => {
  it('has its bridge before its own code runs, and nothing else of the host', async () => {
    expect(await page.evaluate(() => [window.bridgeWasFirst, document.compatMode])).toEqual([
      true,
      'CSS1Compat',
    ]);
    // Before the page's own first line it would undo its document type.
    expect(await page.evaluate(() => document.compatMode)).toBe('CSS1Compat');
    // "--kind=sample" is none of the shell's own arguments, so `readShellArguments` leaves it
    // whole in `rest`.
    expect(await page.evaluate(() => window.sample.startArguments)).toEqual(['--kind=sample']);
    expect(await page.evaluate(() => window.sample.atStart.window)).toBe(1);
    // `in` also finds a property whose value is undefined, so these names have to be absent, not
    // merely emptied.
    expect(await page.evaluate(() => 'callDesktopHost' in window || 'shellDeliver' in window)).toBe(false);
  });

  it('carries every kind of value there and back', async () => {
    const same = await page.evaluate(async () => {
      // 100,000 bytes run through all 256 values at least 390 times, so a way of transport that
      // spoils zeros or bytes above 127 would show.
      const bytes = Uint8Array.from({ length: 100_000 }, (_, i) => i % 256);
      // JSON alone would turn NaN into null and refuse a bigint. The checks below compare with
      // `===`, so a plain number of the same size as `2n ** 60n` would fail.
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
      // The bytes are compared inside the page, and only the verdict leaves it. Playwright's own
      // transport of values thus has no part in the result for them.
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
    // Gives either ending as a string, so a refused call doesn't throw in the test. Without a size
    // the argument is undefined; with one it is an array of that many zero bytes.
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
    // Sent to the browser, it would end there, and the application with it.
    expect(await outcome('much')).toContain('80 MB are too much');
    // A push has no caller in the page that could be told of its failure. The request that sets it
    // off succeeds, and the refusal appears in the host's log instead.
    expect(await outcome('push-much')).toBe('answered');
    expect(await sample.says('log-error')).toContain('too much at once');
    // An ordinary request at the end shows that none of the refusals above has broken the
    // connection.
    expect(await outcome('who')).toBe('answered');
  });

  it('takes files unread, and says when one is gone', async () => {
    const path = join(sample.folder, 'large.bin');
    // The odd byte makes 5,242,881, which no even block size divides, so a last piece that is cut
    // off or padded would change the hash.
    const content = randomBytes(5 * 2 ** 20 + 1);
    await writeFile(path, content);
    // As when a user chooses a file: the page has a reference to it, not its content.
    const protocol = await page.context().newCDPSession(page);
    // `DOM.setFileInputFiles` needs the protocol's handle for the element, which this evaluation
    // returns as `objectId`.
    const { result } = await protocol.send('Runtime.evaluate', {
      expression: `document.body.appendChild(Object.assign(document.createElement('input'), { type: 'file', id: 'chooser' }))`,
    });
    await protocol.send('DOM.setFileInputFiles', { files: [path], objectId: result.objectId! });
    const upload = () =>
      page.evaluate(() => {
        const file = document.querySelector<HTMLInputElement>('#chooser')!.files![0];
        return window.sample.request('upload', file).catch((failure: Error) => failure.message);
      });
    const hash = createHash('sha256').update(content).digest('hex');
    // Two uploads of the same file run at once, and each must arrive whole, without taking pieces
    // from the other.
    expect(await Promise.all([upload(), upload()])).toEqual([hash, hash]);
    await rm(path);
    // The page still holds its File object after the file is deleted, so the loss shows only when
    // the content is wanted.
    expect(await upload()).toContain('could not be found');
    // An empty upload is still answered with a hash: SHA-256 gives 32 bytes, which are 64
    // hexadecimal digits.
    expect(await page.evaluate(() => window.sample.request('upload', new Uint8Array()))).toHaveLength(64);
  });

  it('loses none of 10,000 requests in flight', async () => {
    const sum = await page.evaluate(async () => {
      // All requests are sent before the first answer is awaited. A lost answer would leave
      // `Promise.all` pending until the test's time runs out; a wrong one would change the sum,
      // 49,995,000.
      const asked = Array.from(
        { length: 10_000 },
        (_, i) => window.sample.request('echo', i) as Promise<[number]>,
      );
      return (await Promise.all(asked)).reduce((total, [i]) => total + i, 0);
    });
    expect(sum).toBe((9999 * 10_000) / 2);
  });

  it.each(['flood', 'bytes'])(
    'gets what the host pushes as "%s" in order, also far more than fits at once',
    async (channel) => {
      const order = await page.evaluate(async (name) => {
        let bytes = 0;
        // The listener has to stand before the request below starts the flood, or the first pieces
        // could pass unheard. "end" resolves with the bytes counted so far, so a piece that came
        // after it would be missing from the 20,971,520 expected.
        const end = new Promise((resolve) => {
          window.sample.onPush(name, (payload) => {
            if (payload === 'end') resolve(bytes);
            else bytes += (payload as { data: Uint8Array }).data.length;
          });
        });
        await window.sample.request('flood', 20, name);
        return await end;
      }, channel);
      expect(order).toBe(20 * 2 ** 20);
    },
  );
});

describe('a window never leaves its page', () => {
  it.each([
    ['a link', '#outside', ['navigation', 'https://example.com/docs']],
    ['a link to a window', '#outside-window', ['new-window', 'https://example.com/window']],
    ['a link to a file', '#file', ['navigation', 'file:///etc/hosts']],
  ])('%s goes to the host', async (_name, selector, expected) => {
    await page.click(selector);
    await sample.says('outside', expected);
    expect(new URL(page.url()).origin).toBe('https://sample.example.internal');
  });

  it('nor by a script', async () => {
    await page.evaluate(() => {
      location.href = 'https://example.com/script';
    });
    await sample.says('outside', ['navigation', 'https://example.com/script']);
    expect(await page.evaluate(() => window.open('https://example.com/popup'))).toBe(null);
    await sample.says('outside', ['new-window', 'https://example.com/popup']);
    expect(await page.title()).toBe('Sample');
  });

  it('nor by a link to a page that the application does not have', async () => {
    // The typed text is the witness: a new document, even the same page loaded again, would come
    // with an empty field.
    await page.fill('#note', 'half a sentence');
    // The wait begins before the navigation, since the request might otherwise fail before anyone
    // listens.
    const failed = page.waitForEvent('requestfailed');
    await page.evaluate(() => {
      location.href = '/elsewhere';
    });
    await failed;
    expect(await page.inputValue('#note')).toBe('half a sentence');
  });

  it('but follows its own routes', async () => {
    await page.click('#inside');
    expect(new URL(page.url()).hash).toBe('#/inside');
  });

  it('and gives a frame no bridge', async () => {
    // A `srcdoc` frame has the origin of the page around it, so the page may list the globals of
    // its window. The frame stays in the document afterwards.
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

describe('a foreign page in a frame', () => {
  let server: Server;
  let origin: string;

  beforeAll(async () => {
    server = createServer((_request, response) => {
      response.setHeader('content-type', 'text/html');
      // `press` does not exist yet when the button is made. `onClick` below puts it into the frame
      // before each click.
      response.end('<button onclick="press()">Watch</button>');
    });
    // Port 0 takes a free port, whose number is known only once the server listens.
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
    await page.evaluate((address) => {
      const frame = document.createElement('iframe');
      frame.src = address;
      document.body.append(frame);
      return new Promise((resolve) => frame.addEventListener('load', resolve));
    }, `${origin}/player`);
  });
  afterAll(async () => {
    server.close();
    // Only the foreign frame has a `src` attribute. The `srcdoc` frame from the earlier test
    // doesn't match.
    await page.evaluate(() => document.querySelector('iframe[src]')?.remove());
  });

  it('shows, and has nothing of the host', async () => {
    const frame = page.frames().at(-1);
    expect(await frame?.evaluate(() => [typeof window.sample, document.body.textContent])).toEqual([
      'undefined',
      'Watch',
    ]);
  });

  /** Lets the frame do something as the answer to a click, which allows it most; gives what kept it from that. */
  const onClick = async (action: string): Promise<string> => {
    const frame = page.frames().at(-1) as Frame;
    await frame.evaluate((code) => {
      // A function made this way runs in sloppy mode, so an assignment to an undeclared name makes
      // a global. That is how `drawn` can still be read after the click.
      const act = new Function(code);
      Object.assign(window, {
        press: () => {
          // The title carries the outcome back: it stays "done" unless the action throws, and then
          // becomes the name of the error.
          document.title = 'done';
          try {
            act();
          } catch (failure) {
            document.title = (failure as Error).name;
          }
        },
      });
    }, action);
    await frame.click('button');
    return await frame.title();
  };

  it('opens its windows in the browser of the system, never here', async () => {
    const before = sample.browser.contexts()[0]?.pages().length;
    await onClick('window.open("/watch")');
    await sample.says('outside', ['new-window', `${origin}/watch`]);
    // The browser does open a page for a moment, and the shell closes it once it knows the
    // address. The count is therefore polled until it is back at its former value.
    await expect.poll(() => sample.browser.contexts()[0]?.pages().length).toBe(before);
  });

  it('can not draw a window of its own', async () => {
    // The shell takes "about:blank" for no outside address, so nothing but its timer closes this
    // window, after 400 ms. Writing into it succeeds until then, hence "done"; the 2000 ms below
    // leave room for the timer.
    expect(await onClick('drawn = window.open("about:blank"); drawn.document.write("Sign in")')).toBe('done');
    await expect.poll(() => page.frames().at(-1)?.evaluate('drawn.closed'), { timeout: 2000 }).toBe(true);
  });

  it.each(['about:blank', 'https://sample.example.internal/#/another-route', 'https://example.com/'])(
    'can not lead the window to %s',
    async (address) => {
      const before = page.url();
      // The page's policy puts its frames into a sandbox that lacks permission to navigate the top
      // window. The assignment itself throws, even for a route of the application, and even after
      // a click.
      expect(await onClick(`top.location = ${JSON.stringify(address)}`)).toBe('SecurityError');
      expect(page.url()).toBe(before);
    },
  );
});

describe('the menu', () => {
  it('runs an item by its keys, unless the page keeps them', async () => {
    await page.keyboard.press('ControlOrMeta+n');
    await sample.says('menu', 'new');
    await page.evaluate(() => {
      // This listener stays on the shared page, so from here on the page keeps the key "n" to
      // itself.
      document.addEventListener('keydown', (event) => event.key === 'n' && event.preventDefault());
    });
    await page.keyboard.press('ControlOrMeta+n');
    // A round trip to the host gives an unwanted menu event time to arrive before the list is
    // read. The list can be empty only if the wait above took the first "new" out of it.
    await page.evaluate(() => window.sample.request('who'));
    expect(sample.said.filter(({ event }) => event === 'menu')).toEqual([]);
  });

  it('opens by Alt and is steered by the keyboard', async () => {
    await page.focus('#note');
    await page.keyboard.press('Alt');
    await page.keyboard.press('h');
    await page.keyboard.press('Enter');
    await sample.says('menu', 'logs');
    // The menu takes the focus while it is open, and choosing an item has to give it back.
    expect(await page.evaluate(() => document.activeElement?.id)).toBe('note');
  });

  it.each([
    ['a key that the page handles', () => page.keyboard.down('b')],
    ['the wheel', () => page.mouse.wheel(0, 10)],
  ])('stays closed when Alt was held for %s and released first', async (_name, act) => {
    await page.evaluate(() => {
      // The page cancels "b", and the shell must still notice that Alt was used together with
      // another key.
      document.addEventListener('keydown', (event) => event.key === 'b' && event.preventDefault());
    });
    await page.focus('#note');
    await page.keyboard.down('Alt');
    await act();
    await page.keyboard.up('Alt');
    await page.keyboard.up('b');
    // An open menu would have taken the focus away from the field, so the focus shows that none
    // opened.
    expect(await page.evaluate(() => document.activeElement?.id)).toBe('note');
  });

  it('edits the element that had the focus', async () => {
    const choose = async (...keys: string[]) => {
      // F10 opens the menu bar, "e" picks a menu by its letter, the given keys move to an item,
      // and Enter runs it.
      for (const key of ['F10', 'e', ...keys, 'Enter']) await page.keyboard.press(key);
    };
    await page.fill('#note', 'copied');
    await page.focus('#note');
    await choose('s');
    await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe('copied');
    // The second choice empties the field, so the selection made by the first must outlast another
    // trip through the menu.
    await choose('ArrowDown', 'ArrowDown');
    await expect.poll(() => page.inputValue('#note')).toBe('');
  });

  it('gives the focus back when the mouse has called it', async () => {
    await page.focus('#note');
    const focused = () => page.evaluate(() => document.activeElement?.id);
    // The click lands in the middle of the window's width, three pixels below its top edge.
    await page.mouse.click(await page.evaluate(() => innerWidth / 2), 3);
    await expect.poll(focused).not.toBe('note');
    await page.keyboard.press('Escape');
    expect(await focused()).toBe('note');
  });
});

describe('the application', () => {
  it('opens further windows, and tells which one calls', async () => {
    const opened = page.context().waitForEvent('page');
    const id = await page.evaluate(() => window.sample.request('open', 640, 480));
    await sample.says('loaded', id);
    const second = await opened;
    await second.waitForFunction(() => 'sample' in window);
    // The answer must be the number of the window that asks, not that of the first window, which
    // asked for this one to be opened.
    expect(await second.evaluate(() => window.sample.request('who'))).toBe(id);
    await second.close();
    await sample.says('closed', id);
  });

  it('closes a window whenever it is told to, also while its page is on the way', async () => {
    // Twenty windows get delays of 0, 4, 8 and so on up to 76 ms, so that the order to close meets
    // the page at different stages of its loading.
    for (let ms = 0; ms < 80; ms += 4) {
      const id = await page.evaluate((time) => window.sample.request('open-briefly', time), ms);
      await sample.says('closed', id);
    }
  });

  it('hands the arguments of a second start to the first', async () => {
    const second = sample.startAgain('sample://link?token=1');
    // The exit is listened for at once, since the second process may be gone before the first
    // reports its arguments.
    const ended = new Promise((resolve) => second.on('exit', resolve));
    expect(await sample.says('second-instance')).toEqual(['sample://link?token=1']);
    expect(await ended).toBe(0);
  });

  onPosix('brings its windows back when the browser crashes, and ends when the last one closes', async () => {
    // The machine's name has changed meanwhile.
    const lock = join(sample.folder, 'browser', 'SingletonLock');
    // The browser's lock is a link that names a machine and a process. With a foreign machine in
    // it, a new browser would take the profile for one in use elsewhere, and the shell has to get
    // past that.
    await rm(lock);
    await symlink('elsewhere-1', lock);
    await page.evaluate(() => {
      // The route serves as a mark: the window must come back at "#/there", not at the
      // application's first page.
      location.hash = '#/there';
    });
    const session = await sample.browser.newBrowserCDPSession();
    // The browser dies before it can answer, so the call is not awaited and its failure is
    // expected.
    session.send('Browser.crash').catch(() => {});
    await sample.says('log-error');
    await sample.says('loaded', 1);
    const shownPages = async () => {
      // Playwright's connection ended with the old browser. The new one writes its port into the
      // first line of this file, which is read afresh at each poll because the file may still be
      // the old one.
      const [port] = (await readFile(join(sample.folder, 'browser/DevToolsActivePort'), 'utf8')).split('\n');
      return (await fetch(`http://127.0.0.1:${port}/json`)).text();
    };
    await expect.poll(shownPages).toContain('internal/#/there"');
    const ended = new Promise((resolve) => sample.host.on('exit', resolve));
    // This ends the shared application, so the tests after this one start their own.
    sample.host.kill('SIGTERM');
    await sample.says('closed', 1);
    await sample.says('quit');
    expect(await ended).toBe(0);
  });

  onPosix.each([
    ['when the user quits the browser', 'SIGINT'],
    ['with the desktop session', 'SIGTERM'],
  ] as const)('ends for good, with all its windows, %s', async (_when, signal) => {
    const other = await RunningSample.start();
    const ended = new Promise((resolve) => other.host.on('exit', resolve));
    const second = await other.page.evaluate(() => window.sample.request('open', 640, 480));
    await other.says('loaded', second);
    // An orderly end of the browser closes the windows that were shown and starts no other
    // browser. With no window left the application quits, with status 0.
    process.kill(other.browserProcess(), signal);
    await other.says('quit');
    expect(await ended).toBe(0);
    await other.end();
  });

  onPosix('starts again after its host was killed while the browser hung', async () => {
    const other = await RunningSample.start();
    // A stopped browser can't react to the loss of its host, and SIGKILL gives the host no chance
    // to end it. The next start has to remove it before it opens the same profile.
    process.kill(other.browserProcess(), 'SIGSTOP');
    other.host.kill('SIGKILL');
    const next = other.startAgain();
    const lines = createInterface({ input: next.stdout! });
    for await (const line of lines) if (line.includes('"loaded"')) break;
    // Two browsers would spoil each other's data.
    await expect.poll(() => other.browser.isConnected()).toBe(false);
    next.kill('SIGTERM');
    await once(next, 'exit');
    await other.end();
  });

  onPosix('ends in good order when the browser crashes again and again', async () => {
    const other = await RunningSample.start();
    const ended = new Promise((resolve) => other.host.on('exit', resolve));
    for (let crash = 0; crash < 2; crash++) {
      // The second kill must hit the new browser, so the window has to be back first. Both then
      // fall within the 60 seconds in which the shell takes a repeated crash for a lasting one.
      if (crash > 0) await other.says('loaded', 1);
      process.kill(other.browserProcess(), 'SIGKILL');
    }
    await other.says('closed', 1);
    await other.says('quit');
    // Giving up closes the windows and still goes through the usual steps of quitting, but with
    // status 1 instead of 0.
    expect(await ended).toBe(1);
    await other.end();
  });
});
