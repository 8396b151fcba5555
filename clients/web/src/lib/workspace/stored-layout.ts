// Reads a stored layout, which may be damaged or from another version. Unusable parts are left out; every usable pane is
// shown.

import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import { addPaneToTree, generateNodeId, type SplitTreeNode } from './split-tree.ts';

export interface StoredPane {
  id: string;
  podKey: string;
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

export function readPanes(stored: unknown): StoredPane[] {
  const panes = new Map<string, StoredPane>();
  for (const pane of Array.isArray(stored) ? stored : []) {
    if (isJsonObject(pane) && isText(pane.id) && isText(pane.podKey))
      panes.set(pane.id, { id: pane.id, podKey: pane.podKey });
  }
  return [...panes.values()];
}

/** A window that shows a single pod has an active pane and no list of panes. */
export function readActivePane(stored: unknown, panes: readonly StoredPane[]): string | null {
  if (stored === null) return null;
  const isThere = isText(stored) && (panes.length === 0 || panes.some(({ id }) => id === stored));
  return isThere ? stored : (panes[0]?.id ?? null);
}

/** A tree with one leaf for each of the panes. Those that the stored one lacks stand beside the others. */
export function readSplitTree(stored: unknown, panes: readonly StoredPane[]): SplitTreeNode | null {
  const missing = new Set(panes.map(({ id }) => id));
  const tree = readNode(stored, missing);
  return panes.reduce<SplitTreeNode | null>((whole, { id }) => {
    if (!missing.has(id)) return whole;
    const leaf = { type: 'leaf', id: generateNodeId(), paneId: id } as const;
    return whole ? addPaneToTree(whole, leaf, null) : leaf;
  }, tree);
}

/** Takes from `missing` the panes that it places. */
function readNode(stored: unknown, missing: Set<string>): SplitTreeNode | null {
  if (!isJsonObject(stored)) return null;
  const { type, direction, sizes, paneId } = stored;
  const id = isText(stored.id) ? stored.id : generateNodeId();
  if (type === 'leaf') return isText(paneId) && missing.delete(paneId) ? { type, id, paneId } : null;
  if (type !== 'split' || !Array.isArray(stored.children)) return null;
  const children = stored.children.flatMap((child) => readNode(child, missing) ?? []);
  if (children.length < 2) return children[0] ?? null;
  return {
    type,
    id,
    direction: direction === 'vertical' ? 'vertical' : 'horizontal',
    children,
    sizes: areShares(sizes, children.length) ? sizes : children.map(() => 100 / children.length),
  };
}

function areShares(sizes: unknown, count: number): sizes is number[] {
  if (!Array.isArray(sizes) || sizes.length !== count) return false;
  const total = sizes.reduce((sum, size) => (size > 0 ? sum + size : Number.NaN), 0);
  return Math.abs(total - 100) < 1;
}
