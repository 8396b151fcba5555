// The autopilot that drives the selected pod, in full: its thinking, its progress, its history, and how to steer it.

export interface AutopilotPanelContentProps {
  /** Without one, nothing is selected. */
  podKey: string | null;
  className?: string;
}

export function AutopilotPanelContent(_props: AutopilotPanelContentProps): React.ReactNode {
  return null;
}
