/*
 * Pins down how JSON text of any content is read without throwing, and how an absent value differs
 * from an empty one when written.
 */
import { expect, test } from 'vitest';
import {
  parseArgsArray,
  parseEnvVars,
  parseHeaders,
  serializeArgs,
  serializeJsonObject,
} from './json-text.ts';

test.each([
  ['', null, null],
  ['not JSON', null, null],
  ['null', null, null],
  ['["-y", 1, "pkg"]', ['-y', 'pkg'], null],
  ['{"A": "1", "B": 2, "N": null}', null, { A: '1' }],
])('reads %j as the list %j or the map %j', (text, list, map) => {
  // Both readers get each text, so a list has to give null as a map and the reverse.
  expect([parseArgsArray(text), parseHeaders(text)]).toEqual([list, map]);
  expect(parseEnvVars(text)).toEqual(map ?? {});
});

test('an empty map clears, an absent one changes nothing', () => {
  expect([serializeJsonObject({}), serializeJsonObject(undefined), serializeArgs(['a', 'b'])]).toEqual([
    '{}',
    undefined,
    '["a","b"]',
  ]);
});
