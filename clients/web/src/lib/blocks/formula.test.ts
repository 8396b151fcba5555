/*
 * Runs formulas from their source text to the text shown for the result, and checks that invalid,
 * too deeply nested or missing ones end as null instead of an exception.
 */
import { expect, it } from 'vitest';
import { computeColumn, computedText } from './formula.ts';

/**
 * `s` and `t` are not numbers, so a formula reads both as 0, just like a key that is missing.
 */
const data = { a: 1, b: 3, s: '5', t: true };

it.each([
  ['{a} + {b} * 2', '7'],
  ['({a} + {b}) * 2', '8'],
  ['10 - 2 - 3', '5'],
  ['8 / 2 / 2', '2'],
  ['-{a} * 3', '-3'],
  ['--{b}', '3'],
  ['2 * -3', '-6'],
  ['{s} + {t} + {missing}', '0'],
  ['{ a }', '0'],
  ['{}', '0'],
  ['{constructor}', '0'],
  ['-0', '0'],
  ['1 / (1 / 0)', '0'],
  ['.5 + 5.', '5.5'],
  ['007', '7'],
  ['1\t+\n1', '2'],
  ['0.1 + 0.2', '0.30000000000000004'],
  ['1000000 * 1000000 * 1000000 * 1000', '1e+21'],
  ...['+{b}', '1 / 0', '0 / 0', '{a} / ({b} - 3)', '', '  ', '(1', '1)', '{a', '2 3', '2(3)'].map((f) => [
    f,
    '—',
  ]),
  ...['1e3', '1.2.3', '.', '1 +\r1', '{a}{b}', '1 +'].map((formula) => [formula, '—']),
])('%j gives %s', (formula, text) => {
  expect(computedText(computeColumn(formula, data))).toBe(text);
});

it('has no value for a formula that is nested too deeply', () => {
  // Covers both ways in which the parser calls itself: through a parenthesis, and through a unary
  // minus.
  for (const nested of ['(', '-']) expect(computeColumn(`${nested.repeat(100_000)}1`, data)).toBeNull();
});

it('has no value for a column without a formula', () => {
  expect(computeColumn(true, data)).toBeNull();
});
