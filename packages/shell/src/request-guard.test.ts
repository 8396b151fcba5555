/*
 * Feeds single requests to `judgeRequest`, which needs no window or network, and compares the
 * whole verdict. Address, kind of request and frame together decide it.
 */
import { expect, it } from 'vitest';
import { judgeRequest } from './request-guard.ts';

const OWN = 'https://app.example.internal';

// An origin includes its scheme, so our host name under http counts as outside. The channel is
// expected decoded: `a%3Ab` in the path becomes `a:b`. The same read is refused in a frame,
// because frames are turned away before the hidden paths are compared.
it.each([
  ['our page', `${OWN}/`, 'document', 'top', { do: 'serve', path: '/' }],
  ['its files', `${OWN}/assets/a.js?v=1`, 'file', 'top', { do: 'serve', path: '/assets/a.js?v=1' }],
  ['a file of ours as a page', `${OWN}/notes.txt`, 'document', 'top', { do: 'refuse' }],
  ['our page in a frame', `${OWN}/`, 'document', 'frame', { do: 'refuse' }],
  ['a read by the bridge', `${OWN}/.read/key/a%3Ab`, 'file', 'top', { do: 'answer-read', channel: 'a:b' }],
  ['the bridge', `${OWN}/.bridge/key`, 'file', 'top', { do: 'give-bridge' }],
  ['a read by a frame', `${OWN}/.read/key/a`, 'file', 'frame', { do: 'refuse' }],
  [
    'a foreign page',
    'https://example.com/x',
    'document',
    'top',
    { do: 'keep-page', outside: 'https://example.com/x' },
  ],
  [
    'our name under another scheme',
    'http://app.example.internal/',
    'document',
    'top',
    { do: 'keep-page', outside: 'http://app.example.internal/' },
  ],
  ['a player in a frame', 'https://example.com/embed', 'document', 'frame', { do: 'let-pass' }],
])('%s', (_name, url, kind, frame, verdict) => {
  const request = { url, isDocument: kind === 'document', isTopFrame: frame === 'top' };
  expect(judgeRequest(request, OWN, { read: '/.read/key/', bridge: '/.bridge/key' })).toEqual(verdict);
});
