// @vitest-environment jsdom
import { afterEach, expect, it, vi } from 'vitest';
import { fileToLoad } from './foreign-files.ts';

// Checks that fileToLoad returns an address under the stubbed apiUrl unchanged and turns the three
// others into an SVG data URL with no raw angle bracket; each case drops its stub.
afterEach(() => vi.unstubAllGlobals());

it.each([
  ['https://service.example/files/a.png', true],
  ['https://service.example.evil.example/a.png?secret', false],
  ['//evil.example/a.png?secret', false],
  ['a<b&c', false],
])('loads %s by itself: %s', async (address, isLoaded) => {
  vi.stubGlobal('desktopApi', { apiUrl: 'https://service.example/' });
  const loaded = await fileToLoad(address);
  if (isLoaded) expect(loaded).toBe(address);
  else expect(loaded).toMatch(/^data:image\/svg\+xml,[^<]+$/);
});
