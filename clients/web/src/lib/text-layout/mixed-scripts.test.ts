/*
 * Checks both sides of the limit on script changes: constant changes get cut, real sentences stay
 * whole.
 */
import { expect, it } from 'vitest';
import { cutMixedScripts } from './mixed-scripts.ts';

it.each(['aب', 'a漢', 'дα', 'กक', 'a ب '])(
  'cuts a text that changes its script at every letter: %s',
  (unit) => {
    const cut = cutMixedScripts(unit.repeat(50_000));
    // The cut comes at change 5001: after 5000 characters for 'aب', after 10,000 for 'a ب ', whose
    // spaces don't count.
    expect(cut.length).toBeLessThan(12_000);
    expect(cut.endsWith('…')).toBe(true);
  },
);

it.each([
  'Příliš žluťoučký kůň; tiếng Việt có dấu.',
  'Қазақстан Республикасы',
  '今日は良い天気ですね。カフェ',
  'قال إن السعر 3.50 USD فقط، ثم وافق الجميع على ذلك',
  'Done ✅ 🎉, see https://harbor.example/a?b=1',
])('leaves 100 KB of what people write as it is: %s', (sentence) => {
  const text = `${sentence} `.repeat(100_000 / sentence.length);
  expect(cutMixedScripts(text)).toBe(text);
});
