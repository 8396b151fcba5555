// `npm run bench -- [name…]`: measures what has to be fast, each figure beside its limit from the same run.
// A measurement is a file in bench/ that exports `measure`.

import { globSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Figure } from '../../bench/figure.ts';
import { ensureBrowser } from './browser.ts';
import { makeWhatChanged, ROOT } from './steps.ts';

const number = (value: number) => value.toLocaleString('en', { maximumSignificantDigits: 3 });

await ensureBrowser();
await makeWhatChanged();

const wanted = process.argv.slice(2);
const figures: Figure[] = [];
for (const file of globSync('bench/*.ts', { cwd: ROOT }).toSorted()) {
  if (wanted.length > 0 && !wanted.includes(basename(file, '.ts'))) continue;
  const module: { measure?: () => Promise<Figure[]> } = await import(join(ROOT, file));
  if (!module.measure) continue;
  console.log(`Measuring ${basename(file, '.ts')}…`);
  try {
    figures.push(...(await module.measure()));
  } catch (failure) {
    console.error(`${basename(file, '.ts')} could not be measured:`, failure);
    process.exitCode = 1;
  }
}

console.table(
  figures.map(({ name, value, limit, unit, ratio, ok }) => ({
    what: name,
    measured: `${number(value)} ${unit}`,
    limit: `${number(limit)} ${unit}`,
    ratio: number(ratio),
    '': ok ? 'holds' : 'misses',
  })),
);
// Whatever a measurement left open must not keep the command alive.
process.exit();
