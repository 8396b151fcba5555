/*
 * Checks which names mentionsIn finds, repeated ones included, and when isEdited is true.
 */
import { expect, it } from 'vitest';
import { isEdited, mentionsIn } from './comment-text.ts';

it.each([
  ['hi @ops and @ops', ['ops', 'ops']],
  ['Ask @ops.lead-2.', ['ops.lead-2']],
  ['mail ada@example.com, @ nobody', []],
  ['@mira\n@jonas!', ['mira', 'jonas']],
])('%j names %j', (text, names) => {
  expect(mentionsIn(text).map(({ username }) => username)).toEqual(names);
});

// 800 ms is below the limit of 1000 and two seconds are above it. Without `updated_at` the
// difference is NaN, which is not greater than 1000.
it('counts a comment as edited a second after it was made', () => {
  const created_at = '2030-01-01T12:00:00.000Z';
  const edited = (updated_at?: string) => isEdited({ created_at, updated_at });
  expect([edited('2030-01-01T12:00:00.800Z'), edited('2030-01-01T12:00:02Z'), edited()]).toEqual([
    false,
    true,
    false,
  ]);
});
