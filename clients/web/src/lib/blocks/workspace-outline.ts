// What the side panel says about a workspace. It looks at all blocks, so it waits for a quiet moment and is the same
// object until it says something else.

import { useEffect, useState } from 'react';
import { subscribeToBlocks } from './block-subscriptions.ts';
import { buildPageTree, countByType, type PageTreeNode } from './page-tree.ts';
import { readBlock, readWorkspaces } from './read-blocks.ts';
import { readBlockTypeSpecs } from './use-record-types.ts';

export interface WorkspaceOutline {
  /** Nothing until the first of them is loaded, which leads to the others. */
  pages: readonly PageTreeNode[] | undefined;
  /** The record types with the number of their records. */
  types: readonly { key: string; count: number }[];
  triggers: number;
}

function readOutline(workspaceId: string): WorkspaceOutline | undefined {
  const workspace = readWorkspaces()[workspaceId];
  if (!workspace) return undefined;
  const counts = countByType(workspaceId);
  const rootId = workspace.root_block_id;
  return {
    pages: rootId && readBlock(rootId) ? buildPageTree(rootId) : undefined,
    types: [...readBlockTypeSpecs(workspaceId).keys()].map((key) => ({ key, count: counts.get(key) ?? 0 })),
    triggers: counts.get('trigger_def') ?? 0,
  };
}

const LONGEST_WAIT_MS = 500;

/** Nothing until the workspace is loaded. */
export function useWorkspaceOutline(workspaceId: string | null): WorkspaceOutline | undefined {
  const [outline, setOutline] = useState(() => (workspaceId ? readOutline(workspaceId) : undefined));
  useEffect(() => {
    let waiting: number | undefined;
    const read = () => {
      waiting = undefined;
      const next = workspaceId ? readOutline(workspaceId) : undefined;
      setOutline((current) => (JSON.stringify(current) === JSON.stringify(next) ? current : next));
    };
    read();
    const end = subscribeToBlocks(() => {
      waiting ??= requestIdleCallback(read, { timeout: LONGEST_WAIT_MS });
    });
    return () => {
      end();
      if (waiting !== undefined) cancelIdleCallback(waiting);
    };
  }, [workspaceId]);
  return outline;
}
