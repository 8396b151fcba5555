// `npm run bench -- [name…] [--json]`: measures what has to be fast, each figure beside its limit from the same run.
// A measurement is a file in bench/ that exports `measure`; names are those of the files. With `--json` it prints
// one object, from a figure's name to its value, limit, ratio and whether it holds.

import { globSync } from 'node:fs';
import { basename, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Figure, Measurement } from '../../bench/figure.ts';
import { ensureBrowser } from './browser.ts';
import { startMeasurement } from './measurement.ts';
import { makeWhatChanged, ROOT } from './steps.ts';

/** Several times as long as the slowest measurement takes on an idle machine. */
const AT_MOST_MS = 4 * 60_000;

const asJson = process.argv.includes('--json');
const wanted = process.argv.slice(2).filter((argument) => argument !== '--json');
const tell = asJson ? console.error : console.log;

const figures: Figure[] = [];
const notMeasured: string[] = [];
const seconds = new Map<string, number>();

ensureBrowser();
await makeWhatChanged();

const background: Promise<void>[] = [];
const next: string[] = [];
for (const file of globSync('bench/*.ts', { cwd: ROOT }).toSorted()) {
  if (wanted.length > 0 && !wanted.includes(nameOf(file))) continue;
  const module: Partial<Measurement> = await import(pathToFileURL(join(ROOT, file)).href);
  if (!module.measure) continue;
  if (module.inBackground) {
    const { measured, prepared } = run(file);
    background.push(measured);
    await prepared;
  } else next.push(file);
}
for (const file of next) await run(file).measured;
await Promise.all(background);

if (asJson) {
  const entries = figures.map(({ name, value, limit, ratio, ok }) => [name, { value, limit, ratio, ok }]);
  console.log(JSON.stringify(Object.fromEntries(entries)));
}
tell(`\nSeconds: ${[...seconds].map(([name, time]) => `${name} ${time.toFixed()}`).join(', ')}`);
const missing = figures.filter(({ ok }) => !ok).map(({ name }) => name);
tell(missing.length > 0 ? `Missed: ${missing.join('; ')}` : 'All that was measured holds.');
if (notMeasured.length > 0) {
  tell(`Not measured: ${notMeasured.join(', ')}`);
  process.exitCode = 1;
}

function nameOf(file: string): string {
  return basename(file, '.ts');
}

/** `measured` never rejects. */
function run(file: string): { measured: Promise<void>; prepared: Promise<void> } {
  const start = performance.now();
  const measurement = startMeasurement(join(ROOT, file), AbortSignal.timeout(AT_MOST_MS));
  const measured = measurement.figures
    .then((taken) => {
      figures.push(...taken);
      for (const figure of taken) tell(lineOf(figure));
    })
    .catch((failure: Error) => {
      notMeasured.push(nameOf(file));
      console.error(`${nameOf(file)} was not measured. ${failure.message}`);
    })
    .finally(() => seconds.set(nameOf(file), (performance.now() - start) / 1000));
  return { measured, prepared: measurement.prepared };
}

function lineOf({ name, value, limit, unit, ratio, ok }: Figure): string {
  const number = (amount: number) => amount.toLocaleString('en', { maximumSignificantDigits: 3 });
  const [measured, allowed] = [`${number(value)} ${unit}`, `limit ${number(limit)} ${unit}`];
  return `${ok ? 'holds ' : 'MISSES'} ${name.padEnd(42)} ${measured.padEnd(20)} ${allowed.padEnd(26)} ratio ${number(ratio)}`;
}
