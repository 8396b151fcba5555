/*
 * Checks the page's API against channels held in memory, with no host behind them. `pageWith`
 * builds the API from the start arguments and also returns `push`, which plays the host's part by
 * calling the listeners that the API has registered. Requests come back as the list of their own
 * arguments, so a test can read from the result what would have been sent.
 */
import type { PageChannels } from '@corvantile/shell/page-channels.ts';
import { expect, test } from 'vitest';
import { buildDesktopApi } from './desktop-bridge.ts';

/** Channels of a page that was started with those arguments. */
function pageWith(...startArguments: string[]) {
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  const channels: PageChannels = {
    platform: 'linux',
    startArguments,
    request: async (...call) => call,
    // Every other synchronous channel gets the same object, the question about being signed out
    // included.
    readSync: (channel) => (channel === 'serverConfig:getActiveUrlSync' ? 'http://own.test' : { kind: 'cn' }),
    onPush(channel, listener) {
      // A set for each channel lets several listeners stand side by side, and the returned
      // function removes just its own.
      const known = listeners.get(channel) ?? new Set();
      listeners.set(channel, known.add(listener));
      return () => known.delete(listener);
    },
    expose() {},
  };
  const push = (channel: string, payload: unknown) => {
    for (const listener of listeners.get(channel) ?? []) listener(payload);
  };
  return { api: buildDesktopApi(channels), push };
}

// No argument, or a kind that isn't known, gives the same traits as a primary window.
test.each([
  [[], false, true],
  [['--other', '--corvantile-window-kind=primary'], false, true],
  [['--corvantile-window-kind=secondary'], true, false],
  [['--corvantile-window-kind=channel'], true, false],
  [['--corvantile-window-kind=unheard-of'], false, true],
])('a window started with %j', (args, ephemeralLayout, ownsNotificationsSeed) => {
  expect(pageWith(...args).api).toMatchObject({ ephemeralLayout, ownsNotificationsSeed });
});

test('the service and its configuration are known from the start; a change goes to the host', async () => {
  const { api } = pageWith();
  expect([api.apiUrl, api.serverConfig.snapshot.kind]).toEqual(['http://own.test', 'cn']);
  const config = { kind: 'global', customLabel: '', customUrl: '' } as const;
  expect(await api.serverConfig.set(config)).toEqual(['serverConfig:set', config]);
});

test('two subscriptions both hear every payload, and ending one leaves the other', () => {
  const { api, push } = pageWith();
  const heard: unknown[] = [];
  const end = api.onRelayOutput((payload) => heard.push(['a', payload]));
  api.on('relay:output', (_event, payload) => heard.push(['b', payload]));
  // The first payload reaches both listeners in the order they subscribed; the second comes after
  // `end` and reaches only `b`.
  push('relay:output', 1);
  end();
  push('relay:output', 2);
  expect(heard).toEqual([
    ['a', 1],
    ['b', 1],
    ['b', 2],
  ]);
});
