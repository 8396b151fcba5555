// Pods that are shells, and a workspace that shows them.

import type { LocalService } from '../tools/local-service/src/local-service.ts';
import { organizations, users } from '../tools/local-service/src/records/accounts.ts';
import { runners } from '../tools/local-service/src/records/runners.ts';

/** Gives their keys. */
export function newShells({ backend: { store, pods } }: LocalService, count: number): string[] {
  const shell = {
    orgId: organizations(store).all()[0]!.id,
    createdById: users(store).all()[0]!.id,
    runnerId: runners(store).all()[0]!.id,
    cols: 100,
    rows: 30,
    interactionMode: 'pty',
  };
  return Array.from({ length: count }, () => pods.create(shell).podKey);
}

/** As the window stores it, with so many pods in each row that panes stay about as wide as they are high. */
export function workspaceOf(podKeys: readonly string[]): string {
  const panes = podKeys.map((podKey, index) => ({ id: `pane-${index}`, podKey }));
  const perRow = Math.ceil(Math.sqrt(podKeys.length));
  const rows = Array.from({ length: Math.ceil(panes.length / perRow) }, (_, row) =>
    split(
      'horizontal',
      panes.slice(row * perRow, (row + 1) * perRow).map(({ id }) => ({ type: 'leaf', id, paneId: id })),
    ),
  );
  const state = {
    panes,
    activePane: 'pane-0',
    splitTree: split('vertical', rows),
    terminalFontSize: 14,
  };
  return JSON.stringify({ version: 4, state });
}

function split(direction: string, children: { id: string }[]) {
  if (children.length === 1) return children[0]!;
  const sizes = children.map(() => 100 / children.length);
  return { type: 'split', id: `${direction} ${children[0]!.id}`, direction, children, sizes };
}
