// The buttons of a pane's header. An action that the pane doesn't have has no button.
import { Bot, ExternalLink, Maximize2, Minimize2, PanelBottom, PanelRight, Scaling, X } from 'lucide-react';
import { PaneIconButton } from './PaneIconButton.tsx';

/**
 * Turns the callbacks that a pane passes in into a row of icon buttons. Maximize is the one that
 * is always there: the same callback serves both directions, and isMaximized picks only its icon
 * and title. No state is kept here, so the caller has to pass the new isMaximized after a click
 * for the button to change.
 */
export interface HeaderActionsProps {
  isMaximized: boolean;
  onSyncSize?: () => void;
  /** Only offered for a pod that runs and has no autopilot yet. */
  onStartAutopilot?: () => void;
  /**
   * Left out counts as not ready: onStartAutopilot alone shows no button.
   */
  isPodReady?: boolean;
  /**
   * Left out counts as having none, so it doesn't hold the button back.
   */
  hasAutopilot?: boolean;
  onSplitRight?: () => void;
  onSplitDown?: () => void;
  onPopout?: () => void;
  onMaximize: () => void;
  onClose?: () => void;
}

export function HeaderActions({
  isPodReady,
  isMaximized,
  hasAutopilot,
  onSyncSize,
  onStartAutopilot,
  onSplitRight,
  onSplitDown,
  onPopout,
  onMaximize,
  onClose,
}: HeaderActionsProps) {
  return (
    <>
      {onSyncSize && <PaneIconButton title="Sync terminal size" icon={<Scaling />} onClick={onSyncSize} />}
      {onStartAutopilot && !hasAutopilot && isPodReady && (
        <PaneIconButton
          title="Start Autopilot Mode"
          icon={<Bot />}
          hoverColor="hover:text-primary"
          onClick={onStartAutopilot}
        />
      )}
      {onSplitRight && <PaneIconButton title="Split Right" icon={<PanelRight />} onClick={onSplitRight} />}
      {onSplitDown && <PaneIconButton title="Split Down" icon={<PanelBottom />} onClick={onSplitDown} />}
      {onPopout && <PaneIconButton title="Popout" icon={<ExternalLink />} onClick={onPopout} />}
      <PaneIconButton
        title={isMaximized ? 'Restore' : 'Maximize'}
        icon={isMaximized ? <Minimize2 /> : <Maximize2 />}
        onClick={onMaximize}
      />
      {onClose && (
        <PaneIconButton title="Close" icon={<X />} hoverColor="hover:text-destructive" onClick={onClose} />
      )}
    </>
  );
}
