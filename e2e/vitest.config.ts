// The application driven as a user would: one file for each workflow, with an application and a service of its own.
import { defineConfig } from 'vitest/config';
import { environment } from '../vitest.config.ts';

export default defineConfig({
  test: {
    root: import.meta.dirname,
    env: environment,
    include: ['*.test.ts'],
    testTimeout: 120_000,
    hookTimeout: 120_000,
    // On a busy machine everything takes longer.
    expect: { poll: { timeout: 30_000 } },
    // Each file starts a browser.
    maxWorkers: 4,
  },
});
