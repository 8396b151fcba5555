// Keeps the canvas stable while the mesh changes: groups that the user has not moved stay where they are when another one is
// moved, and unchanged nodes keep their identity, so that they are not rendered again.
import type { CachedMeshNode, CachedMeshTopology } from '@corvantile/state/mesh/mesh-records.ts';
import { sameRecord } from '@corvantile/state/records/same-record.ts';
import type { NodePosition } from '@/lib/mesh/mesh-store.ts';
import {
  calcGroupSize,
  calculateGroupedLayout,
  groupId,
  groupPodsByRunner,
  type MeshCanvasNode,
  type MeshLayout,
  type Positions,
} from './mesh-layout.ts';

export interface Box extends NodePosition {
  width: number;
  height: number;
}

const overlap = (a: Box, b: Box) =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;

/**
 * The fixed positions for a new layout: those that the user chose, and as soon as there is one, the present positions of the
 * other groups (`shown`), unless two groups have grown into each other. Until then, only the grid decides.
 */
export function heldPositions(
  pods: readonly CachedMeshNode[],
  chosen: Positions,
  shown: Readonly<Record<string, Box>>,
): Positions {
  const groups = [...groupPodsByRunner(pods)].map(([runnerId, { length }]) => {
    const id = groupId(runnerId);
    const position = chosen[id] ?? shown[id];
    const before = shown[id] && { ...shown[id], ...chosen[id] };
    return { id, before, box: position && { ...position, ...calcGroupSize(length) } };
  });
  const held = groups.filter(({ id }) => chosen[id]);
  if (held.length === 0) return chosen;
  for (const group of groups) {
    const { box, before } = group;
    if (!box || held.includes(group)) continue;
    const isPushed = held.some(
      (other) => overlap(box, other.box!) && !(before && other.before && overlap(before, other.before)),
    );
    if (!isPushed) held.push(group);
  }
  return { ...chosen, ...Object.fromEntries(held.map(({ id, box }) => [id, { x: box!.x, y: box!.y }])) };
}

/** The last positions of the groups, also while another page is open. */
let shownGroups: Readonly<Record<string, Box>> = {};

export function layoutOf({ nodes, edges, runners }: CachedMeshTopology, chosen: Positions): MeshLayout {
  const layout = calculateGroupedLayout(nodes, edges, runners, heldPositions(nodes, chosen, shownGroups));
  shownGroups = Object.fromEntries(
    layout.nodes
      .filter(({ type }) => type === 'runnerGroup')
      .map(({ id, position, width = 0, height = 0 }) => [id, { ...position, width, height }]),
  );
  return layout;
}

/** The new nodes; unchanged ones keep their former object. */
export function renewNodes(
  drawn: readonly MeshCanvasNode[],
  fresh: readonly MeshCanvasNode[],
  selected: string | null,
): MeshCanvasNode[] {
  const known = new Map(drawn.map((node) => [node.id, node]));
  return fresh.map((node) => {
    const old = known.get(node.id);
    const next = {
      ...old,
      ...node,
      selected: node.id === selected,
      // The user is dragging it just now.
      ...(old?.dragging && { position: old.position }),
    } as MeshCanvasNode;
    return old && sameRecord(old, next) ? old : next;
  });
}
