// A pane with one pod's terminal.

export interface TerminalPaneProps {
  paneId: string;
  podKey: string;
  isActive: boolean;
  onClose?: () => void;
  onPopout?: () => void;
  showHeader: boolean;
  className?: string;
  /** False where there is no workspace to split, as in a window of its own. */
  allowSplit?: boolean;
}

export function TerminalPane({ podKey }: TerminalPaneProps): React.ReactNode {
  throw new Error(`The terminal of ${podKey} can't be shown yet.`);
}
