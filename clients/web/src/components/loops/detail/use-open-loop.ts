// The loop in the address, and never the data of another one that was opened before.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import { useEffect } from 'react';
import { FIRST_RUNS, useCurrentLoop, useLoopStore, useLoops } from '@/lib/loops/loop-store.ts';
import { useOnReturn } from '@/lib/realtime/use-on-return.ts';

export type OpenLoop =
  | { kind: 'loaded'; loop: CachedLoop }
  | { kind: 'loading' }
  | { kind: 'missing' }
  | { kind: 'failed'; reason: string };

export function openLoop(slug: string): void {
  const { fetchLoop, fetchRuns } = useLoopStore.getState();
  void fetchLoop(slug);
  void fetchRuns(slug, FIRST_RUNS);
}

export function useOpenLoop(slug: string): OpenLoop {
  useEffect(() => {
    openLoop(slug);
    return () => useLoopStore.getState().setCurrentLoop(null);
  }, [slug]);

  // A colleague may have changed or deleted it, of which no event tells.
  useOnReturn(() => useLoopStore.getState().refetchOpen());

  const current = useCurrentLoop();
  const listed = useLoops().find((loop) => loop.slug === slug);
  const missingSlug = useLoopStore((state) => state.missingSlug);
  const failure = useLoopStore((state) => state.failures.loop);
  if (missingSlug === slug) return { kind: 'missing' };
  // The list has the same record: after a click in it the loop is shown at once.
  const loop = current?.slug === slug ? current : listed;
  if (loop) return { kind: 'loaded', loop };
  return failure === undefined ? { kind: 'loading' } : { kind: 'failed', reason: failure };
}
