// The data of the side panel. It depends on all blocks, so it is computed while the window is idle, and stays the same
// object until its content changes.

import { useEffect, useState } from 'react';
import { subscribeToBlocks } from './block-subscriptions.ts';
import { buildPageTree, countByType, type PageTreeNode } from './page-tree.ts';
import { readBlock, readWorkspaces } from './read-blocks.ts';
import { readBlockTypeSpecs } from './use-record-types.ts';

export interface WorkspaceOutline {
  /** Undefined until the root is loaded. */
  pages: readonly PageTreeNode[] | undefined;
  /** The record types, each with its number of records. */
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

/** Undefined until the workspace is loaded. */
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
