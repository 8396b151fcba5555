// Blocks side by side: a list of columns, each with its own blocks.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { readBlock, readNestChildren, readRef } from '@/lib/blocks/read-blocks.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { useBlock, useFromBlocks, useNestChildren } from '@/lib/blocks/use-blocks.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { NestChildren } from '../BlockRenderer.tsx';
import { InsideBlock } from '../InsideBlock.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { columnSize } from './column-size.ts';
import { narrowPlace } from './narrow-place.ts';

/** The ids of the columns; other children are not drawn. Joined to one string, which React can compare. */
function columnsOf(listId: string): string {
  // A ref that can't be read gets an empty id, so that the lookup does not throw.
  const children = readNestChildren(listId).map((refId) => readRef(refId)?.to_id ?? '');
  // Joining with a space relies on ids that contain none, as the list is split at spaces again
  // when it is drawn.
  return children.filter((id) => readBlock(id)?.type === 'column').join(' ');
}

export function ColumnListRenderer({ block, depth }: BlockRendererProps) {
  const { addChild } = useBlockEdits(block);
  // Splitting an empty string gives a list with one empty string, so without the filter an empty
  // column list would draw a slot for a column that does not exist.
  const columns = useFromBlocks(() => columnsOf(block.id))
    .split(' ')
    .filter(Boolean);
  return (
    <BlockChrome block={block}>
      <div className="my-1 flex @max-[600px]/page:flex-wrap items-stretch gap-2">
        {columns.map((id) => (
          <ColumnSlot key={id} id={id} depth={depth} count={columns.length} />
        ))}
        <button
          type="button"
          onClick={() => addChild('column', {}, '')}
          className="focus-ring min-h-12 shrink-0 rounded-md border border-dashed px-2 text-muted-foreground text-xs hover:bg-accent hover:text-foreground"
        >
          + column
        </button>
      </div>
    </BlockChrome>
  );
}

/**
 * A component of its own, because each column needs its own `useBlock` and hooks can't be called
 * in a loop of varying length. `count` is the number of columns in the list; together with the
 * stored width it determines the size, so adding a column affects its neighbours too.
 */
function ColumnSlot({ id, depth, count }: { id: string; depth: number; count: number }) {
  const column = useBlock(id);
  // The list of ids and the block are read separately, so a column without a block is skipped.
  if (!column) return null;
  return (
    <InsideBlock id={id}>
      <ColumnBox column={column} depth={depth} style={columnSize(column.data.width, count)} />
    </InsideBlock>
  );
}

/** A column outside a column list. */
export function ColumnRenderer({ block, depth }: BlockRendererProps) {
  // There are no neighbours to share the width with, so no style is passed and the stored width is
  // not used.
  return <ColumnBox column={block} depth={depth} />;
}

/**
 * Shared by both kinds of column. It draws the children one level deeper than the column itself,
 * and `style` is set only inside a column list.
 */
function ColumnBox({ column, depth, style }: { column: Block; depth: number; style?: { flex: string } }) {
  const { addFirst } = useBlockEdits(column);
  // Counts the children, whatever they contain. Once a click has added a paragraph, even one with
  // no text, the button gives way to the list of children.
  const isEmpty = useNestChildren(column.id).length === 0;
  return (
    <div
      {...narrowPlace}
      style={style}
      className="min-h-12 min-w-0 @max-[600px]/page:min-w-36 rounded-md border px-3 py-1"
    >
      {isEmpty ? (
        // Looks like an empty box. A click adds a paragraph to write in.
        <button
          type="button"
          aria-label="Write in this column"
          onClick={() => addFirst('paragraph', { text: '' }, '')}
          className="focus-ring size-full cursor-text rounded-sm"
        />
      ) : (
        <NestChildren parentId={column.id} depth={depth + 1} />
      )}
    </div>
  );
}
