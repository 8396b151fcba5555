// The layout of the mesh canvas: a group for each runner, its pods in two columns. Groups that the user has moved stay where
// they are; new ones come below them.
import type {
  CachedMeshEdge,
  CachedMeshNode,
  CachedMeshRunner,
} from '@corvantile/state/mesh/mesh-records.ts';
import type { Edge, Node } from '@xyflow/react';
import type { NodePosition } from '@/lib/mesh/mesh-store.ts';
import { meshPodName } from '../mesh-pods.ts';

/** Shows all pods; a few are drawn no larger than the texts around them. */
export const FIT = { maxZoom: 1 };

/**
 * The sizes feed both the group boxes and the pod positions inside them, so one changed value
 * moves everything together: two pods side by side need 20 + 200 + 20 + 200 + 20 = 460.
 */
export const POD_WIDTH = 200;
export const POD_HEIGHT = 160;
export const POD_GAP_X = 20;
export const POD_GAP_Y = 20;
export const PODS_PER_ROW = 2;
export const GROUP_PADDING_X = 20;
export const GROUP_PADDING_TOP = 50;
export const GROUP_PADDING_BOTTOM = 20;
export const GROUP_GAP = 40;
export const CANVAS_WIDTH = 1200;

export type PodCanvasNode = Node<{ pod: CachedMeshNode }, 'pod'>;
export type RunnerGroupCanvasNode = Node<
  { runnerNodeId: string; runnerStatus: string; podCount: number },
  'runnerGroup'
>;
export type MeshCanvasNode = PodCanvasNode | RunnerGroupCanvasNode;
export type BindingCanvasEdge = Edge<
  { status?: string; grantedScopes?: string[]; pendingScopes?: string[] },
  'binding'
>;

export interface MeshLayout {
  /** Each group comes before its pods. */
  nodes: MeshCanvasNode[];
  edges: BindingCanvasEdge[];
}

/**
 * One record holds both kinds of position: groups under their `groupId`, measured on the canvas,
 * and pods under their `pod_key`, measured from the corner of their group.
 */
export type Positions = Readonly<Record<string, NodePosition>>;
type PodsByRunner = ReadonlyMap<number, readonly CachedMeshNode[]>;

/** The position of the next group, and the height of its row so far. */
export interface GridCursor extends NodePosition {
  rowHeight: number;
}

/**
 * The same id names the node, its saved position and the `parentId` of its pods, so positions
 * saved under another format would no longer be found.
 */
export const groupId = (runnerId: number) => `runner-group-${runnerId}`;

/** Runners in the order of their first pod. */
export function groupPodsByRunner(pods: readonly CachedMeshNode[]): PodsByRunner {
  // A pod without a runner lands in group 0. The map keeps the order of insertion, which also
  // decides the order in which new groups fill the grid.
  return Map.groupBy(pods, (pod) => pod.runner_id || 0);
}

export function buildRunnerInfoMap(
  runners: readonly CachedMeshRunner[],
): ReadonlyMap<number, CachedMeshRunner> {
  return new Map(runners.map((runner) => [runner.id, runner]));
}

/**
 * Expects at least one pod, which grouping guarantees. Three pods make 2 rows and 2 columns: 40 +
 * 400 + 20 = 460 wide and 70 + 320 + 20 = 410 high. The overlap test in `heldPositions` relies on
 * the same sizes.
 */
export function calcGroupSize(podCount: number): { width: number; height: number } {
  const rows = Math.ceil(podCount / PODS_PER_ROW);
  const columns = Math.min(podCount, PODS_PER_ROW);
  return {
    width: 2 * GROUP_PADDING_X + columns * POD_WIDTH + (columns - 1) * POD_GAP_X,
    height: GROUP_PADDING_TOP + GROUP_PADDING_BOTTOM + rows * POD_HEIGHT + (rows - 1) * POD_GAP_Y,
  };
}

/**
 * New groups start at the left edge, below the lowest saved group. One of three pods saved at y
 * 100 ends at 510, so the grid starts at 550. Saved positions of runners that have no pods now are
 * ignored.
 */
export function computeGridStart(podsByRunner: PodsByRunner, saved: Positions): GridCursor {
  const bottoms = [...podsByRunner].flatMap(([runnerId, pods]) => {
    const place = saved[groupId(runnerId)];
    return place ? [place.y + calcGroupSize(pods.length).height + GROUP_GAP] : [];
  });
  // `Math.max()` without arguments is -Infinity, hence the check for an empty list.
  return { x: 0, y: bottoms.length > 0 ? Math.max(...bottoms) : 0, rowHeight: 0 };
}

/**
 * Places one group and hands back the cursor for the next. A group with a saved position returns
 * the cursor as it came, so it takes no room in the grid.
 */
export function layoutRunnerGroup(
  runnerId: number,
  pods: readonly CachedMeshNode[],
  runnerInfo: ReadonlyMap<number, CachedMeshRunner>,
  saved: Positions,
  cursor: GridCursor,
): { group: RunnerGroupCanvasNode; pods: PodCanvasNode[]; cursor: GridCursor } {
  const id = groupId(runnerId);
  const size = calcGroupSize(pods.length);
  let position = saved[id];
  let next = cursor;
  if (!position) {
    // The first group of a row is placed whatever its width. After groups 460 and 240 wide the
    // cursor is at x 780; another of 460 would end at 1240, past 1200, so it opens a new row at y
    // 0 + 410 + 40 = 450.
    const isFull = cursor.x > 0 && cursor.x + size.width > CANVAS_WIDTH;
    const { x, y, rowHeight } = isFull
      ? { x: 0, y: cursor.y + cursor.rowHeight + GROUP_GAP, rowHeight: 0 }
      : cursor;
    position = { x, y };
    // The tallest group of the row so far sets where the next row begins, so rows cannot run into
    // each other.
    next = { x: x + size.width + GROUP_GAP, y, rowHeight: Math.max(rowHeight, size.height) };
  }
  const first = pods[0];
  // The pods of a group share their runner, so the first one speaks for all. `||` also passes over
  // empty texts, down to the runner record and then the fixed words.
  const data = {
    runnerNodeId: first?.runner_node_id || `runner-${runnerId}`,
    runnerStatus: first?.runner_status || runnerInfo.get(runnerId)?.status || 'offline',
    podCount: pods.length,
  };
  return {
    group: { id, type: 'runnerGroup', position, ...size, data },
    pods: pods.map((pod, index) => podNode(pod, id, saved[pod.pod_key] ?? defaultPodPosition(index))),
    cursor: next,
  };
}

/** Within its group. */
function defaultPodPosition(index: number): NodePosition {
  // Index 2 is the first pod of the second row: x 20, y 50 + 160 + 20 = 230.
  return {
    x: GROUP_PADDING_X + (index % PODS_PER_ROW) * (POD_WIDTH + POD_GAP_X),
    y: GROUP_PADDING_TOP + Math.floor(index / PODS_PER_ROW) * (POD_HEIGHT + POD_GAP_Y),
  };
}

function podNode(pod: CachedMeshNode, parentId: string, position: NodePosition): PodCanvasNode {
  // With a `parentId`, React Flow reads the position relative to the group, and the extent keeps
  // the pod inside it while it is dragged.
  return {
    id: pod.pod_key,
    type: 'pod',
    position,
    parentId,
    extent: 'parent',
    draggable: true,
    data: { pod },
  };
}

export function calculateGroupedLayout(
  pods: readonly CachedMeshNode[],
  edges: readonly CachedMeshEdge[],
  runners: readonly CachedMeshRunner[],
  saved: Positions,
): MeshLayout {
  const podsByRunner = groupPodsByRunner(pods);
  const runnerInfo = buildRunnerInfoMap(runners);
  const nodes: MeshCanvasNode[] = [];
  let cursor = computeGridStart(podsByRunner, saved);
  for (const [runnerId, runnerPods] of podsByRunner) {
    // The cursor passes from one group to the next, so the groups have to be laid out one after
    // another, in map order.
    const laidOut = layoutRunnerGroup(runnerId, runnerPods, runnerInfo, saved, cursor);
    // React Flow needs a parent earlier in the list than its children.
    nodes.push(laidOut.group, ...laidOut.pods);
    cursor = laidOut.cursor;
  }
  return { nodes, edges: bindingEdges(pods, edges) };
}

/** Leaves out bindings whose pod is gone. */
function bindingEdges(
  pods: readonly CachedMeshNode[],
  edges: readonly CachedMeshEdge[],
): BindingCanvasEdge[] {
  // Serves twice: as the set of pods that still exist, and as the source of the names read out for
  // a line. A binding from a pod to itself passes the filter.
  const names = new Map(pods.map((pod) => [pod.pod_key, meshPodName(pod)]));
  return edges
    .filter(({ source, target }) => names.has(source) && names.has(target))
    .map(({ id, source, target, status, granted_scopes, pending_scopes }) => ({
      id: `binding-${id}-${source}-${target}`,
      type: 'binding',
      source,
      target,
      ariaLabel: `${names.get(source)} → ${names.get(target)}`,
      data: { status, grantedScopes: granted_scopes, pendingScopes: pending_scopes },
    }));
}
