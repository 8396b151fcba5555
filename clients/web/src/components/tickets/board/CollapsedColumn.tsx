// The "Done" column when it is collapsed. Cards can still be dropped on it.
import { useDroppable } from '@dnd-kit/core';
import { ChevronRight } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { KanbanColumn } from '../ticket-looks.ts';

/**
 * Draws a column as one narrow button that shows its colour, title and total, and expands it when
 * pressed. The whole button is also the drop target, and `highlighted` comes from the board while
 * a card is over it.
 */
export interface CollapsedColumnProps {
  column: KanbanColumn;
  /**
   * The board passes 0 here until it has the totals.
   */
  total: number;
  highlighted: boolean;
  onExpand: () => void;
}

export function CollapsedColumn({ column, total, highlighted, onExpand }: CollapsedColumnProps) {
  const t = useTranslations();
  // The board's drop handler takes this id as the ticket's new status. DroppableColumn registers
  // the same id, so just one of the two may be mounted for a status.
  const { setNodeRef } = useDroppable({ id: column.status });
  return (
    <button
      ref={setNodeRef}
      type="button"
      aria-expanded={false}
      onClick={onExpand}
      className={cn(
        'focus-ring-inset flex h-full w-16 shrink-0 cursor-default flex-col items-center gap-3 overflow-hidden rounded-md border bg-chrome hover:bg-accent',
        highlighted && 'bg-primary/5 ring-2 ring-ring',
      )}
    >
      <span className={cn('h-0.5 w-full shrink-0', column.color)} />
      <span className={cn('size-2.5 rounded-full', column.color)} />
      <span className="font-semibold [writing-mode:vertical-rl]">{t(column.labelKey)}</span>
      <span className="font-mono text-muted-foreground text-xs tabular-nums">{total}</span>
      <ChevronRight className="size-4 text-muted-foreground" />
    </button>
  );
}
