// `npm run bench -- [name…] [--json]`: measures what has to be fast, each figure beside its limit from the same run.
// A measurement is a file in bench/ that exports `measure`; names are those of the files. With `--json` it prints
// one object, from a figure's name to its value, limit, ratio and whether it holds.

import { globSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Figure } from '../../bench/figure.ts';
import { ensureBrowser } from './browser.ts';
import { makeWhatChanged, ROOT } from './steps.ts';

const number = (value: number) => value.toLocaleString('en', { maximumSignificantDigits: 3 });

ensureBrowser();
await makeWhatChanged();

const asJson = process.argv.includes('--json');
const wanted = process.argv.slice(2).filter((argument) => argument !== '--json');
const figures: Figure[] = [];
for (const file of globSync('bench/*.ts', { cwd: ROOT }).toSorted()) {
  if (wanted.length > 0 && !wanted.includes(basename(file, '.ts'))) continue;
  const module: { measure?: () => Promise<Figure[]> } = await import(join(ROOT, file));
  if (!module.measure) continue;
  console.error(`Measuring ${basename(file, '.ts')}…`);
  try {
    figures.push(...(await module.measure()));
  } catch (failure) {
    console.error(`${basename(file, '.ts')} could not be measured:`, failure);
    process.exitCode = 1;
  }
}

if (asJson) {
  const entries = figures.map(({ name, value, limit, ratio, ok }) => [name, { value, limit, ratio, ok }]);
  console.log(JSON.stringify(Object.fromEntries(entries)));
} else showTable();

function showTable(): void {
  console.table(
    figures.map(({ name, value, limit, unit, ratio, ok }) => ({
      what: name,
      measured: `${number(value)} ${unit}`,
      limit: `${number(limit)} ${unit}`,
      ratio: number(ratio),
      '': ok ? 'holds' : 'misses',
    })),
  );
}
// Whatever a measurement left open must not keep the command alive.
process.exit();
