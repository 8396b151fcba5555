// The header of a terminal pane. Dragged out of the window it takes its pod into a window of its own; in a pop-out,
// which has no pane to leave, it moves the window.
import type { DragEvent } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import type { RelayStatus } from '@/lib/relay/relay-types.ts';
import { isOutsideCurrentWindow } from '@/lib/window/windowing.ts';
import { HeaderActions, type HeaderActionsProps } from './HeaderActions.tsx';
import { PaneHeader } from './PaneHeader.tsx';

export interface TerminalPaneHeaderProps extends HeaderActionsProps {
  podKey: string;
  connectionStatus: RelayStatus;
  isRunnerDisconnected: boolean;
  /** Moves the pod into a window of its own. */
  onMoveOut?: () => void;
}

const DOTS = {
  connected: 'bg-success',
  connecting: 'animate-pulse bg-warning',
  error: 'bg-(--destructive)',
  disconnected: 'bg-boundary',
} as const;

/** Whether a drag ended over the desktop. Systems that don't tell where it ended report the corner of the screen. */
function isDroppedOutside({ screenX, screenY }: DragEvent): boolean {
  return (screenX !== 0 || screenY !== 0) && isOutsideCurrentWindow(screenX, screenY);
}

export function TerminalPaneHeader({
  podKey,
  connectionStatus,
  isRunnerDisconnected,
  onMoveOut,
  ...actions
}: TerminalPaneHeaderProps) {
  const t = useTranslations('relayStatus');
  const shown = connectionStatus === 'none' ? 'disconnected' : connectionStatus;
  const dragProps = onMoveOut && {
    draggable: true,
    onDragStart: (event: DragEvent) => {
      event.dataTransfer.effectAllowed = 'move';
      event.dataTransfer.setData('text/plain', podKey);
    },
    onDragEnd: (event: DragEvent) => {
      if (isDroppedOutside(event)) onMoveOut();
    },
  };
  return (
    <PaneHeader
      podKey={podKey}
      dotClass={DOTS[isRunnerDisconnected ? 'error' : shown]}
      dotLabel={isRunnerDisconnected ? `${t('runner')}: ${t('disconnected')}` : t(shown)}
      dragProps={dragProps}
      className={dragProps ? undefined : 'drag-region'}
      aria-label={`Terminal ${getShortPodKey(podKey)}`}
    >
      <HeaderActions {...actions} />
    </PaneHeader>
  );
}
