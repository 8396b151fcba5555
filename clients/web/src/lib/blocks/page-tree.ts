// The pages of a workspace as a tree. It contains pages whose ancestors are all pages.

import { nestSiblingIDs } from './block-dispatcher.ts';
import { pageDisplayMeta } from './block-texts.ts';
import { readBlock, shownBlocks } from './read-blocks.ts';

export interface PageTreeNode {
  id: string;
  title: string;
  icon?: string;
  children: PageTreeNode[];
}

/** `above` holds the ancestors: a page that contains itself is not repeated. */
function buildOne(id: string, above: readonly string[]): PageTreeNode | undefined {
  const block = readBlock(id);
  if (block?.type !== 'page' || above.includes(id)) return undefined;
  return { id, ...pageDisplayMeta(block), children: childPages(id, [...above, id]) };
}

function childPages(parentId: string, above: readonly string[]): PageTreeNode[] {
  return [...new Set(nestSiblingIDs(parentId))].flatMap((id) => buildOne(id, above) ?? []);
}

/** A single tree if the root is a page, otherwise one for each page in it. */
export function buildPageTree(rootId: string): PageTreeNode[] {
  const root = readBlock(rootId);
  if (!root) return [];
  return root.type === 'page' ? [buildOne(rootId, [])!] : childPages(rootId, [rootId]);
}

/** The number of blocks of each type in a workspace. */
export function countByType(workspaceId: string): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  shownBlocks().forEachBlock(({ workspace_id, type }) => {
    if (workspace_id === workspaceId) counts.set(type, (counts.get(type) ?? 0) + 1);
  });
  return counts;
}

export const TYPE_COLORS = ['#8250DF', '#1A7F37', '#D29922', '#0969DA', '#CF222E', '#7C3AED'] as const;

/** A type always has the same colour. */
export function colorForType(typeKey: string): string {
  let hash = 0;
  for (let index = 0; index < typeKey.length; index++) {
    hash = (Math.imul(hash, 31) + typeKey.charCodeAt(index)) >>> 0;
  }
  return TYPE_COLORS[hash % TYPE_COLORS.length]!;
}
