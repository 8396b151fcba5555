/*
 * Checks the layout, the look of bindings and the filters as plain functions on small made-up
 * records, without rendering anything. The helpers below build pods with unique keys and reduce a
 * layout to the boxes of its groups. Expected positions are written out as numbers, so a change to
 * the size constants of the layout has to be carried over here. The tests share the key counter
 * and `THREE_RUNNERS`, but none depends on a particular generated key or on running after another.
 */
import type { CachedMeshNode } from '@corvantile/state/mesh/mesh-records.ts';
import { expect, it, test } from 'vitest';
import { bindingLook } from './canvas/binding-look.ts';
import { calculateGroupedLayout, type MeshCanvasNode } from './canvas/mesh-layout.ts';
import { heldPositions, renewNodes } from './canvas/steady-canvas.ts';
import { matchesFilters, NO_FILTERS, runnerOptions, statusOptions, toggled } from './mesh-filters.ts';

/**
 * Keeps counting across the tests, so pods from different calls never share a generated key. Nodes
 * are matched by that key.
 */
let count = 0;
const pod = (runner_id: number, fields: Partial<CachedMeshNode> = {}): CachedMeshNode => ({
  pod_key: `pod-${++count}`,
  status: 'running',
  created_by_id: 1,
  runner_id,
  ...fields,
});
const pods = (...runnerIds: number[]) => runnerIds.map((id) => pod(id));
const groupsOf = (nodes: readonly MeshCanvasNode[]) =>
  nodes
    .filter(({ type }) => type === 'runnerGroup')
    .map(({ id, position, width, height }) => [id, position.x, position.y, width, height]);
/**
 * Groups of three, one and two pods: enough for a second row of pods and a second row of groups.
 */
const THREE_RUNNERS = pods(1, 1, 1, 2, 3, 3);

it('puts the runners into rows, and their pods into two columns', () => {
  const { nodes } = calculateGroupedLayout(THREE_RUNNERS, [], [], {});
  expect(groupsOf(nodes)).toEqual([
    ['runner-group-1', 0, 0, 460, 410],
    ['runner-group-2', 500, 0, 240, 230],
    ['runner-group-3', 0, 450, 460, 230],
  ]);
  // Node 0 is the group, so node 3 is its third pod, which opens the second row: y 50 + 160 + 20 =
  // 230.
  expect(nodes[3]).toMatchObject({ position: { x: 20, y: 230 }, parentId: 'runner-group-1' });
});

it('starts new groups below those that the user has moved', () => {
  // The moved group has three pods and ends at 100 + 410 = 510; with the gap of 40 the others
  // start at 550. The next group is 240 wide, which puts the last one at x 280.
  const { nodes } = calculateGroupedLayout(THREE_RUNNERS, [], [], { 'runner-group-1': { x: 30, y: 100 } });
  expect(groupsOf(nodes).map(([, x, y]) => [x, y])).toEqual([
    [30, 100],
    [0, 550],
    [280, 550],
  ]);
});

it('renders incomplete records readably', () => {
  const lonely = pod(0);
  const edges = [
    { id: 1, source: lonely.pod_key, target: 'gone' },
    { id: 2, source: lonely.pod_key, target: lonely.pod_key },
  ];
  // The first edge points to a pod that does not exist and is dropped; the second, from the pod to
  // itself, stays. With no runner record, the group falls back to its made-up name and "offline".
  const layout = calculateGroupedLayout([lonely], edges, [], {});
  expect(layout.nodes[0]?.data).toEqual({ runnerNodeId: 'runner-0', runnerStatus: 'offline', podCount: 1 });
  expect(layout.edges).toHaveLength(1);
});

it('keeps the other groups in place when one was moved, unless it has grown into them', () => {
  const shown = {
    'runner-group-1': { x: 0, y: 0, width: 460, height: 230 },
    'runner-group-2': { x: 500, y: 0, width: 240, height: 230 },
    'runner-group-3': { x: 780, y: 0, width: 240, height: 230 },
  };
  // As long as nothing was moved, nothing is held, and the grid decides alone.
  expect(heldPositions(pods(1, 1, 2, 3), {}, shown)).toEqual({});
  const moved = { 'runner-group-2': { x: 500, y: 60 } };
  expect(Object.keys(heldPositions(pods(1, 1, 2, 3), moved, shown))).toHaveLength(3);
  // A second pod widens group 2 from 240 to 460, so it reaches from x 500 to 960 and covers group
  // 3 at 780. Group 3 loses its hold and returns to the grid.
  expect(Object.keys(heldPositions(pods(1, 1, 2, 2, 3), moved, shown)).sort()).toEqual([
    'runner-group-1',
    'runner-group-2',
  ]);
  // The user may place one over another on purpose.
  const laidOver = { 'runner-group-2': { x: 400, y: 0 } };
  // At x 400 group 2 covers the right edge of group 1, which ends at 460. That overlap comes from
  // the move and not from growth, so group 1 stays too.
  expect(Object.keys(heldPositions(pods(1, 1, 2, 3), laidOver, shown))).toHaveLength(3);
});

it('renews only the nodes that changed, and none under the pointer that drags it', () => {
  const drawn = calculateGroupedLayout(THREE_RUNNERS, [], [], {}).nodes;
  // The first pass adds the `selected` field to the nodes, so that the second pass compares like
  // with like.
  const first = renewNodes([], drawn, null);
  const held = first.map((node, index) =>
    index === 1 ? ({ ...node, dragging: true, position: { x: 77, y: 77 } } as MeshCanvasNode) : node,
  );
  const changed = THREE_RUNNERS.map((node, index) => ({
    ...node,
    status: index === 1 ? 'failed' : node.status,
  }));
  const next = renewNodes(held, calculateGroupedLayout(changed, [], [], {}).nodes, null);
  // The pods are fresh copies, yet only the failed one, node 2, gets a new object. Node 1 keeps
  // its own because the dragged position wins over the computed one.
  expect(next.flatMap((node, index) => (node === held[index] ? [] : [index]))).toEqual([2]);
  expect(next[1]?.position).toEqual({ x: 77, y: 77 });
});

test.each([
  [{}, { lineWidth: 1, dashes: '4 4', opacity: 0.6, label: '' }],
  [
    { status: 'pending', grantedScopes: ['pod:read'] },
    { lineWidth: 1, dashes: '5 5', label: 'R · 1' },
  ],
  [
    { grantedScopes: ['pod:write'], pendingScopes: ['pod:read'] },
    { lineWidth: 2, dashes: undefined, opacity: 1, label: 'W · 2' },
  ],
])('a binding with %o', (data, look) => {
  // Compares only the fields listed, so the pending case says nothing about opacity.
  expect(bindingLook(data)).toMatchObject(look);
});

it('counts pods by runner and state, and finds those that match', () => {
  const nodes = [
    pod(12, { pod_key: 'A1B2' }),
    pod(7, { status: 'paused' }),
    pod(12, { runner_node_id: 'harbor-build' }),
    pod(0, { model: 'Large' }),
  ];
  const t = (key: string) => key.split('.').at(-1)!;
  // Order of first mention, not of number: 12, 7, 0.
  expect(runnerOptions(nodes, t).map(({ label, count: pods }) => [label, pods])).toEqual([
    ['runnerPrefix 12', 2],
    ['runnerPrefix 7', 1],
    ['runnerPrefix 0', 1],
  ]);
  expect(statusOptions(nodes, t).map(({ label }) => label)).toEqual(['statusRunning', 'unknown']);
  const matching = (filters: Partial<typeof NO_FILTERS>) =>
    nodes.filter((node) => matchesFilters(node, { ...NO_FILTERS, ...filters })).length;
  // The same toggle adds the status here and removes it again at the end.
  const running = toggled(new Set(), 'running');
  expect([
    matching({}),
    matching({ search: 'a1b' }),
    matching({ search: 'large', statuses: running }),
    matching({ runners: new Set(['12']), statuses: running }),
    matching({ search: 'HARBOR' }),
    matching({ search: 'nothing' }),
  ]).toEqual([4, 1, 1, 2, 1, 0]);
  expect(toggled(running, 'running').size).toBe(0);
});
