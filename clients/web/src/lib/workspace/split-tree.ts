// How the workspace's panes share the window: a tree of splits whose leaves are panes.
// Every function gives a new tree along the changed path and leaves the one it was given alone.

export type SplitDirection = 'horizontal' | 'vertical';

export interface SplitLeaf {
  type: 'leaf';
  id: string;
  paneId: string;
}

export interface SplitBranch {
  type: 'split';
  id: string;
  /** "horizontal" places the children side by side, "vertical" stacks them. */
  direction: SplitDirection;
  children: SplitTreeNode[];
  /** One share a child, in percent; they sum to 100. */
  sizes: number[];
}

export type SplitTreeNode = SplitLeaf | SplitBranch;

export const generatePaneId = (): string => `pane-${crypto.randomUUID()}`;
export const generateNodeId = (): string => `node-${crypto.randomUUID()}`;

export function findLeafByPaneId(tree: SplitTreeNode, paneId: string): SplitLeaf | undefined {
  if (tree.type === 'leaf') return tree.paneId === paneId ? tree : undefined;
  for (const child of tree.children) {
    const found = findLeafByPaneId(child, paneId);
    if (found) return found;
  }
  return undefined;
}

/** The split that has the node as a direct child; undefined for the root and for unknown nodes. */
export function findParentSplit(tree: SplitTreeNode, nodeId: string): SplitBranch | undefined {
  if (tree.type === 'leaf') return undefined;
  if (tree.children.some((child) => child.id === nodeId)) return tree;
  for (const child of tree.children) {
    const found = findParentSplit(child, nodeId);
    if (found) return found;
  }
  return undefined;
}

function changeNode(
  tree: SplitTreeNode,
  nodeId: string,
  change: (node: SplitTreeNode) => SplitTreeNode,
): SplitTreeNode {
  if (tree.id === nodeId) return change(tree);
  if (tree.type === 'leaf') return tree;
  const children = tree.children.map((child) => changeNode(child, nodeId, change));
  return children.every((child, index) => child === tree.children[index]) ? tree : { ...tree, children };
}

export function replaceNode(tree: SplitTreeNode, nodeId: string, replacement: SplitTreeNode): SplitTreeNode {
  return changeNode(tree, nodeId, () => replacement);
}

/** Sizes for another number of children are ignored: a pane was opened or closed during the drag. */
export function updateSizes(tree: SplitTreeNode, splitId: string, sizes: number[]): SplitTreeNode {
  return changeNode(tree, splitId, (node) =>
    node.type === 'split' && node.children.length === sizes.length ? { ...node, sizes } : node,
  );
}

/** Puts a child behind the one at `index`; `sizes` has one entry a child after that. */
export function insertChildAt(
  tree: SplitTreeNode,
  splitId: string,
  child: SplitTreeNode,
  index: number,
  sizes: number[],
): SplitTreeNode {
  return changeNode(tree, splitId, (node) =>
    node.type === 'split' ? { ...node, children: node.children.toSpliced(index + 1, 0, child), sizes } : node,
  );
}

const splitInHalf = (
  direction: SplitDirection,
  first: SplitTreeNode,
  second: SplitTreeNode,
): SplitBranch => ({
  type: 'split',
  id: generateNodeId(),
  direction,
  children: [first, second],
  sizes: [50, 50],
});

/** A new pane goes behind the active one, and all panes of that split become equal; else beside the whole tree. */
export function addPaneToTree(
  tree: SplitTreeNode,
  newLeaf: SplitLeaf,
  activePaneId: string | null,
): SplitTreeNode {
  const active = activePaneId === null ? undefined : findLeafByPaneId(tree, activePaneId);
  const parent = active && findParentSplit(tree, active.id);
  if (!active || !parent) return splitInHalf('horizontal', tree, newLeaf);
  const count = parent.children.length + 1;
  return insertChildAt(
    tree,
    parent.id,
    newLeaf,
    parent.children.findIndex((child) => child.id === active.id),
    Array<number>(count).fill(100 / count),
  );
}

/** Halves a pane's share: in place when its split runs that way already, else in a split of its own. */
export function splitLeafInTree(
  tree: SplitTreeNode,
  leaf: SplitLeaf,
  newLeaf: SplitLeaf,
  direction: SplitDirection,
): SplitTreeNode {
  const parent = findParentSplit(tree, leaf.id);
  if (parent?.direction !== direction) {
    return replaceNode(tree, leaf.id, splitInHalf(direction, { ...leaf }, newLeaf));
  }
  const index = parent.children.findIndex((child) => child.id === leaf.id);
  const half = (parent.sizes[index] ?? 0) / 2;
  return insertChildAt(tree, parent.id, newLeaf, index, parent.sizes.toSpliced(index, 1, half, half));
}

/** The tree without a leaf: splits left with one child give way to it, the others' shares grow to 100 again. */
export function removeLeaf(tree: SplitTreeNode, leafId: string): SplitTreeNode | null {
  if (tree.type === 'leaf') return tree.id === leafId ? null : tree;
  const kept: { node: SplitTreeNode; size: number }[] = [];
  tree.children.forEach((child, index) => {
    const node = removeLeaf(child, leafId);
    if (node) kept.push({ node, size: tree.sizes[index] ?? 0 });
  });
  const [first] = kept;
  if (!first) return null;
  if (kept.length === 1) return first.node;
  if (kept.length === tree.children.length && kept.every(({ node }, i) => node === tree.children[i]))
    return tree;
  const total = kept.reduce((sum, { size }) => sum + size, 0);
  return {
    ...tree,
    children: kept.map(({ node }) => node),
    sizes: kept.map(({ size }) => (total > 0 ? (size * 100) / total : 100 / kept.length)),
  };
}
