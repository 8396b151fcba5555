// Holds the screens back until the platform has started and the session has been restored.
import { type ReactNode, useEffect, useState } from 'react';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { bootstrapAuth } from '@/lib/session/bootstrap-auth.ts';
import { RootErrorScreen } from './RootErrorBoundary.tsx';

type GateState = { kind: 'closed' } | { kind: 'open' } | { kind: 'failed'; error: unknown };

export function PlatformGate({ children }: { children?: ReactNode }) {
  // Read once, on the first render: if the store has already hydrated, the children are drawn at
  // once and `bootstrapAuth` isn't called.
  const [state, setState] = useState<GateState>(() => ({
    kind: useAuthStore.getState()._hasHydrated ? 'open' : 'closed',
  }));
  useEffect(() => {
    // Nothing sets the state back to 'closed', so a failed start isn't tried again by this
    // component; it stays on the error screen.
    if (state.kind !== 'closed') return;
    bootstrapAuth().then(
      () => setState({ kind: 'open' }),
      (error: unknown) => {
        console.error('The platform did not start:', error);
        setState({ kind: 'failed', error });
      },
    );
  }, [state.kind]);
  if (state.kind === 'failed') return <RootErrorScreen error={state.error} />;
  return state.kind === 'open' ? children : null;
}
