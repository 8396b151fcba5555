// The frame of a pane that shows one pod: marks the active pane, makes a pane active when the user clicks or types in it,
// and fills the window while the pane is maximized.
import type { ReactNode, SyntheticEvent } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { fieldThatKeepsKeys } from '@/lib/focus/writing.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { focusPaneContent, useHeaderKey } from './pane-focus.ts';

export interface PaneFrameProps {
  paneId: string;
  isActive: boolean;
  isMaximized?: boolean;
  className?: string;
  children: ReactNode;
}

/** React also passes on events of the pane's dialogs, which are outside the pane on the page. */
const isInside = ({ currentTarget, target }: SyntheticEvent) =>
  target instanceof Node && currentTarget.contains(target);

/** After a click: no control has the focus, and no text is selected that the user may want to copy. */
function isIdle(): boolean {
  const isNowhere = document.activeElement?.matches('body, section') ?? true;
  return isNowhere && document.getSelection()?.type !== 'Range';
}

/** After a click on a button: the message field of a channel below still has the focus, and the user is done there. */
function comesFromOutside({ target }: SyntheticEvent): boolean {
  const field = fieldThatKeepsKeys();
  const isInHeader = target instanceof Element && target.closest('[data-pane-header]') !== null;
  return field !== undefined && !field.closest('[data-pane]') && !isInHeader;
}

export function PaneFrame({ paneId, isActive, isMaximized = false, className, children }: PaneFrameProps) {
  useHeaderKey(isActive);
  const activate = () => useWorkspaceStore.getState().setActivePane(paneId);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: with the keyboard people reach the pane's own controls
    // biome-ignore lint/a11y/noStaticElementInteractions: for the same reason
    <section
      data-pane={paneId}
      aria-current={isActive}
      onClick={(event) => {
        if (!isInside(event)) return;
        if (!isActive) activate();
        else if (isIdle() || comesFromOutside(event)) focusPaneContent(event.currentTarget);
      }}
      onFocus={(event) => {
        if (!isActive && isInside(event) && !event.target.closest('[data-pane-header]')) activate();
      }}
      className={cn(
        '@container flex h-full min-h-0 min-w-0 flex-col overflow-hidden rounded-md border bg-background',
        isActive && 'border-primary',
        // The margin around it is its border, so that nothing of the page shows there or can be clicked.
        isMaximized &&
          'fixed inset-0 z-40 h-auto rounded-[22px] border-16 border-chrome outline outline-primary -outline-offset-16',
        className,
      )}
    >
      {children}
    </section>
  );
}
