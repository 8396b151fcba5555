// `at rest`: what the application takes of processor and memory with one terminal open and in focus, while no key is
// pressed, against the same browser with an empty application window, both at the same time.

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { startApplication } from '../e2e/harness/application.ts';
import { openVirtualDisplay } from '../e2e/harness/virtual-display.ts';
import { usageOfFamily } from './family-usage.ts';
import { type Figure, median } from './figure.ts';
import { startPlainBrowser } from './plain-browser.ts';
import { newShells, workspaceOf } from './shells.ts';

/** Right after a start or a key the application is not at rest yet, and a window still cleans up after its start. */
const SETTLING_MS = 75_000;
const SAMPLE_MS = 10_000;
const SAMPLES = 5;
/** Of what the empty window takes: half a percent of a core on a quiet machine. */
const PROCESSOR_AT_MOST = 2.5;
/** Beyond the empty window. How much of its memory counts depends on the processes that share it. */
const MORE_MEGABYTES_AT_MOST = 85;

/** Can run beside other measurements, since it counts processor time alone. */
export const inBackground = true;

export async function measure(prepared: () => void): Promise<Figure[]> {
  if (process.platform !== 'linux') return [];
  const profile = await mkdtemp(join(tmpdir(), 'bench-at-rest-'));
  const display = await openVirtualDisplay();
  const shown = process.env.DISPLAY;
  process.env.DISPLAY = display.name;
  const plain = await startPlainBrowser(false, profile);
  process.env.DISPLAY = shown;
  const application = await startApplication({ onDisplay: true, host: 'bundle' });
  try {
    await plain.browser.pipe.call('Runtime.runIfWaitingForDebugger', {}, plain.window.sessionId);
    const window = await application.window();
    await window.waitForFunction(() => globalThis.window.desktopApi);
    await application.signIn(window);
    const workspace = workspaceOf(newShells(application.service, 1));
    await window.evaluate((stored) => localStorage.setItem('corvantile-workspace', stored), workspace);
    await window.reload();
    await window.locator('.xterm-helper-textarea:focus').waitFor({ state: 'attached' });
    await application.disconnectTools();
    prepared();
    await delay(SETTLING_MS);

    const folders = [application.folder, profile];
    const percents: number[][] = folders.map(() => []);
    for (let sample = 0; sample < SAMPLES; sample++) {
      const before = folders.map(usageOfFamily);
      await delay(SAMPLE_MS);
      for (const [index, { processorSeconds }] of folders.map(usageOfFamily).entries()) {
        const spent = processorSeconds - (before[index]?.processorSeconds ?? 0);
        percents[index]?.push((spent / SAMPLE_MS) * 100_000);
      }
    }
    const [ours, empty] = folders.map((folder) => usageOfFamily(folder).megabytes) as [number, number];
    const [busy, idle] = percents.map(median) as [number, number];
    const against = (
      name: string,
      unit: string,
      value: number,
      reference: number,
      limit: number,
    ): Figure => ({
      name,
      unit,
      value,
      limit,
      ratio: value / reference,
      ok: value <= limit,
    });
    return [
      against('at rest, processor', '% of a core', busy, idle, idle * PROCESSOR_AT_MOST),
      against('at rest, memory', 'MB', ours, empty, empty + MORE_MEGABYTES_AT_MOST),
    ];
  } finally {
    await Promise.all([application.end(), plain.end()]);
    display.end();
    await rm(profile, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
}
