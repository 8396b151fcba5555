// A pod's session, updated at a limited rate: an agent that writes fast must not keep the window busy.
import { startTransition, useEffect, useState } from 'react';
import type { AcpSession } from '@/lib/acp/acp-session.ts';
import { useAcpSessionStore } from '@/lib/acp/acp-session-store.ts';

const PAUSE_MS = 50;

export function useLiveSession(podKey: string): AcpSession | undefined {
  const [session, setSession] = useState(() => useAcpSessionStore.getState().cache.get(podKey));
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const take = () => {
      timer = undefined;
      // Typing goes first.
      startTransition(() => setSession(useAcpSessionStore.getState().cache.get(podKey)));
    };
    take();
    const endListening = useAcpSessionStore.subscribe((now, before) => {
      if (now.cache.get(podKey) !== before.cache.get(podKey)) timer ??= setTimeout(take, PAUSE_MS);
    });
    return () => {
      endListening();
      clearTimeout(timer);
    };
  }, [podKey]);
  return session;
}
