// What a terminal pane says about the autopilot that drives its pod. When it needs help, its panel opens.
import { useEffect, useRef } from 'react';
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

export interface AutopilotOverlayProps {
  podKey: string;
  /** The bottom panel shows the pod of the active pane; for any other it stays as it is. */
  isActive: boolean;
  /** False in a pop-out and in a narrow window, which have none. */
  hasBottomPanel?: boolean;
}

export function AutopilotOverlay({ podKey, isActive, hasBottomPanel = true }: AutopilotOverlayProps) {
  const controller = useAutopilotControllerByPodKey(podKey);
  const decision = useAutopilotThinking(controller?.autopilot_controller_key)?.decision_type;
  const phase = controller?.phase;

  // Once for each decision and phase: a panel that the user has closed stays closed until something changes.
  const shown = useRef('');
  useEffect(() => {
    const needsHelp = decision === 'need_help' || decision === 'NEED_HUMAN_HELP';
    const reason = needsHelp || phase === 'waiting_approval' ? `${decision} ${phase}` : '';
    if (!(isActive && hasBottomPanel) && reason) return;
    if (reason && reason !== shown.current) openAutopilotPanel();
    shown.current = reason;
  }, [decision, phase, isActive, hasBottomPanel]);

  if (!controller) return null;
  return (
    <>
      <TakeoverBanner controller={controller} className="rounded-none" />
      <CircuitBreakerAlert controller={controller} />
      <AutopilotStatusBar
        controller={controller}
        onTogglePanel={hasBottomPanel ? openAutopilotPanel : undefined}
      />
    </>
  );
}
