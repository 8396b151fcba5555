// After a start the restored panes appear before their pods are loaded. For a moment they stay empty instead of showing a
// loading state, since nearly always the pod turns out to be running.
import { useEffect, useState } from 'react';
import { restoredPanes } from '@/lib/workspace/workspace-store.ts';

const PATIENCE_MS = 1000;
/** Starts when the first pane is shown. */
let patientUntil: number | undefined;

function patienceLeft(): number {
  patientUntil ??= performance.now() + PATIENCE_MS;
  return patientUntil - performance.now();
}

export function useRestoring(paneId: string): boolean {
  const [isRestoring, setRestoring] = useState(() => restoredPanes.has(paneId) && patienceLeft() > 0);
  useEffect(() => {
    if (!isRestoring) return;
    const timer = setTimeout(() => setRestoring(false), patienceLeft());
    return () => clearTimeout(timer);
  }, [isRestoring]);
  return isRestoring;
}
