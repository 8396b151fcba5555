// The header of a terminal pane. Dragged out of the window it takes its pod into a window of its own; in a pop-out,
// which has no pane to leave, it moves the window.
import type { DragEvent } from 'react';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import type { RelayStatus } from '@/lib/relay/relay-types.ts';
import { isOutsideCurrentWindow } from '@/lib/window/windowing.ts';
import { HeaderActions, type HeaderActionsProps } from './HeaderActions.tsx';
import { PaneHeader } from './PaneHeader.tsx';

export interface TerminalPaneHeaderProps extends HeaderActionsProps {
  podKey: string;
  connectionStatus: RelayStatus;
  isRunnerDisconnected: boolean;
}

function dotOf(status: RelayStatus, isRunnerDisconnected: boolean): { dotClass: string; dotLabel: string } {
  if (isRunnerDisconnected) return { dotClass: 'bg-(--destructive)', dotLabel: 'Runner disconnected' };
  switch (status) {
    case 'connected':
      return { dotClass: 'bg-success', dotLabel: 'Connected' };
    case 'connecting':
      return { dotClass: 'animate-pulse bg-warning', dotLabel: 'Connecting' };
    case 'error':
      return { dotClass: 'bg-(--destructive)', dotLabel: 'Connection failed' };
    default:
      return { dotClass: 'bg-boundary', dotLabel: 'Disconnected' };
  }
}

/** Whether a drag ended over the desktop. Systems that don't tell where it ended report the corner of the screen. */
function isDroppedOutside({ screenX, screenY }: DragEvent): boolean {
  return (screenX !== 0 || screenY !== 0) && isOutsideCurrentWindow(screenX, screenY);
}

export function TerminalPaneHeader({
  podKey,
  connectionStatus,
  isRunnerDisconnected,
  ...actions
}: TerminalPaneHeaderProps) {
  const { onPopout, onClose } = actions;
  const dragProps = onPopout &&
    onClose && {
      draggable: true,
      onDragStart: (event: DragEvent) => {
        event.dataTransfer.effectAllowed = 'move';
        event.dataTransfer.setData('text/plain', podKey);
      },
      onDragEnd: (event: DragEvent) => {
        if (!isDroppedOutside(event)) return;
        onPopout();
        onClose();
      },
    };
  return (
    <PaneHeader
      podKey={podKey}
      {...dotOf(connectionStatus, isRunnerDisconnected)}
      dragProps={dragProps}
      className={dragProps ? undefined : 'drag-region'}
      aria-label={`Terminal ${getShortPodKey(podKey)}`}
    >
      <HeaderActions {...actions} />
    </PaneHeader>
  );
}
