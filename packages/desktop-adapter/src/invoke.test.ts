/*
 * Makes a fake host refuse requests and checks the message that `invoke` raises in its place. The
 * channel name doesn't matter, since unwrapping looks at the failure's text alone.
 */
import { beforeEach, expect, it } from 'vitest';
import { invoke } from './invoke.ts';
import { type FakeHost, openFakeHost } from './testing/fake-host.ts';

let host: FakeHost;
beforeEach(() => {
  host = openFakeHost();
});

const QUOTA = JSON.stringify({
  kind: 'http',
  status: 403,
  code: 'RUNNER_QUOTA_EXCEEDED',
  message: 'Runner quota exceeded',
});

// Text from the first brace on is tried as a service error. In the template case that is `{ in
// template`, which doesn't parse, so the whole original message must survive.
it.each([
  ['a service error behind a prefix', `Error invoking 'runnerAuthorizeRunner': ${QUOTA}`, QUOTA],
  ['a service error alone', QUOTA, QUOTA],
  ['JSON of another kind', 'failed: {"kind":"other"}', 'failed: {"kind":"other"}'],
  ['braces that are no JSON', 'unexpected { in template', 'unexpected { in template'],
  ['plain words', 'the window is gone', 'the window is gone'],
])('passes on %s', async (_what, raised, received) => {
  host.refuse('anything', raised);
  await expect(invoke('anything')).rejects.toThrow(new Error(received));
});

it('says so outside the application', async () => {
  // Replaces the window that `beforeEach` set up with one that has no `desktopApi`, so `invoke`
  // fails before it sends anything.
  globalThis.window = {} as Window & typeof globalThis;
  await expect(invoke('anything')).rejects.toThrow('desktop bridge is not available');
});
