// The board layout: a column for each value of a field.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { memo, useMemo } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { displayValue, groupBlocks, type KanbanColumn, orderedColumns } from '@/lib/blocks/kanban-columns.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { useBlockTypeSpec } from '@/lib/blocks/use-record-types.ts';
import { BlockRenderer } from '../BlockRenderer.tsx';
import { blockCard } from '../layout/narrow-place.ts';
import { useFocusAfterMove } from '../use-focus-after-move.ts';
import { FirstItems } from './FirstItems.tsx';
import { type LayoutProps, ViewFrame } from './ViewFrame.tsx';

/**
 * Groups the items by one field, `status` unless the view names another, and draws a column for
 * each entry that `orderedColumns` returns. A column's `key` finds its items, label and colour,
 * while its `value` is what a block added there gets in the field. Cards receive only an id, from
 * which `BlockRenderer` draws the block.
 */
const NONE: readonly Block[] = [];

export function KanbanView({ block, view, items }: LayoutProps) {
  const { sourceType, columnOrder, groupBy: groupKey = 'status' } = view;
  const spec = useBlockTypeSpec(block.workspace_id, sourceType);
  const groups = useMemo(() => groupBlocks(items, groupKey), [items, groupKey]);
  // A column may come without a group in `groups`. It then gets `NONE`, which is the same array on
  // every render.
  const columns = orderedColumns(groups.keys(), { groupKey, columnOrder, spec });
  const { addChild } = useBlockEdits(block);
  const add = (value: unknown) => {
    // The grouped field comes last so that it wins over the empty title: on a board grouped by
    // `title`, the new block gets the column's value as its title.
    const id = addChild(sourceType, { title: '', [groupKey]: value });
    // The cards don't focus themselves when added, so the focus is requested through the store.
    // `FirstItems` gets no `added` here and goes by the store's pending focus instead.
    useBlockstoreStore.getState().actions.requestFocus(id);
  };
  return (
    <ViewFrame view={view} layout={`kanban by ${groupKey}`} items={items}>
      <div className="flex items-start gap-2 overflow-x-auto pb-2">
        {columns.map((column) => (
          <Column
            key={column.key}
            column={column}
            items={groups.get(column.key) ?? NONE}
            groupKey={groupKey}
            onAdd={add}
          />
        ))}
      </div>
    </ViewFrame>
  );
}

/**
 * Looked up by the exact column key. A key that isn't listed, such as `blocked`, gets the muted
 * colour.
 */
const STATE_COLORS = new Map([
  ['todo', 'text-foreground'],
  ['in_progress', 'text-warning'],
  ['done', 'text-success'],
]);

interface ColumnProps {
  column: KanbanColumn;
  items: readonly Block[];
  groupKey: string;
  onAdd: (value: unknown) => void;
}

/**
 * The header counts all items of the column, not just the rendered ones: with 120 items it says
 * 120 while `FirstItems` starts with 50 cards.
 */
function Column({ column, items, groupKey, onAdd }: ColumnProps) {
  const name = displayValue(column.key);
  return (
    <section aria-label={name} className="min-w-52 flex-1 rounded-md bg-muted/60 p-2">
      <header className="mb-2 flex items-center justify-between gap-2 text-xs">
        <h4 className={cn('truncate font-medium', STATE_COLORS.get(column.key) ?? 'text-muted-foreground')}>
          {name}
        </h4>
        <span className="text-muted-foreground tabular-nums">{items.length}</span>
      </header>
      <FirstItems items={items}>{(shown) => shown.map(({ id }) => <Card key={id} id={id} />)}</FirstItems>
      <button
        type="button"
        onClick={() => onAdd(column.value)}
        className="focus-ring h-7 w-full truncate rounded-sm px-2 text-left text-muted-foreground text-xs hover:bg-accent hover:text-foreground"
      >
        + {groupKey}:{name}
      </button>
    </section>
  );
}

/**
 * React doesn't move an element between parents, so a block whose grouped field changes gets a new
 * card in the other column. The ref from `useFocusAfterMove` is therefore attached to every card.
 */
const Card = memo(function Card({ id }: { id: string }) {
  return (
    <div
      ref={useFocusAfterMove(id)}
      {...blockCard}
      className="mb-2 rounded-md border bg-background px-2 py-1"
    >
      <BlockRenderer id={id} depth={1} />
    </div>
  );
});
