// Whether a window or the core holds a cache. Both use the same caches and differ in a few rules, each named where it
// applies.

/**
 * - `window`: a fetched page replaces what was there, because the screen that asked shows that page.
 * - `core`: one cache serves all windows, so fetched pages are merged by id, and events change it.
 */
export type CacheHolder = 'window' | 'core';
