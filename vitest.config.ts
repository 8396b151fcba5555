// Unit tests of every room; files that need a page say so themselves (`// @vitest-environment jsdom`).
import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

/** Tests expect English dates and numbers, wherever they run. This far west of Greenwich a wrong day shows. */
export const environment = { LC_ALL: 'en_US.UTF-8', TZ: 'Pacific/Honolulu' };

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('./clients/web/src', import.meta.url)) } },
  test: {
    env: environment,
    include: ['packages/**/*.test.ts', 'clients/**/*.test.{ts,tsx}', 'tools/**/*.test.ts'],
    setupFiles: ['clients/web/src/lib/testing/simulated-page.ts'],
    // Patience costs nothing while tests pass, and a busy machine is no failure.
    testTimeout: 20_000,
    hookTimeout: 20_000,
    expect: { poll: { timeout: 10_000 } },
  },
});
