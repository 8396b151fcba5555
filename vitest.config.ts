// Unit tests of every room; files that need a page say so themselves (`// @vitest-environment jsdom`).
import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('./clients/web/src', import.meta.url)) } },
  test: {
    include: ['packages/**/*.test.ts', 'clients/**/*.test.{ts,tsx}', 'tools/**/*.test.ts'],
    // Patience costs nothing while tests pass, and a busy machine is no failure.
    testTimeout: 20_000,
    hookTimeout: 20_000,
    expect: { poll: { timeout: 10_000 } },
  },
});
