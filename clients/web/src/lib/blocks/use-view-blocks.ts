// The blocks that a database view lists, as they are now. It is the same list until one of them changes, comes or goes,
// however much is written elsewhere.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { useMemo } from 'react';
import { blocksOfType } from './blocks-of-type.ts';
import { readBlocks } from './read-blocks.ts';
import { useFromBlocks } from './use-blocks.ts';
import { queryBlocks, typesOfView, type ViewQuery } from './view-query.ts';

function liveQuery(view: ViewQuery, workspaceId: string, usedId?: string): () => readonly Block[] {
  const types = [...typesOfView(view)];
  /** All that the filters look at, by type. */
  let looked: readonly (readonly Block[])[] | undefined;
  let found: readonly Block[] = [];
  return () => {
    const next = types.map(blocksOfType);
    if (looked && next.every((list, index) => list === looked![index])) return found;
    looked = next;
    // Blocks of several types stand among each other.
    const blocks = next.length === 1 ? next[0]! : Object.values(readBlocks());
    found = queryBlocks(blocks, view, workspaceId, usedId);
    return found;
  };
}

/** `usedId`: the block of the view that somebody works in. It stays, also while what they write passes no filter. */
export function useViewBlocks(view: ViewQuery, workspaceId: string, usedId?: string): readonly Block[] {
  const { sourceType, sourceTypes, filters, sort } = view;
  const staying = filters.length > 0 ? usedId : undefined;
  const read = useMemo(
    () => liveQuery({ sourceType, sourceTypes, filters, sort }, workspaceId, staying),
    [sourceType, sourceTypes, filters, sort, workspaceId, staying],
  );
  return useFromBlocks(read);
}
