// A pane with one pod's agent: its conversation as it happens, what it asks, and the prompt box.

export interface AgentPanelProps {
  paneId: string;
  podKey: string;
  isActive: boolean;
  onClose: () => void;
  onMaximize?: () => void;
  onPopout?: () => void;
  showHeader?: boolean;
  className?: string;
}

export function AgentPanel(_props: AgentPanelProps): React.ReactNode {
  return null;
}
