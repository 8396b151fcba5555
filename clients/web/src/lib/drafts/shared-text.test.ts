// @vitest-environment jsdom
// More seeds, with the figures of each line: TRIAL_SEEDS=1-50 npm test -- clients/web/src/lib/drafts/shared-text.test.ts

import { expect, it } from 'vitest';
import { seedsOfTrial } from '@/lib/testing/virtual-clock.ts';
import { runSharedTextTrial } from './testing/shared-text-trial.ts';

const WORDS = 100;

// The number of delays is also the number of writers. With `failures: 10` about one request in ten
// fails, either before the service has done the work or after it.
it.each([
  ['three users on a fast line', { delays: [30, 30, 30] }],
  ['two users on a slow line', { delays: [600, 600] }],
  ['three users on a slow line', { delays: [600, 600, 600] }],
  ['two users on a very slow line', { delays: [2500, 2500] }],
  ['two users, one of them on a very slow line', { delays: [30, 2500] }],
  ['two users on a line that breaks', { delays: [300, 300], failures: 10 }],
])(
  'keeps at least 99 of 100 words as they were written by %s',
  async (name, line) => {
    const { seeds, report } = seedsOfTrial();
    const faults = { lost: 0, doubled: 0, back: 0 };
    for (const seed of seeds) {
      // The trial sets `failures` to 0 on the object it is given, once the writing is over. The
      // copy keeps the line's own value for the next seed.
      const outcome = await runSharedTextTrial({ ...line, seed, words: WORDS });
      for (const kind of ['lost', 'doubled', 'back'] as const) faults[kind] += outcome[kind];
    }
    const written = WORDS * line.delays.length * seeds.length;
    report(`${name}, ${written} words: ${JSON.stringify(faults)}`);
    // The three kinds share one allowance over all seeds: three writers and one seed make 300
    // words, so 3 faults pass and 4 don't.
    expect(faults.lost + faults.doubled + faults.back).toBeLessThanOrEqual(written / 100);
  },
  600_000,
);
