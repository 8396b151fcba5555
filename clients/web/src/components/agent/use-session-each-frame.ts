// A pod's session at most once a frame, however fast the agent writes.
import { useEffect, useState } from 'react';
import type { AcpSession } from '@/lib/acp/acp-session.ts';
import { useAcpSessionStore } from '@/lib/acp/acp-session-store.ts';
import { onNextFrame } from '@/lib/terminal/next-frame.ts';

export function useSessionEachFrame(podKey: string): AcpSession | undefined {
  const read = () => useAcpSessionStore.getState().cache.get(podKey);
  const [session, setSession] = useState(read);
  useEffect(() => {
    let cancel: (() => void) | undefined;
    const take = () => {
      // Cleared first, so that the next change can book a frame again.
      cancel = undefined;
      setSession(useAcpSessionStore.getState().cache.get(podKey));
    };
    // The session may have changed between rendering and this effect, and after a change of
    // `podKey` the state still holds the other pod's.
    take();
    const endListening = useAcpSessionStore.subscribe((now, before) => {
      // While a frame is booked, further changes book none; `take` reads the newest session
      // anyway.
      if (now.cache.get(podKey) !== before.cache.get(podKey)) cancel ??= onNextFrame(take);
    });
    // A frame still booked would otherwise set the session of the former pod.
    return () => {
      endListening();
      cancel?.();
    };
  }, [podKey]);
  return session;
}
