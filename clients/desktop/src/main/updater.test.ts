import type { UpdaterSnapshot } from '@corvantile/host-contract/updater-snapshot.ts';
import type { UpdateEvent } from '@corvantile/shell/update-service.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StandInApp, StandInWindow } from '../stand-ins/stand-in-app.ts';
import { setupAutoUpdater } from './updater.ts';

// The fake clock must be in place before the updater is set up, since it reads Date.now and starts
// its interval there. Both then advance together.
beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function updaterOf(isPackaged = true) {
  const app = new StandInApp();
  app.isPackaged = isPackaged;
  const window = new StandInWindow(1);
  setupAutoUpdater(app, () => window);
  // Joins the fields into one text per push. A null becomes an empty string, so "checking 0  "
  // ends in two spaces: no version and no error.
  const states = () =>
    window.pushed('updater:snapshot').map((payload) => {
      const { state, percent, availableVersion, error } = payload as UpdaterSnapshot;
      return [state, percent, availableVersion, error].join(' ');
    });
  return { app, window, states };
}

// Both 49.6 and 50.1 round to 50, and each is still pushed because the reducer builds a new
// object. Once ready, the error and the next check push nothing; only the download of 2.1.0's
// successor does. "Nothing new" while idle leaves the same object, hence no push.
test.each<[string, UpdateEvent[], string[]]>([
  ['nothing new', [{ type: 'not-available' }], []],
  [
    'a new version, then a failure that no longer matters',
    [
      { type: 'checking' },
      { type: 'available', version: '2.1.0' },
      { type: 'progress', percent: 49.6 },
      { type: 'progress', percent: 50.1 },
      { type: 'downloaded', version: '2.1.0' },
      { type: 'error', message: 'too late' },
      { type: 'checking' },
      { type: 'downloaded', version: '2.2.0' },
    ],
    [
      'checking 0  ',
      'downloading 0 2.1.0 ',
      'downloading 50 2.1.0 ',
      'downloading 50 2.1.0 ',
      'ready 50 2.1.0 ',
      'ready 50 2.2.0 ',
    ],
  ],
  [
    'a failure, cleared by the next check',
    [{ type: 'error', message: 'offline' }, { type: 'checking' }, { type: 'not-available' }],
    ['error 0  offline', 'checking 0  ', 'idle 0  '],
  ],
])('the primary window sees %s', (_what, events, expected) => {
  const { app, states } = updaterOf();
  for (const event of events) app.tellUpdate(event);
  expect(states()).toEqual(expected);
});

// The focus at minute 0 comes right after the first check and is ignored, as is the resume at
// minute 29. At minute 30 the limit is reached. Another 217 minutes lead to minute 247, when the
// interval fires: the check on return didn't restart it.
test('a check starts at the start, every few hours, and when the user returns after half an hour', () => {
  const { app, window } = updaterOf();
  app.tell('window-focus', window);
  vi.advanceTimersByTime(29 * 60_000);
  app.tell('resume');
  expect(app.checks).toBe(1);
  vi.advanceTimersByTime(60_000);
  app.tell('window-focus', window);
  expect(app.checks).toBe(2);
  vi.advanceTimersByTime((4 * 60 + 7 - 30) * 60_000);
  expect(app.checks).toBe(3);
});

test('a development build never checks, but answers requests', async () => {
  const { app, window } = updaterOf(false);
  await app.request(window, 'updater:check');
  await app.request(window, 'updater:quitAndInstall');
  expect([app.checks, app.ended]).toEqual([0, undefined]);
  expect(await app.request(window, 'updater:getVersion')).toBe('1.2.3');
  expect(await app.request(window, 'updater:getState')).toMatchObject({ state: 'idle' });
});
