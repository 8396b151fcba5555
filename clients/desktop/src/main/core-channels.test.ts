import { AppState } from '@corvantile/core/app-state.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StandInApp } from '../stand-ins/stand-in-app.ts';
import { ChannelGroup } from './channel-group.ts';
import { bindAppStateHandlers } from './core-channels.ts';
import { IPC_ALLOWLIST } from './ipc-allowlist.ts';

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

const WINDOW = { width: 1, height: 1, minWidth: 1, minHeight: 1, title: '' };

/** A core with those methods on its own class and one that it inherits. */
function coreWith(names: readonly string[], method: (...args: unknown[]) => unknown = () => 'answer') {
  // `methodsOfClass` reads just the prototype directly above the instance. This method sits one
  // prototype further up, so it must be neither counted nor offered.
  class HostOnly {
    eventsSubscribeAll() {}
  }
  class Core extends HostOnly {}
  for (const name of names) Object.defineProperty(Core.prototype, name, { value: method });
  return new Core();
}

test('drift between core and allowlist is warned of, and an unlisted method is out of reach', async () => {
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const app = new StandInApp();
  // Dropping the first listed name and adding `formatDisk` gives one missing and one denied
  // method. If the inherited method were seen, the second count would be 2.
  bindAppStateHandlers(coreWith([...IPC_ALLOWLIST.slice(1), 'formatDisk']), new ChannelGroup(app));
  expect(warnings.mock.calls.map(([line]) => line)).toEqual([
    expect.stringContaining('1 allowlisted methods are missing'),
    expect.stringContaining('1 methods of the core are denied'),
  ]);
  expect([...app.channels]).toEqual(IPC_ALLOWLIST.slice(1));
  const window = app.createWindow(WINDOW);
  await expect(app.request(window, 'formatDisk')).rejects.toThrow('no handler');
  await expect(app.request(window, 'eventsSubscribeAll')).rejects.toThrow('no handler');
});

test('the core offers just the listed methods, each listed once', () => {
  const offered = Object.getOwnPropertyNames(AppState.prototype).filter((name) => name !== 'constructor');
  expect(offered.sort()).toEqual([...IPC_ALLOWLIST].sort());
});

test.each([new Error('{"kind":"auth_expired"}'), '{"kind":"auth_expired"}'])(
  'the message of a failure reaches the window unchanged: %s',
  async (failure) => {
    const app = new StandInApp();
    const core = coreWith(IPC_ALLOWLIST, () => {
      throw failure;
    });
    // The host passes an `Error` on as it is and wraps a bare string in one. The anchored pattern
    // fails on any prefix added to the JSON text.
    bindAppStateHandlers(core, new ChannelGroup(app));
    await expect(app.request(app.createWindow(WINDOW), 'userGetMeConnect', [])).rejects.toThrow(
      /^\{"kind":"auth_expired"\}$/,
    );
  },
);
