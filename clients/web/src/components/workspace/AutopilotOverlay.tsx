// What a terminal pane says about the autopilot that drives its pod. When it needs a person, its panel opens.
import { useEffect } from 'react';
import { AutopilotStatusBar } from '@/components/autopilot/AutopilotStatusBar.tsx';
import { CircuitBreakerAlert } from '@/components/autopilot/CircuitBreakerAlert.tsx';
import { TakeoverBanner } from '@/components/autopilot/TakeoverBanner.tsx';
import { useAutopilotControllerByPodKey, useAutopilotThinking } from '@/lib/autopilot/autopilot-store.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';

function openAutopilotPanel(): void {
  const { setBottomPanelTab, setBottomPanelOpen } = useIDEStore.getState();
  setBottomPanelTab('autopilot');
  setBottomPanelOpen(true);
}

export function AutopilotOverlay({ podKey }: { podKey: string }) {
  const controller = useAutopilotControllerByPodKey(podKey);
  const decision = useAutopilotThinking(controller?.autopilot_controller_key)?.decision_type;
  const phase = controller?.phase;

  // Once for each decision and phase: whoever closes the panel is left alone until something changes.
  useEffect(() => {
    const needsHelp = decision === 'need_help' || decision === 'NEED_HUMAN_HELP';
    if (needsHelp || phase === 'waiting_approval') openAutopilotPanel();
  }, [decision, phase]);

  if (!controller) return null;
  return (
    <>
      <TakeoverBanner controller={controller} className="rounded-none" />
      <CircuitBreakerAlert controller={controller} />
      <AutopilotStatusBar controller={controller} onTogglePanel={openAutopilotPanel} />
    </>
  );
}
