/*
 * Plays several starts of the application against one file of learned functions and checks the
 * line each start would put before the script. `teach` has a made-up window report which functions
 * ran, and `readLine` decodes the resulting line back into pieces of `SOURCE`. What one instance
 * learns shows only in an instance opened after it, so the order of `open`, `teach` and `lineFor`
 * matters.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { PageSession } from './page-session.ts';
import { StartFunctions } from './start-functions.ts';

const SOURCE = `function load(name){return name}
const once=async key=>load(key),twice=(a,b)=>once(a+b);
class Store{get size(){return 1}async read(from){return from}}
function never(x){return x}`;
const RUN = ['function load', 'async key', '(a,b)', 'get size', 'async read'];

let folder: string;
let file: string;
let failures: Error[];

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'start-functions-'));
  file = join(folder, 'start-functions.json');
  failures = [];
  await mkdir(join(folder, 'assets'));
  await writeFile(join(folder, 'assets', 'main.js'), SOURCE);
  // Only `setTimeout` is faked: the wait before a look can be skipped, while reading and writing
  // files goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
});
afterEach(async () => {
  vi.useRealTimers();
  await rm(folder, { recursive: true, force: true });
});

/**
 * Each call stands for a new start, as the constructor reads the file. The slash at the end
 * matters: without it, `./assets/main.js` would resolve beside the folder instead of inside it.
 */
const open = () => new StartFunctions(file, pathToFileURL(`${folder}/`));

/** A window whose browser reports that it has run these functions of the script, which begins with the given line. */
function windowThatRan(functions: readonly string[], line: string): PageSession {
  // Offsets count from the start of the delivered script, so the line's length is added here and
  // taken off again when learning. `function never` has the count 0 and must not turn up in a
  // line.
  const covered = [...functions, 'function never'].map((beginning) => ({
    ranges: [
      { startOffset: line.length + SOURCE.indexOf(beginning), count: functions.includes(beginning) ? 2 : 0 },
    ],
  }));
  const result = [{ url: 'https://app.test/assets/main.js', functions: covered }];
  return { sessionId: '1', pipe: { call: async () => ({ result }) } } as unknown as PageSession;
}

async function teach(known: StartFunctions, functions: readonly string[]): Promise<void> {
  // Asking for the line comes first: it marks the script as one to learn about, and without that
  // `learnSoon` returns at once. The timers must run before `settled`, because the look joins the
  // awaited chain only when its timer fires.
  const line = await known.lineFor('/assets/main.js');
  known.learnSoon(windowThatRan(functions, line), (failure) => failures.push(failure));
  vi.runAllTimers();
  await known.settled();
}

/** What the browser makes of the line: the text at each of its positions. */
function readLine(line: string): string[] {
  const digits = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';
  const found: string[] = [];
  let position = 0;
  let figure = 0;
  let weight = 1;
  for (const digit of line.trimEnd().split('=')[1] ?? '') {
    const value = digits.indexOf(digit);
    // Five bits of each digit count, lowest first, and 32 marks that more follow. The parameters
    // of `load` begin at 13, doubled 26, written `a`. Those of `once` begin at 50, which is 37
    // further, doubled 74: 10 + 32 gives `q`, then 2 gives `C`.
    figure += (value % 32) * weight;
    weight *= 32;
    if (value >= 32) continue;
    position += figure / 2;
    found.push(SOURCE.slice(position, position + 5));
    figure = 0;
    weight = 1;
  }
  return found;
}

it('tells the browser from the next start on which functions the windows ran', async () => {
  const first = open();
  expect(await first.lineFor('/assets/main.js')).toBe('');
  await teach(first, RUN.slice(0, 2));
  // The same in all windows of one run: the browser counts its positions from there.
  expect(await first.lineFor('/assets/main.js')).toBe('');

  const second = open();
  expect(readLine(await second.lineFor('/assets/main.js'))).toEqual(['(name', 'key=>']);
  await teach(second, RUN);
  expect(readLine(await open().lineFor('/assets/main.js'))).toEqual([
    '(name',
    'key=>',
    '(a,b)',
    '(){re',
    '(from',
  ]);
  // A failed look is only reported through the callback and leaves the known scripts as they were,
  // so it has to be checked here.
  expect(failures).toEqual([]);
});

it('starts again when its file is damaged', async () => {
  await writeFile(file, '[["/assets/main.js",{"less');
  const known = open();
  expect(await known.lineFor('/assets/main.js')).toBe('');
  await teach(known, RUN);
  expect(readLine(await open().lineFor('/assets/main.js'))).toHaveLength(RUN.length);
});
