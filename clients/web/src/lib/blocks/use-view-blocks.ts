// The blocks that a database view lists, as they are now. Several views of one page share the scan of all blocks.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { useMemo } from 'react';
import { useBlocks } from './use-blocks.ts';
import { queryBlocks, type ViewQuery } from './view-query.ts';

export function useViewBlocks(view: ViewQuery, workspaceId: string): readonly Block[] {
  const blocks = useBlocks();
  const { sourceType, sourceTypes, filters, sort } = view;
  return useMemo(
    () => queryBlocks(Object.values(blocks), { sourceType, sourceTypes, filters, sort }, workspaceId),
    [blocks, sourceType, sourceTypes, filters, sort, workspaceId],
  );
}
