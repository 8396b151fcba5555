// Every text is readable in every palette: its contrast to its background is at least 4.5 to 1.
import { readdirSync, readFileSync } from 'node:fs';
import { describe, expect, test } from 'vitest';
import { themeConfigs } from './theme-configs.ts';

/**
 * Reads the colours of each palette from its style sheet and runs the same tests on each.
 * luminance gives a colour's brightness from 0 to 1, contrast compares two colours by it, and tint
 * mixes a colour into a surface. Dots and the focus ring are shapes, not text, and need only 3 to
 * 1.
 */
const SURFACES = ['background', 'chrome', 'popover', 'muted', 'accent', 'secondary'];
const TEXTS = [
  'foreground',
  'muted-foreground',
  'primary',
  'destructive',
  'success',
  'warning',
  'info',
  'attention',
  'takeover',
];
/**
 * Six surfaces with nine texts give 54 pairs; the four single ones and the six fills make 64.
 */
const PAIRS: [text: string, surface: string][] = [
  ...SURFACES.flatMap((surface) => TEXTS.map((text): [string, string] => [text, surface])),
  ['primary-foreground', 'primary-fill'],
  ['primary-foreground', 'primary-fill-strong'],
  ['destructive-foreground', 'destructive-fill'],
  ['tooltip-foreground', 'tooltip'],
  ...['neutral', 'success', 'warning', 'info', 'attention', 'takeover'].map((state): [string, string] => [
    'fill-foreground',
    `${state}-fill`,
  ]),
];

/**
 * Read while tests are collected, because describe.each needs the list. A new style sheet in this
 * folder is picked up by itself.
 */
const palettes = readdirSync(import.meta.dirname)
  .filter((file) => file.endsWith('.css') && file !== 'theme.css' && file !== 'contrast-colors.css')
  .map((file) => {
    const css = readFileSync(`${import.meta.dirname}/${file}`, 'utf8');
    // Only values of six lower-case hex digits are found. A colour written in another form is
    // missing from the map, and if a name occurs twice, the last value wins.
    const colours = new Map(
      [...css.matchAll(/--([\w-]+):\s*(#[\da-f]{6});/g)].map(([, name, hex]) => [name, hex]),
    );
    return { name: file.replace('.css', ''), colours };
  });

function luminance(hex: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
    const share = Number.parseInt(hex.slice(at, at + 2), 16) / 255;
    // Undoes the sRGB curve, as luminance is a sum of linear light: a channel of 128 has the share
    // 0.502, which becomes about 0.216.
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** A tenth of the colour over the surface: the tint behind states and highlighted names. */
function tint(colour: string, surface: string): string {
  const channels = [1, 3, 5].map((at) => {
    const [over = 0, under = 0] = [colour, surface].map((hex) => Number.parseInt(hex.slice(at, at + 2), 16));
    // With 255 over 0 this gives 25.5, rounded to 26, so "1a". The padding keeps two digits per
    // channel, which the slicing by position relies on.
    return Math.round(under + (over - under) / 10)
      .toString(16)
      .padStart(2, '0');
  });
  return `#${channels.join('')}`;
}

function contrast(a: string, b: string): number {
  // Sorted by brightness, so the order of the arguments doesn't matter. White and black give 1.05
  // / 0.05 = 21, equal colours 1.
  const [dark = 0, light = 0] = [luminance(a), luminance(b)].sort((x, y) => x - y);
  return (light + 0.05) / (dark + 0.05);
}

describe.each(palettes)('palette $name', ({ name, colours }) => {
  test('keeps every text readable', () => {
    const poor = PAIRS.flatMap(([text, surface]) => {
      // An undefined colour makes the ratio NaN, which fails the comparison below, so the pair is
      // listed as poor.
      const ratio = contrast(colours.get(text) ?? 'missing', colours.get(surface) ?? 'missing');
      return ratio >= 4.5 ? [] : [`${text} on ${surface}: ${ratio.toFixed(2)}`];
    });
    expect(poor).toEqual([]);
  });

  test('keeps states readable on their own tint', () => {
    for (const state of [
      'muted-foreground',
      'primary',
      'destructive',
      'success',
      'warning',
      'info',
      'attention',
      'takeover',
    ]) {
      const colour = colours.get(state)!;
      // The tint is made from the state's dot colour if it has one, while the text keeps the
      // state's own colour.
      const ground = tint(colours.get(`${state}-dot`) ?? colour, colours.get('background')!);
      expect(contrast(colour, ground), state).toBeGreaterThanOrEqual(4.5);
    }
  });

  test('shows the dots of states', () => {
    for (const surface of ['background', 'chrome', 'accent']) {
      for (const state of ['success', 'warning', 'info', 'attention', 'takeover']) {
        const dot = colours.get(`${state}-dot`) ?? colours.get(state)!;
        expect(contrast(dot, colours.get(surface)!), `${state} on ${surface}`).toBeGreaterThanOrEqual(3);
      }
    }
  });

  test('shows where the focus is', () => {
    for (const surface of ['background', 'chrome', 'popover']) {
      expect(contrast(colours.get('ring')!, colours.get(surface)!), surface).toBeGreaterThanOrEqual(3);
    }
  });

  test('can be chosen', () => {
    expect(themeConfigs.map((theme) => theme.id)).toContain(name);
  });
});
