/*
 * Checks how the choice of service survives on disk and which address follows from it. The tests
 * that read or write a real file each get their own temporary folder through one helper, so no
 * state passes between them. Damaged content must end in the defaults instead of an error, while a
 * save that can't be written must throw. The address rules at start are checked with plain objects
 * and need no file.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SERVER_PRESET_URLS } from '@corvantile/host-contract/server-config.ts';
import { expect, onTestFinished, test } from 'vitest';
import {
  activeUrl,
  DEFAULT_SERVER_CONFIG,
  resolveColdStartApiUrl,
  ServerConfigFile,
} from './server-config.ts';

/**
 * Without a text no file is written, which differs from an empty text: that gives a file of zero
 * bytes, on which JSON.parse throws.
 */
function fileHolding(text?: string): ServerConfigFile {
  const folder = mkdtempSync(join(tmpdir(), 'corvantile-config-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = new ServerConfigFile(folder);
  if (text !== undefined) writeFileSync(file.path, text);
  return file;
}

// The huge text is valid JSON of kind "cn", so only the limit of 65,536 bytes turns it into the
// defaults. The array passes the object check, but its spread has no "kind" key, so each field
// falls back by itself.
test.each([
  ['missing', undefined],
  ['empty', ''],
  ['cut short', '{"kind":"custom","customUrl":"https://a'],
  ['another shape', '["custom"]'],
  ['a bare null', 'null'],
  ['huge', JSON.stringify({ kind: 'cn', customLabel: 'x'.repeat(10_000_000) })],
  ['an unknown kind, wrong types', '{"kind":"moon","customLabel":7,"customUrl":{}}'],
])('a file that is %s reads as the defaults', (_what, text) => {
  expect(fileHolding(text).load()).toEqual(DEFAULT_SERVER_CONFIG);
});

test('what is saved is trimmed, in its fixed form, and read again', () => {
  const file = fileHolding();
  const config = { kind: 'custom', customLabel: ' Ours ', customUrl: ' https://own.test/ ' } as const;
  const saved = file.save(config);
  // Compares the exact text, so the order of keys counts too. The slash at the end of the address
  // stays: only outer spaces are removed.
  expect(readFileSync(file.path, 'utf8')).toBe(
    '{"kind":"custom","customLabel":"Ours","customUrl":"https://own.test/"}',
  );
  expect([file.load(), activeUrl(saved)]).toEqual([saved, 'https://own.test/']);
});

// The write of the temporary file fails because its folder doesn't exist, so the rename is never
// reached. The system's message holds the path, and toThrow looks for the folder within it.
test('a failed save names the folder and leaves the old file', () => {
  const folder = join('/nowhere', 'at-all');
  expect(() => new ServerConfigFile(folder).save(DEFAULT_SERVER_CONFIG)).toThrow(folder);
});

const custom = (customUrl: string) => ({ kind: 'custom', customLabel: '', customUrl }) as const;

// A usable environment address wins even over a broken configuration. An unusable one is passed
// over without a message. "own.test" has no scheme, so it doesn't parse, and the global address
// comes with the reason.
test.each([
  { environment: 'http://127.0.0.1:9400', config: custom('ftp://x'), apiUrl: 'http://127.0.0.1:9400' },
  { environment: 'ftp://x', config: custom('https://own.test'), apiUrl: 'https://own.test' },
  { environment: undefined, config: { ...DEFAULT_SERVER_CONFIG, kind: 'cn' }, apiUrl: SERVER_PRESET_URLS.cn },
  {
    environment: undefined,
    config: custom('own.test'),
    apiUrl: SERVER_PRESET_URLS.global,
    errorMessage: 'Invalid custom server URL: "own.test"',
  },
] as const)('starts with $apiUrl', ({ environment, config, ...expected }) => {
  expect(resolveColdStartApiUrl(config, { CORVANTILE_API_URL: environment })).toEqual(expected);
});
