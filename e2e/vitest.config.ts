// The application driven as a person would: one file a road, each with an application and a service of its own.
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    root: import.meta.dirname,
    include: ['*.test.ts'],
    testTimeout: 120_000,
    hookTimeout: 120_000,
    // A busy machine shows what is awaited later, not less surely.
    expect: { poll: { timeout: 30_000 } },
    // Each road starts a browser.
    maxWorkers: 4,
  },
});
