// The autopilot's iterations, the newest on top.
import { History } from 'lucide-react';
import { useEffect } from 'react';
import { PanelHint } from '@/components/bottom-panel/PanelHint.tsx';
import { useAutopilotIterations, useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';
import { IterationItem } from './IterationItem.tsx';

/**
 * Asks the store to fetch the iterations on mount and again when the key changes, and draws
 * whatever the store holds for that key. An empty list shows the hint, also while the first
 * request is under way. The reversed list is a copy, so the store's array keeps its order.
 */
export function HistoryTab({ autopilotControllerKey }: { autopilotControllerKey: string }) {
  const iterations = useAutopilotIterations(autopilotControllerKey);
  useEffect(() => {
    void useAutopilotStore.getState().fetchIterations(autopilotControllerKey);
  }, [autopilotControllerKey]);

  if (iterations.length === 0) return <PanelHint icon={<History />} text="No iterations yet" />;
  return (
    <ul className="flex flex-col">
      {iterations.toReversed().map((iteration) => (
        <IterationItem key={iteration.id} iteration={iteration} />
      ))}
    </ul>
  );
}
