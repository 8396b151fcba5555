// Which loops the side panel lists, and which one the loops page opens.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';

export function loopsMatching(loops: readonly CachedLoop[], search: string): readonly CachedLoop[] {
  const wanted = search.toLowerCase();
  if (!wanted) return loops;
  return loops.filter((loop) => [loop.name, loop.slug].some((text) => text.toLowerCase().includes(wanted)));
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
