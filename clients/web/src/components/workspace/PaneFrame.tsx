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
  children: ReactNode;
}

export function PaneFrame({ paneId, isActive, isMaximized = false, className, children }: PaneFrameProps) {
  const activate = () => useWorkspaceStore.getState().setActivePane(paneId);
  return (
    <section
      data-pane={paneId}
      // Not "click": a press that becomes a selection in the terminal counts as well.
      onPointerDown={isActive ? undefined : activate}
      className={cn(
        'flex h-full min-h-0 min-w-0 flex-col overflow-hidden rounded-md border bg-background',
        isActive && 'border-primary',
        isMaximized && 'fixed inset-4 z-40 h-auto shadow-dialog',
        className,
      )}
    >
      {children}
    </section>
  );
}
