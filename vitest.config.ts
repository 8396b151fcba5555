// Unit tests of every room; files that need a page say so themselves (`// @vitest-environment jsdom`).
import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('./clients/web/src', import.meta.url)) } },
  test: {
    include: ['packages/**/*.test.ts', 'clients/**/*.test.{ts,tsx}', 'tools/**/*.test.ts'],
  },
});
