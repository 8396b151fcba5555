// `page open`: a page of 2,000 mixed blocks whose data are there: from the click on it to its first screen painted, and
// the longest that the window is busy at a stretch while the rest follows.

import type { Figure } from './figure.ts';
import { startPageRig } from './page-rig.ts';

const ROUNDS = 5;
const FIRST_SCREEN_MS = 150;
const LONGEST_TASK_MS = 50;

export async function measure(): Promise<Figure[]> {
  const rig = await startPageRig();
  try {
    const screens: number[] = [];
    const tasks: number[] = [];
    // The first opening also loads code and data.
    for (let round = -1; round < ROUNDS; round++) {
      await rig.open(rig.short);
      const { firstScreen, longestTask } = await rig.page.run(openLongPage, 2000);
      if (round < 0) continue;
      screens.push(firstScreen);
      tasks.push(longestTask);
    }
    return [
      // Other load on the machine only ever adds time.
      figure('page open, first screen', Math.min(...screens), FIRST_SCREEN_MS),
      figure('page open, longest task after it', Math.min(...tasks), LONGEST_TASK_MS),
    ];
  } finally {
    await rig.end();
  }
}

/** Runs in the page, which gets its source text: it can use nothing outside itself. */
async function openLongPage(count: number): Promise<{ firstScreen: number; longestTask: number }> {
  // Work that the former page has left must not count for this one.
  await new Promise((resolve) => setTimeout(resolve, 500));
  const entry = [...document.querySelectorAll<HTMLElement>('aside button')].find(
    ({ textContent }) => textContent === 'Long page',
  );
  const blocks = () => document.querySelectorAll('[data-nest-ref]').length;
  const start = performance.now();
  entry?.click();
  // A task behind a frame's callbacks runs once the frame is painted.
  do await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
  while (blocks() < 30);
  const firstScreen = performance.now() - start;

  const tasks: number[] = [0];
  const from = performance.now();
  const observer = new PerformanceObserver((list) => {
    for (const task of list.getEntries()) if (task.startTime >= from) tasks.push(task.duration);
  });
  observer.observe({ type: 'longtask' });
  while (blocks() < count) await new Promise((resolve) => setTimeout(resolve, 50));
  await new Promise((resolve) => setTimeout(resolve, 300));
  observer.disconnect();
  return { firstScreen, longestTask: Math.max(...tasks) };
}

function figure(name: string, value: number, limit: number): Figure {
  return { name, unit: 'ms', value, limit, ratio: value / limit, ok: value <= limit };
}
