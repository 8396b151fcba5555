// Draws a block by its id, with its children. These two components call each other down to the last block of a page.

import { memo, useCallback } from 'react';
import { readBlock, readRef } from '@/lib/blocks/read-blocks.ts';
import { useBlock, useNestChildren } from '@/lib/blocks/use-blocks.ts';
import { useBlockTypeSpec } from '@/lib/blocks/use-record-types.ts';
import { BlockNotice } from './BlockNotice.tsx';
import { useIsInside } from './block-path.ts';
import { InsideBlock } from './InsideBlock.tsx';
import { type BlockRendererProps, rendererOf, rendererOfRecords } from './renderer-table.ts';
import { SortableNest } from './SortableNest.tsx';

/** Draws nothing for a block that isn't loaded, and doesn't load it. */
export const BlockRenderer = memo(function BlockRenderer({ id, depth = 0 }: { id: string; depth?: number }) {
  const block = useBlock(id);
  const isInsideItself = useIsInside(id);
  if (!block) return null;
  if (isInsideItself) return <BlockNotice>This block contains itself, so it ends here.</BlockNotice>;
  const Renderer = rendererOf(block.type) ?? DynamicRecord;
  return (
    <InsideBlock id={id}>
      <Renderer block={block} depth={depth} />
    </InsideBlock>
  );
});

/** A record of a type that the workspace defines. */
function DynamicRecord({ block, depth }: BlockRendererProps) {
  const spec = useBlockTypeSpec(block.workspace_id, block.type);
  const RecordRenderer = rendererOfRecords();
  if (spec?.columns?.length && RecordRenderer)
    return <RecordRenderer block={block} spec={spec} depth={depth} />;
  return (
    <BlockNotice>
      unknown block type <code className="font-mono">{block.type}</code>
    </BlockNotice>
  );
}

export interface NestChildrenProps {
  parentId: string;
  depth: number;
  /** See `SortableNest`. */
  isPage?: boolean;
}

/** The children of a block, which can be reordered by dragging. */
export function NestChildren({ parentId, depth, isPage }: NestChildrenProps) {
  const refIds = useNestChildren(parentId);
  const drawChild = useCallback((refId: number) => <ChildOf refId={refId} depth={depth + 1} />, [depth]);
  if (refIds.length === 0 || !readBlock(parentId)) return null;
  return (
    <SortableNest refIds={refIds} isPage={isPage}>
      {drawChild}
    </SortableNest>
  );
}

/** A reference points to the same block for as long as it exists. */
function ChildOf({ refId, depth }: { refId: number; depth: number }) {
  const childId = readRef(refId)?.to_id;
  return childId === undefined ? null : <BlockRenderer id={childId} depth={depth} />;
}
