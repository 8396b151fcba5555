// `npm test`: everything that has to hold before a change is taken, from types to the real application driven as a user
// would. The last line says how many tests passed and failed. `npm test -- FILE…` runs these test files alone, with what
// they need.

import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, normalize, relative, sep } from 'node:path';
import { ensureBrowser, ensureVirtualDisplay } from './browser.ts';
import { makeWhatChanged, must, ROOT, run } from './steps.ts';

interface Report {
  numPassedTests: number;
  numFailedTests: number;
  testResults: readonly { name: string; assertionResults: readonly { status: string; fullName: string }[] }[];
}

// As PowerShell completes them: .\e2e\tickets.test.ts
const files = process.argv.slice(2).map((file) => normalize(file).replaceAll(sep, '/'));
const applicationFiles = files.filter((file) => file.startsWith('e2e/'));
const unitFiles = files.filter((file) => !applicationFiles.includes(file));
const isWhole = files.length === 0;
const hasUnits = isWhole || unitFiles.length > 0;
const hasApplication = isWhole || applicationFiles.length > 0;

const folder = mkdtempSync(join(tmpdir(), 'corvantile-test-'));
const total = { passed: 0, failed: 0 };
const broken: string[] = [];
/** Tests that can't run on this system. */
const leftOut: string[] = [];

async function step(name: string, work: () => Promise<unknown>): Promise<void> {
  console.log(`\n── ${name}`);
  const start = performance.now();
  const failedBefore = total.failed;
  try {
    await work();
    console.log(`   ${((performance.now() - start) / 1000).toFixed(1)} s`);
  } catch (failure) {
    broken.push(name);
    console.error((failure as Error).message);
    // A step that fails without a failing test counts as a failed test, so that the last line tells of it.
    if (total.failed === failedBefore) total.failed++;
  }
}

async function vitest(name: string, args: readonly string[]): Promise<void> {
  const file = join(folder, `${name}.json`);
  const status = await run('vitest', [
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${file}`,
    ...args,
  ]);
  const report = JSON.parse(readFileSync(file, 'utf8')) as Report;
  total.passed += report.numPassedTests;
  total.failed += report.numFailedTests;
  for (const { name: testFile, assertionResults } of report.testResults) {
    const skipped = assertionResults.filter((test) => test.status === 'skipped');
    leftOut.push(...skipped.map(({ fullName }) => `${relative(ROOT, testFile)}: ${fullName}`));
  }
  if (status !== 0) throw new Error(`Some of the ${name} tests failed.`);
}

if (hasApplication) {
  await step('Browser', async () => {
    ensureBrowser();
    ensureVirtualDisplay();
  });
}
await step('Generated messages', () => makeWhatChanged(['messages of the service']));
if (isWhole) {
  await step('Types', () => must('npm', ['run', '--silent', 'types']));
  await step('Lint', () => must('npm', ['run', '--silent', 'lint']));
}
if (hasUnits) await step('Unit tests', () => vitest('unit', unitFiles));
if (hasApplication) {
  // Built here as `npm start` builds them: one of the tests below runs it, and it must not build them again while the
  // other tests run.
  await step('Pages and host', () => makeWhatChanged());
  await step('The application, driven as a user would', () =>
    vitest('application', ['--config', 'e2e/vitest.config.ts', ...applicationFiles]),
  );
}

rmSync(folder, { recursive: true, force: true });
if (broken.length > 0) {
  console.error(`\nNot in order: ${broken.join(', ')}`);
  process.exitCode = 1;
}
if (isWhole && leftOut.length > 0) {
  console.log(`\nLeft out, since this system can't run them:\n  ${leftOut.join('\n  ')}`);
}
console.log(`\n${total.passed} passed, ${total.failed} failed`);
