// The blocks that a database view lists, as they are now. It is the same list until one of them changes, comes or goes,
// however much is written elsewhere.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { useMemo } from 'react';
import { readBlocks, shownBlocks } from './read-blocks.ts';
import { useFromBlocks } from './use-blocks.ts';
import { isOfView, queryBlocks, type ViewQuery } from './view-query.ts';

function hasAll(blocks: ReadonlySet<Block>, wanted: Iterable<Block>): boolean {
  for (const block of wanted) if (!blocks.has(block)) return false;
  return true;
}

function liveQuery(view: ViewQuery, workspaceId: string): () => readonly Block[] {
  const isListed = isOfView(view, workspaceId);
  let seen: { blocks: object; version: number } | undefined;
  /** All that the filters look at. */
  let looked = new Set<Block>();
  let found: readonly Block[] = [];
  return () => {
    const blocks = shownBlocks();
    const { version } = blocks;
    if (seen?.blocks === blocks && seen.version === version) return found;
    const next = new Set<Block>();
    blocks.forEachBlock((block) => void (isListed(block) && next.add(block)));
    const isSame = seen !== undefined && next.size === looked.size && hasAll(looked, next);
    seen = { blocks, version };
    if (isSame) return found;
    looked = next;
    found = queryBlocks(Object.values(readBlocks()), view, workspaceId);
    return found;
  };
}

export function useViewBlocks(view: ViewQuery, workspaceId: string): readonly Block[] {
  const { sourceType, sourceTypes, filters, sort } = view;
  const read = useMemo(
    () => liveQuery({ sourceType, sourceTypes, filters, sort }, workspaceId),
    [sourceType, sourceTypes, filters, sort, workspaceId],
  );
  return useFromBlocks(read);
}
