// One line over a pod that an autopilot drives: how far it is, what it thinks, and the buttons that steer it.
import type { CachedAutopilotController } from '@corvantile/state/autopilot/autopilot-records.ts';

export interface AutopilotStatusBarProps {
  controller: CachedAutopilotController;
  /** Opens the panel with the details. */
  onTogglePanel: () => void;
  className?: string;
}

export function AutopilotStatusBar(_props: AutopilotStatusBarProps): React.ReactNode {
  return null;
}
