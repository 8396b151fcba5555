// The blocks that a database view lists. The list stays the same object until one of its blocks is added, removed or
// changed.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { useMemo } from 'react';
import { blocksOfType } from './blocks-of-type.ts';
import { readBlocks } from './read-blocks.ts';
import { useFromBlocks } from './use-blocks.ts';
import { queryBlocks, typesOfView, type ViewQuery } from './view-query.ts';

function liveQuery(view: ViewQuery, workspaceId: string, editedId?: string): () => readonly Block[] {
  const types = [...typesOfView(view)];
  /** All blocks of the view's types, before filtering. */
  let scanned: readonly (readonly Block[])[] | undefined;
  let found: readonly Block[] = [];
  return () => {
    const next = types.map(blocksOfType);
    if (scanned && next.every((list, index) => list === scanned![index])) return found;
    scanned = next;
    // Blocks of several types are listed in the order of the cache, not type by type.
    const blocks = next.length === 1 ? next[0]! : Object.values(readBlocks());
    found = queryBlocks(blocks, view, workspaceId, editedId);
    return found;
  };
}

/** `editedId` is the block that the user is editing. It stays in the list even if it no longer matches the filters. */
export function useViewBlocks(view: ViewQuery, workspaceId: string, editedId?: string): readonly Block[] {
  const { sourceType, sourceTypes, filters, sort } = view;
  const staying = filters.length > 0 ? editedId : undefined;
  const read = useMemo(
    () => liveQuery({ sourceType, sourceTypes, filters, sort }, workspaceId, staying),
    [sourceType, sourceTypes, filters, sort, workspaceId, staying],
  );
  return useFromBlocks(read);
}
