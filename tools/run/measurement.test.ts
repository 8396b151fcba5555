/*
 * Writes a measurement that never settles and starts a detached process, runs it through
 * `startMeasurement` and aborts it. The script notes the process's id and its own temporary folder
 * before it calls `prepared`, so both can be read once that promise resolves. After the abort, the
 * process and the folder must be gone.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it } from 'vitest';
import { startMeasurement } from './measurement.ts';

const folder = mkdtempSync(join(tmpdir(), 'measurement-test-'));
afterEach(() => rmSync(folder, { recursive: true }));

it('ends a measurement that waits for ever, and the programs that it started', async () => {
  const file = join(folder, 'endless.mjs');
  writeFileSync(
    file,
    `import { spawn } from 'node:child_process';
    import { writeFileSync } from 'node:fs';
    import { tmpdir } from 'node:os';
    export function measure(prepared) {
      const browser = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1e6)'], { detached: true });
      writeFileSync(import.meta.dirname + '/started', browser.pid + ' ' + tmpdir());
      prepared();
      return new Promise(() => {});
    }`,
  );
  const patience = new AbortController();
  const { prepared, figures } = startMeasurement(file, patience.signal);
  await prepared;
  const [browser, itsFolder] = readFileSync(join(folder, 'started'), 'utf8').split(' ');
  expect(existsSync(`${itsFolder}`)).toBe(true);
  patience.abort();
  await expect(figures).rejects.toThrow('too long');
  // Asked repeatedly, since a process may take a moment to end after the measurement has been
  // rejected.
  await expect.poll(() => isRunning(Number(browser))).toBe(false);
  expect(existsSync(`${itsFolder}`)).toBe(false);
});

function isRunning(id: number): boolean {
  try {
    // Signal 0 only asks whether the process exists, and throws if it doesn't.
    process.kill(id, 0);
    // One that has ended stays listed until its parent asks for it.
    return !readFileSync(`/proc/${id}/stat`, 'utf8').includes(') Z ');
  } catch {
    return false;
  }
}
