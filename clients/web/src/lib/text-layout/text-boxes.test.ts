/*
 * Runs the splitting on about 100 KB of text that is hard to lay out, and of ordinary sentences.
 * The first must come apart without losing a character or cutting a letter from its accents, the
 * second must stay in one box.
 */
import { expect, it } from 'vitest';
import { textBoxes } from './text-boxes.ts';

const long = (unit: string) => unit.repeat(Math.ceil(100_000 / unit.length));

it.each([
  ['one word', 'A'],
  ['accents on one letter', '\u0301'],
  ['emojis that are joined', '👩\u200d'],
  ['another script at each word', 'aд '],
  ['another direction at each letter', 'aب'],
  ['another direction at each word', 'a א '],
  ['marks that change the direction', 'a\u200f'],
  ['isolated letters', '\u2067a\u2069 '],
])('splits 100 KB of %s, and keeps every character', (_what, unit) => {
  const text = long(unit);
  const boxes = textBoxes(text);
  expect(boxes.flat().join('')).toBe(text);
  for (const piece of boxes.flat()) {
    expect(piece.length).toBeLessThan(400);
    expect(piece.isWellFormed()).toBe(true);
  }
  // The time for a box grows with the square of the changes in it.
  const turns = /[\u0590-\u08ff\u200f\u2066-\u2069]/g;
  // Long words and changes of script alone give one big box, but that has no turns in it.
  for (const box of boxes) expect(box.join('').match(turns)?.length ?? 0).toBeLessThan(2500);
});

it('never splits a letter from its accents, nor an emoji', () => {
  const text = long('ที่น้ำ👩🏽\u200d💻');
  const pieces = textBoxes(text).flat();
  // Without this, a text that wasn't split at all would pass the next check.
  expect(pieces.length).toBeGreaterThan(100);
  expect(pieces.filter((piece) => /^[\p{M}\p{EMod}\u200d]|\u200d$/u.test(piece))).toEqual([]);
});

// Only boxes are counted: the Kazakh text has about 8,700 stretches that aren't Latin, so it is
// still cut into pieces.
it.each([
  'Příliš žluťoučký kůň; tiếng Việt có dấu.',
  'Қазақстан Республикасы',
  '今日は良い天気ですね。カフェ',
  'قال إن السعر 3.50 USD فقط، ثم وافق الجميع على ذلك',
  'Done ✅ 🎉, see https://harbor.example/a?b=1',
])('lays out 100 KB of what people write in one box: %s', (sentence) =>
  expect(textBoxes(long(`${sentence} `))).toHaveLength(1),
);
