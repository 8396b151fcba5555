import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { SERVER_PRESET_URLS } from '@corvantile/host-contract/server-config.ts';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { StandInApp } from '../stand-ins/stand-in-app.ts';
import { StandInCore } from '../stand-ins/stand-in-core.ts';
import { Host } from './host.ts';

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

const LINK = 'corvantile://oauth/callback?token=secret';

/** An application whose user-data folder, arguments and core a test may prepare before it starts. */
function application({ platform = 'linux', environment = {} as Record<string, string> } = {}) {
  const app = new StandInApp();
  const cores: StandInCore[] = [];
  const refused = new Set<string>();
  const configFile = join(app.folders.userData, 'server.json');
  // The host is constructed inside `start` and not beforehand, because its constructor already
  // reads `server.json` and the environment. A test that writes the file has to do so before it
  // calls this.
  const start = () =>
    new Host(app, {
      loadCore: async () => (apiUrl) => {
        // The refusal comes when a core is made, not when `loadCore` runs. So an address can be
        // refused at the start as well as at a later change of server, where the present core must
        // stay.
        if (refused.has(apiUrl)) throw new Error('disk full');
        const core = new StandInCore(apiUrl);
        cores.push(core);
        return core;
      },
      environment,
      platform,
    }).start();
  return { app, cores, refused, configFile, start };
}

describe('start', () => {
  test('opens one primary window on a core for the configured service', async () => {
    const { app, cores, configFile, start } = application();
    writeFileSync(configFile, '{"kind":"custom","customUrl":"http://own.test"}');
    await start();
    expect(cores.map((core) => core.apiUrl)).toEqual(['http://own.test']);
    expect(app.allWindows.map((window) => window.options?.startArguments)).toEqual([
      ['--corvantile-window-kind=primary'],
    ]);
    expect(app.errors).toEqual([]);
  });

  test('with an unusable address falls back to the global service, says so once and keeps the file', async () => {
    const { app, cores, configFile, start } = application();
    // Differs from the usable address of the test above by the missing scheme alone. The host
    // still starts, on the global service, and shows the error before it opens the first window.
    const stored = '{"kind":"custom","customUrl":"own.test"}';
    writeFileSync(configFile, stored);
    await start();
    expect(cores[0]!.apiUrl).toBe(SERVER_PRESET_URLS.global);
    expect(app.errors).toEqual([
      {
        title: 'Invalid server configuration',
        message: expect.stringMatching(/^Invalid custom server URL: "own.test"\n\nFalling back/),
      },
    ]);
    expect(readFileSync(configFile, 'utf8')).toBe(stored);
  });

  test('without a core names reason and log, and ends with a failing status', async () => {
    const { app, refused, start } = application();
    refused.add(SERVER_PRESET_URLS.global);
    await expect(start()).rejects.toThrow('ended with 1');
    // The reason and the folder of the log stand in separate paragraphs, so the pattern needs the
    // `s` flag to match across the line breaks. The character class accepts the path separator of
    // either kind of system.
    expect(app.errors[0]!.message).toMatch(/disk full.*[\\/]logs/s);
    expect(app.allWindows).toHaveLength(0);
  });

  test.each([
    ['browser', 'Install Chromium.'],
    ['folder to write to', "Corvantile can't write to its folder /x"],
  ])('without a %s says so, and ends with a failing status', async (what, message) => {
    const { app, start } = application();
    // The two failures take different ways to the same end. The single-instance check fails before
    // the logger starts, so its message names no log. The browser's failure is looked at after the
    // core has been bound, although both were started side by side.
    const failure = Promise.reject(new Error(message));
    if (what === 'browser') app.ready = failure;
    else app.onlyInstance = failure;
    await expect(start()).rejects.toThrow('ended with 1');
    expect(app.errors[0]!.message).toContain(message);
  });

  test('a second instance ends at once and builds nothing', async () => {
    const { app, cores, start } = application();
    app.onlyInstance = Promise.resolve(false);
    // `start` has no return after `exit(0)` and relies on it not coming back. Here the rejection
    // takes that part and stops the start before a core is loaded.
    await expect(start()).rejects.toThrow('ended with 0');
    expect(cores).toEqual([]);
  });
});

describe('a corvantile:// link', () => {
  test('among the start arguments arrives once, when the first window has loaded', async () => {
    const { app, start } = application();
    app.startArguments = ['--flag', LINK];
    await start();
    const window = app.allWindows[0]!;
    // The new window is still loading, so the link has been taken from the queue but waits for the
    // end of loading. The second `finishLoading` shows that the listener was removed: otherwise
    // the link would arrive twice.
    expect(window.pushed('oauth:callback')).toEqual([]);
    window.finishLoading();
    window.finishLoading();
    expect(window.pushed('oauth:callback')).toEqual([LINK]);
  });

  test('that comes while the application starts waits for the first window', async () => {
    const { app, start } = application();
    const browser = Promise.withResolvers<void>();
    app.ready = browser.promise;
    const started = start();
    app.tell('second-instance', ['corvantile://early'], '/');
    app.tell('second-instance', [LINK], '/');
    expect(app.allWindows).toHaveLength(0);
    browser.resolve();
    await started;
    app.allWindows[0]!.finishLoading();
    expect(app.allWindows[0]!.pushed('oauth:callback')).toEqual([LINK]);
  });

  test('finds a new primary window when only a pop-out is open', async () => {
    const { app, start } = application();
    await start();
    await app.request(app.allWindows[0]!, 'window:openTerminal', 'pod-1');
    app.allWindows[0]!.close();
    app.tell('second-instance', [LINK], '/');
    // Index 0 is the closed primary window, 1 the pop-out and 2 the new primary one. The host asks
    // for a primary window twice here, for the link and for the focus, and must create just one.
    const created = app.allWindows[2]!;
    expect([app.allWindows.length, created.calls]).toEqual([3, ['restore', 'focus']]);
    created.finishLoading();
    expect(created.pushed('oauth:callback')).toEqual([LINK]);
    expect(app.allWindows[1]!.pushes.map((push) => push.channel)).not.toContain('oauth:callback');
  });

  test('goes to the next primary window when the one that it waits for closes', async () => {
    const { app, start } = application();
    app.startArguments = [LINK];
    await start();
    const [, file] = app.menu;
    if (typeof file !== 'object' || typeof file.items[0] !== 'object') throw new Error('no File menu');
    file.items[0].run();
    const [first, second] = app.allWindows;
    // The second window has finished loading before the first closes, so there is no further event
    // to wait for: once it has become primary, the link must be sent to it at once.
    second!.finishLoading();
    first!.close();
    expect(second!.pushed('oauth:callback')).toEqual([LINK]);
  });

  test('outlives a window that closes before it has loaded', async () => {
    const { app, start } = application({ platform: 'darwin' });
    app.startArguments = [LINK];
    await start();
    // With no window left the link goes back to the pending place. The second start below brings
    // no link of its own; it opens a new primary window, and that one picks up the waiting link.
    app.allWindows[0]!.close();
    app.tell('second-instance', [], '/');
    app.allWindows[1]!.finishLoading();
    expect(app.allWindows[1]!.pushed('oauth:callback')).toEqual([LINK]);
  });
});

test('a second start without a link brings the primary window back and sends nothing', async () => {
  const { app, start } = application();
  await start();
  const window = app.allWindows[0]!;
  // A loaded window would get a link immediately, so the empty list below means that none was
  // sent, not that one is still waiting.
  window.isLoading = false;
  app.tell('second-instance', [], '/');
  expect([window.calls, window.pushed('oauth:callback')]).toEqual([['restore', 'focus'], []]);
});

test.each([
  { platform: 'linux', ended: 'quit', windows: 1 },
  { platform: 'darwin', ended: undefined, windows: 2 },
])('the last window closes on $platform', async ({ platform, ended, windows }) => {
  const { app, start } = application({ platform });
  await start();
  app.allWindows[0]!.close();
  app.tell('window-all-closed');
  expect(app.ended).toBe(ended);
  // On macOS the application stays without windows, and a second start opens window number two.
  // Elsewhere it has quit, so the count stays at 1.
  if (platform === 'darwin') app.tell('second-instance', [], '/');
  expect(app.allWindows).toHaveLength(windows);
});

test('the core is ended when every window is gone, and waited for', async () => {
  const { app, cores, start } = application();
  await start();
  // The host's listener for `quit` returns the promise of the binding's `dispose`. Without that
  // return the application would have nothing to wait for while the core stores the session.
  await Promise.all(app.tell('quit'));
  expect(cores[0]!.disposed).toBe(true);
});

describe('a change of server', () => {
  test('replaces core and address together and makes the windows follow', async () => {
    const { app, cores, start } = application();
    await start();
    const [primary] = app.allWindows;
    await app.request(primary!, 'window:open', 'channel', { id: '12' });
    // Compared in sorted order, because the core's channels are registered before the others at
    // the start but after them on a change of server. Equal lists show that the new binding took
    // over the names that the former one gave up.
    const channels = [...app.channels].sort();
    const config = { kind: 'custom', customLabel: '', customUrl: 'http://own.test' };
    await app.request(primary!, 'serverConfig:set', config);
    expect(cores.map((core) => [core.apiUrl, core.disposed])).toEqual([
      [SERVER_PRESET_URLS.global, true],
      ['http://own.test', false],
    ]);
    expect([...app.channels].sort()).toEqual(channels);
    expect(app.allWindows.map((window) => window.calls)).toEqual([['reload'], ['close']]);
    expect(await app.request(primary!, 'serverConfig:getActiveUrlSync')).toBe('http://own.test');
    expect(await app.request(primary!, 'serverConfig:getSync')).toEqual(config);
  });

  test('from a pop-out that is the last window leads to a new primary window', async () => {
    const { app, start } = application();
    await start();
    await app.request(app.allWindows[0]!, 'window:openTerminal', 'pod-1');
    // The pop-out is now the last open window and will close with the service it belongs to. A new
    // primary window has to be there as well, or the application would be left without one.
    app.allWindows[0]!.close();
    await app.request(app.allWindows[1]!, 'serverConfig:set', { kind: 'cn' });
    expect(app.allWindows.map((window) => window.isClosed)).toEqual([true, true, false]);
  });

  test('to the configured server ends an override by the environment', async () => {
    const { app, cores, start } = application({ environment: { CORVANTILE_API_URL: 'http://127.0.0.1:1' } });
    await start();
    // The configuration already meant the global service, while the core runs on the address from
    // the environment. Comparing old and new configuration would find no change; the address in
    // use is what counts.
    await app.request(app.allWindows[0]!, 'serverConfig:set', { kind: 'global' });
    expect(cores.map((core) => core.apiUrl)).toEqual(['http://127.0.0.1:1', SERVER_PRESET_URLS.global]);
  });

  test('of the label alone keeps the core', async () => {
    const { app, cores, start } = application();
    await start();
    await app.request(app.allWindows[0]!, 'serverConfig:set', { kind: 'global', customLabel: 'x' });
    // The address stays the same, so there is still one core, but the window reloads all the same
    // to show the new label.
    expect([cores.length, app.allWindows[0]!.calls]).toEqual([1, ['reload']]);
  });

  test.each([
    [{ kind: 'custom', customUrl: '' }, 'Invalid custom server URL: ""'],
    [{ kind: 'custom', customUrl: 'http://refused.test' }, 'disk full'],
    [undefined, 'needs a server configuration'],
  ])('that can not be made changes nothing: %j', async (config, message) => {
    const { app, cores, refused, configFile, start } = application();
    // Covers a failure at three points: an invalid address, a core that can't be made and a
    // missing configuration. After each, file, core and windows must be as before, so nothing may
    // be ended or left written until the new core exists.
    refused.add('http://refused.test');
    writeFileSync(configFile, '{"kind":"cn","customLabel":"","customUrl":""}');
    await start();
    const window = app.allWindows[0]!;
    await expect(app.request(window, 'serverConfig:set', config)).rejects.toThrow(message);
    expect(readFileSync(configFile, 'utf8')).toBe('{"kind":"cn","customLabel":"","customUrl":""}');
    expect([cores.length, cores[0]!.disposed, window.calls]).toEqual([1, false, []]);
    expect(await app.request(window, 'serverConfig:getSync')).toMatchObject({ kind: 'cn' });
  });
});

describe('windows on request', () => {
  test('pop-outs open at their routes, and wrong requests open nothing', async () => {
    const { app, start } = application();
    await start();
    const [primary] = app.allWindows;
    expect(await app.request(primary!, 'window:openTerminal', 'pod-1')).toBe(2);
    expect(await app.request(primary!, 'window:open', 'channel', { id: '12' })).toBe(3);
    await expect(app.request(primary!, 'window:open', 'channel')).rejects.toThrow(
      'window:open: "channel" missing required params',
    );
    // `constructor` is a name that plain objects inherit, so a careless lookup by kind would find
    // something. It has to count as unknown, like any other kind that isn't defined.
    await expect(app.request(primary!, 'window:open', 'constructor', {})).rejects.toThrow(
      'window:open: unknown kind "constructor"',
    );
    expect(app.allWindows.slice(1).map(({ options }) => [options?.route, options?.width])).toEqual([
      ['/popout/terminal/pod-1', 900],
      ['/popout/channel/12', 1280],
    ]);
  });

  test('a secondary window from the menu takes over as primary, and every window is told once', async () => {
    const { app, start } = application();
    await start();
    const [, file] = app.menu;
    if (typeof file !== 'object' || typeof file.items[0] !== 'object') throw new Error('no File menu');
    file.items[0].run();
    const [primary, secondary] = app.allWindows;
    expect(secondary!.options?.startArguments).toEqual(['--corvantile-window-kind=secondary']);
    expect(await app.request(secondary!, 'window:isPrimary')).toBe(false);
    // Closing the primary window promotes the secondary one without a request from it. The page
    // learns of this by the push, and the exact count fails if the change is announced twice.
    primary!.close();
    expect(await app.request(secondary!, 'window:isPrimary')).toBe(true);
    expect(secondary!.pushed('window:primary-changed')).toHaveLength(1);
  });
});

test('when one window changes the session, the others are told, and only when it changed', async () => {
  const { app, cores, start } = application();
  await start();
  await app.request(app.allWindows[0]!, 'window:openTerminal', 'pod-1');
  const [first, second] = app.allWindows;
  // Counts the announcements per window. The window that makes a change isn't told of it, so a
  // login from the first gives 0 and 1. Switching to the organisation already chosen and a failed
  // login leave 1 and 1. When the core itself ends the session no window is the caller, and both
  // go up to 2.
  const told = () => [first!, second!].map((window) => window.pushed('session:changed').length);
  await app.request(first!, 'authLogin', 'ada@example.test');
  expect(told()).toEqual([0, 1]);
  await app.request(second!, 'authSwitchOrg', 'acme');
  expect(told()).toEqual([1, 1]);
  await app.request(first!, 'authSwitchOrg', 'acme');
  await expect(app.request(first!, 'authLogin', '')).rejects.toThrow('Invalid credentials');
  expect(told()).toEqual([1, 1]);
  cores[0]!.endSession();
  expect(told()).toEqual([2, 2]);
});

test.each([
  ['HTTPS://docs.test/', true],
  ['mailto:ada@example.test', true],
  ['corvantile://oauth', true],
  ['file:///etc/passwd', false],
  ['javascript:alert(1)', false],
  [' https://x', false],
  [undefined, false],
])('shellOpen of %s hands it to the system: %s', async (url, opens) => {
  const { app, start } = application();
  await start();
  // A refused address doesn't fail the request; it just isn't handed on. Upper case in the scheme
  // is accepted and the text passed on unchanged, while a leading space is enough for a refusal.
  await app.request(app.allWindows[0]!, 'shellOpen', url);
  expect(app.opened).toEqual(opens ? [url] : []);
});
