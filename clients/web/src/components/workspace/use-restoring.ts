// At a start the panes of the last time stand before anything is known of their pods. For a moment nothing is said of
// them: nearly always the next thing to say is that they run.
import { useEffect, useState } from 'react';
import { restoredPanes } from '@/lib/workspace/workspace-store.ts';

const PATIENCE_MS = 1000;
/** Begins with the first pane that shows. */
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
