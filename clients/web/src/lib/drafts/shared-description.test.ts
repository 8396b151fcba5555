// @vitest-environment jsdom
// More seeds, with figures: TRIAL_SEEDS=1-50 npm test -- clients/web/src/lib/drafts/shared-description.test.ts

import { expect, it } from 'vitest';
import { LINES, runWritingTrial, shareOfFaults } from '@/lib/testing/writing-trial.ts';
import { SharedDescription } from './testing/shared-description.ts';

it.each(LINES)(
  'keeps 98 of 100 words of a description as they were written by %s',
  async (name, line) => {
    // Each trial gets a description of its own, so no text or revision carries over from another.
    const share = await shareOfFaults(name, line, (trial) =>
      runWritingTrial(trial, (writers) => new SharedDescription(writers)),
    );
    // 98 of 100 words kept leaves a share of 0.02 for faults.
    expect(share).toBeLessThanOrEqual(0.02);
  },
  600_000,
);
