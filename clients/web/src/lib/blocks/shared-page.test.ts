// @vitest-environment jsdom
// More seeds, with figures: TRIAL_SEEDS=1-50 npm test -- clients/web/src/lib/blocks/shared-page.test.ts

import { beforeAll, expect, it } from 'vitest';
import { LINES, runWritingTrial, shareOfFaults } from '@/lib/testing/writing-trial.ts';
import { loadWindows, SharedPage } from './testing/shared-page.ts';

let windows: Awaited<ReturnType<typeof loadWindows>>;
beforeAll(async () => {
  // Each window imports its own copy of the modules, one window after another, so this is done
  // once for all cases.
  windows = await loadWindows(3);
}, 60_000);

it.each(LINES)(
  'keeps the words of a page as they were written by %s',
  async (name, line) => {
    // A writer's index picks its window, so with three windows no index may exceed 2.
    const share = await shareOfFaults(name, line, (trial) =>
      runWritingTrial(trial, (writers) => SharedPage.open(windows, writers)),
    );
    expect(share).toBe(0);
  },
  600_000,
);
