/*
 * Checks how catalog texts are found by a dotted path, filled with values and merged across
 * languages. The table drives `interpolateMessage` alone, while the lookup tests go through
 * `createTranslator`, which joins the path lookup, the interpolation and the fallback to the key.
 * They share one small catalog with the merge test, which also checks that merging leaves it
 * unchanged.
 */
import { describe, expect, test } from 'vitest';
import { deepMergeMessages, getNestedString, interpolateMessage } from './message-text.ts';
import { createTranslator } from './translations.tsx';

const LOOPS = '{count, plural, one {# loop} other {# loops}}';

// biome-ignore-start lint/suspicious/noTemplateCurlyInString: that is how the catalogs write a price
describe('values in a text', () => {
  // An empty `one` form gives way to `other`, hence "1 items". In the row with `{{x}}` the plural
  // pattern can't match; `{x}` and `{b}` then match as placeholders, but have no values and stay.
  test.each([
    [LOOPS, { count: 1 }, '1 loop'],
    [LOOPS, { count: '1' }, '1 loop'],
    [LOOPS, { count: 0 }, '0 loops'],
    [LOOPS, { count: -1 }, '-1 loops'],
    [LOOPS, { count: 1.5 }, '1.5 loops'],
    [LOOPS, {}, '0 loops'],
    [LOOPS, undefined, LOOPS],
    ['{count, plural, one {} other {# items}}', { count: 1 }, '1 items'],
    ['{count, plural, other {# 个}}', { count: 1 }, '1 个'],
    ['{n, plural, one {{x}} other {b}}', { n: 1 }, '{n, plural, one {{x}} other {b}}'],
    ['{a} of {total}', { a: 0, total: false }, '0 of false'],
    ['{missing} and {empty}', { empty: '' }, '{missing} and '],
    ['${price} a month', { price: 9 }, '$9 a month'],
    ['{first} {second}', { first: '{second}', second: '$&' }, '{second} $&'],
    ['{constructor}', {}, '{constructor}'],
  ])('%s with %o reads %s', (template, values, text) => {
    expect(interpolateMessage(template, values)).toBe(text);
  });
});

// biome-ignore-end lint/suspicious/noTemplateCurlyInString: only for the table above

describe('looking texts up', () => {
  const messages = { auth: { login: 'Sign in', 'sign-up': 'Register' }, plain: 'Text {x}', count: 3 };

  test('a missing key shows its full path, so that it can be found', () => {
    const root = createTranslator(messages);
    const scoped = createTranslator(messages, 'channels.messages');
    // `auth` is a group and `count` a number, so neither counts as a text.
    expect([root('auth.login'), root('auth'), root('count'), scoped('title')]).toEqual([
      'Sign in',
      'auth',
      'count',
      'channels.messages.title',
    ]);
    // Unlike a call, `raw` falls back to the key without its namespace.
    expect(scoped.raw('title')).toBe('title');
    expect(createTranslator(messages, 'auth').has('sign-up')).toBe(true);
    // The scope is the string 'Sign in' here; its own `length` must not be found.
    expect(createTranslator(messages, 'auth.login').has('length')).toBe(false);
    expect(root.raw('plain')).toBe('Text {x}');
  });

  test('inherited properties of objects are not texts', () => {
    // `toString` is inherited; following it would reach the function's `name`, which is a string.
    expect(getNestedString(messages, 'auth.toString.name')).toBeUndefined();
  });

  test('a merged language has English texts where its own are missing', () => {
    const german = { auth: { login: 'Anmelden' }, plain: { other: 'x' } };
    expect(deepMergeMessages(messages, german)).toEqual({
      auth: { login: 'Anmelden', 'sign-up': 'Register' },
      plain: { other: 'x' },
      count: 3,
    });
    expect(messages.auth.login).toBe('Sign in');
  });
});
