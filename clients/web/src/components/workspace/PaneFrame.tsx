// The frame of a pane that shows one pod: marks the active pane, makes a pane active by a click, and fills the window
// while the pane is maximized.
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

export interface PaneFrameProps {
  paneId: string;
  isActive: boolean;
  isMaximized?: boolean;
  className?: string;
  /** Gives the focus back after a click into the pane that would leave it to nothing. */
  focusContent?: () => void;
  children: ReactNode;
}

export function PaneFrame({
  paneId,
  isActive,
  isMaximized = false,
  className,
  focusContent,
  children,
}: PaneFrameProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: with the keyboard people reach the pane's own controls
    // biome-ignore lint/a11y/noStaticElementInteractions: for the same reason
    <section
      data-pane={paneId}
      aria-current={isActive}
      onClick={({ currentTarget, target }) => {
        // Clicks in the pane's dialogs arrive here too, though they happen in front of it.
        const isInside = target instanceof Node && currentTarget.contains(target);
        if (!isInside) return;
        if (!isActive) useWorkspaceStore.getState().setActivePane(paneId);
        else if (document.activeElement === document.body) focusContent?.();
      }}
      className={cn(
        '@container flex h-full min-h-0 min-w-0 flex-col overflow-hidden rounded-md border bg-background',
        isActive && 'border-primary',
        isMaximized && 'fixed inset-4 z-40 h-auto shadow-dialog',
        className,
      )}
    >
      {children}
    </section>
  );
}
