// Which loops the side panel lists, and which one the loops page opens.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import { searchFor } from '@/lib/i18n/text-search.ts';

export function loopsMatching(loops: readonly CachedLoop[], search: string): readonly CachedLoop[] {
  if (!search) return loops;
  const matches = searchFor(search);
  return loops.filter(({ name, slug }) => matches(name, slug));
}

/** The first enabled loop, or else the first one. */
export function firstLoop(loops: readonly CachedLoop[]): CachedLoop | undefined {
  return loops.find(({ status }) => status === 'enabled') ?? loops[0];
}

/** The slug of the loop in an address. */
export function loopInPath(path: string): string | undefined {
  const slug = /\/loops\/([^/]+)/.exec(path)?.[1];
  return slug && decodeURIComponent(slug);
}
