// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Must equal the name under which ide-store.ts persists, since the tests read and write the entry
 * directly.
 */
const KEY = 'corvantile-ide';

/** The store of a window that starts now. */
async function startWindow({ ephemeralLayout = false } = {}) {
  // Makes the import below run ide-store.ts again. Otherwise each call would return the same
  // store, and nothing would be restored from the storage.
  vi.resetModules();
  // Has to precede the import: the store picks its storage while it is being created.
  Object.assign(window, { desktopApi: { ephemeralLayout } });
  const { useIDEStore } = await import('./ide-store.ts');
  return useIDEStore;
}

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

test('the layout is restored after a restart, with overlays closed', async () => {
  const first = await startWindow();
  first.getState().setSidebarWidth(333);
  first.getState().setActiveActivity('loops');
  first.getState().setMobileDrawerOpen(true);

  const { sidebarWidth, activeActivity, mobileDrawerOpen, _hasHydrated } = (await startWindow()).getState();
  expect([sidebarWidth, activeActivity, mobileDrawerOpen, _hasHydrated]).toEqual([333, 'loops', false, true]);
  // The comparison is exact, so it also fails if an overlay flag or `_hasHydrated` gets stored.
  expect(JSON.parse(localStorage.getItem(KEY) ?? '')).toEqual({
    state: {
      activeActivity: 'loops',
      sidebarOpen: true,
      sidebarWidth: 333,
      bottomPanelOpen: false,
      bottomPanelHeight: 200,
      bottomPanelTab: 'channels',
    },
    version: 0,
  });
});

test('a field that the stored layout lacks keeps its default', async () => {
  localStorage.setItem(KEY, JSON.stringify({ state: { bottomPanelHeight: 150 }, version: 0 }));
  const { sidebarWidth, bottomPanelHeight } = (await startWindow()).getState();
  expect([sidebarWidth, bottomPanelHeight]).toEqual([280, 150]);
});

test('an unreadable layout does not keep the window from starting', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Cut off, so that parsing throws during the restore.
  localStorage.setItem(KEY, '{"state":');
  const { _hasHydrated, sidebarWidth, setSidebarOpen } = (await startWindow()).getState();
  expect([_hasHydrated, sidebarWidth, typeof setSidebarOpen]).toEqual([true, 280, 'function']);
  expect(warn).toHaveBeenCalledOnce();
});

test('a secondary window neither reads nor overwrites the stored layout', async () => {
  (await startWindow()).getState().setSidebarWidth(333);
  // This window uses the session storage, which is empty: it starts with 280, and its 210 never
  // reaches the entry that holds 333.
  const secondary = await startWindow({ ephemeralLayout: true });
  expect(secondary.getState().sidebarWidth).toBe(280);
  secondary.getState().setSidebarWidth(210);
  expect((await startWindow()).getState().sidebarWidth).toBe(333);
});
