// The organisation's loops. They are fetched when a screen that lists them opens; known loops stay on the screen meanwhile.
import { useEffect } from 'react';
import { useLoopStore, useLoops } from '@/lib/loops/loop-store.ts';
import { useOnReturn } from '@/lib/realtime/use-on-return.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

export const reloadLoops = () => useLoopStore.getState().fetchLoops();

export function useLoopList() {
  const orgSlug = useCurrentOrg()?.slug;
  const loops = useLoops();
  const fetched = useLoopStore((state) => state.fetched);
  const failure = useLoopStore((state) => state.failures.list);
  useEffect(() => {
    if (!orgSlug) return;
    const { fetched: isKnown, loading: isOnItsWay, fetchLoops } = useLoopStore.getState();
    if (!isOnItsWay) void fetchLoops(undefined, { silent: isKnown });
  }, [orgSlug]);
  // No event tells that a colleague has created, changed or deleted one.
  useOnReturn(() => useLoopStore.getState().fetchLoops(undefined, { silent: true }));
  return { orgSlug, loops, isKnown: fetched || loops.length > 0, failure };
}
