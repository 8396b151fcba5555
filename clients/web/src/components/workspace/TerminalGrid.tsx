// All open pods of a wide window, each in its pane, with lines between them that can be dragged.
import { Plus, SquareTerminal } from 'lucide-react';
import { useMemo } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { layoutPanes } from '@/lib/workspace/pane-layout.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { LeafPane } from './LeafPane.tsx';
import { ResizeHandle } from './ResizeHandle.tsx';

/** What a workspace without a terminal shows. */
export function NoTerminals({ title, onAddNew }: { title: string; onAddNew?: () => void }) {
  return (
    <EmptyState
      size="full"
      className="h-full"
      icon={<SquareTerminal strokeWidth={1.5} />}
      title={title}
      description="Open a pod to start a terminal session"
      actions={
        onAddNew && (
          <Button onClick={onAddNew}>
            <Plus />
            Open Terminal
          </Button>
        )
      }
    />
  );
}

export interface TerminalGridProps {
  onPopout?: (paneId: string) => void;
  /**
   * Without it the empty state has no button.
   */
  onAddNew?: () => void;
  className?: string;
}

/**
 * Joins two parts of the store: the list of panes says which elements exist, the split tree says
 * where each one lies. Panes and handles are then siblings in one box, not nested like the tree,
 * so a new split doesn't move a terminal to another parent.
 */
export function TerminalGrid({ onPopout, onAddNew, className }: TerminalGridProps) {
  const panes = useWorkspaceStore((state) => state.panes);
  const tree = useWorkspaceStore((state) => state.splitTree);
  const activePane = useWorkspaceStore((state) => state.activePane);
  const removePane = useWorkspaceStore((state) => state.removePane);
  // Worked out again only when the store holds another tree object; without a tree the result is
  // falsy and the empty state is shown.
  const layout = useMemo(() => tree && layoutPanes(tree), [tree]);

  if (panes.length === 0 || !layout) return <NoTerminals title="No terminals open" onAddNew={onAddNew} />;
  // The inner relative box is what the percentages refer to, and what a resize handle measures as
  // its offset parent. A positioned element put between them would change how far a drag moves the
  // line.
  return (
    <div className={cn('h-full p-1', className)}>
      <div className="relative h-full">
        {/* In the order of the store: a pane that changes its place keeps its element, and with it its terminal. */}
        {panes.map(({ id }) => {
          const rect = layout.panes.find(({ leaf }) => leaf.paneId === id)?.rect;
          // A pane that the tree doesn't place is left out, as there is no rectangle to draw it
          // in.
          if (!rect) return null;
          const { left, top, width, height } = rect;
          return (
            <div
              key={id}
              className="absolute p-1"
              style={{ left: `${left}%`, top: `${top}%`, width: `${width}%`, height: `${height}%` }}
            >
              <LeafPane paneId={id} isActive={id === activePane} onClose={removePane} onPopout={onPopout} />
            </div>
          );
        })}
        {layout.separators.map((separator) => (
          <ResizeHandle key={`${separator.split.id} ${separator.index}`} separator={separator} />
        ))}
      </div>
    </div>
  );
}
