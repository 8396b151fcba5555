// A live view of a workspace's blocks, in one of six layouts.

import { type ComponentType, useMemo, useState } from 'react';
import { editedBlockId, elementIdOf } from '@/lib/blocks/block-element.ts';
import { useViewBlocks } from '@/lib/blocks/use-view-blocks.ts';
import { readViewData } from '@/lib/blocks/view-query.ts';
import { BlockNotice } from '../BlockNotice.tsx';
import { RepeatedBlocks } from '../layout/repeated-blocks.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { GalleryView } from './GalleryView.tsx';
import { KanbanView } from './KanbanView.tsx';
import { TreeView, ViewListFallback } from './listed-views.tsx';
import { TableView } from './TableView.tsx';
import { TimelineView } from './TimelineView.tsx';
import type { LayoutProps } from './ViewFrame.tsx';

/**
 * Reads the settings of a view from its block, finds the blocks that belong to it and hands both
 * to the layout component registered under the view's layout name. The id of the block being
 * edited flows back from the focus handlers into `useViewBlocks`, so the query knows which item
 * the user is working on.
 */
const LAYOUTS = new Map<string, ComponentType<LayoutProps>>([
  ['kanban', KanbanView],
  ['table', TableView],
  ['timeline', TimelineView],
  ['tree', TreeView],
  ['gallery', GalleryView],
]);

export function ViewRenderer({ block }: BlockRendererProps) {
  const view = useMemo(() => readViewData(block.data), [block.data]);
  const [editedId, setEditedId] = useState<string>();
  // Runs even if the view turns out to be incomplete, because hooks mustn't be called after a
  // conditional return.
  const items = useViewBlocks(view, block.workspace_id, editedId);
  if (!view.sourceType || !view.layout)
    return <BlockNotice>View block is missing required data fields (source_type, layout).</BlockNotice>;
  const Layout = LAYOUTS.get(view.layout) ?? ViewListFallback;
  return (
    <RepeatedBlocks by={`view “${view.title || view.sourceType}”`}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: follows the focus of what is in it */}
      <div
        id={elementIdOf(block.id)}
        onFocus={({ target }) => setEditedId(editedBlockId(target))}
        onBlur={({ currentTarget, relatedTarget }) => {
          // Blur events bubble, so this also runs when the focus moves within the view; the id is
          // then kept. If the focus goes nowhere, `relatedTarget` is null and the id is cleared.
          if (!currentTarget.contains(relatedTarget)) setEditedId(undefined);
        }}
      >
        <Layout block={block} view={view} items={items} />
      </div>
    </RepeatedBlocks>
  );
}
