// The workspace that an organisation gets when its pages are first opened.
import { randomUUID } from 'node:crypto';
import type { Workspace } from '@corvantile/schema/blockstore';
import type { OrganizationRecord } from '../records/accounts.ts';
import type { BlockSpace } from './block-space.ts';
import { applyBatch } from './operations.ts';

export function createWorkspace(space: BlockSpace, org: OrganizationRecord, actorId: bigint): Workspace {
  // Drawn before anything is stored, because the workspace record names its root block, while the
  // batch that creates that block needs the finished workspace.
  const rootBlockId = randomUUID();
  const workspace = space.addWorkspace({
    id: randomUUID(),
    organizationId: org.id,
    slug: 'default',
    name: org.name,
    rootBlockId,
    createdAt: new Date().toISOString(),
  });
  const payload = { id: rootBlockId, type: 'page', data: { title: org.name, icon: '⚓' }, text: org.name };
  // Goes through a batch and not straight to the space, so the first page gets its entry in the
  // log like every later change.
  applyBatch(space, {
    workspace,
    actorId,
    ops: [{ op: 'createBlock', payloadJson: JSON.stringify(payload) }],
    idempotencyKey: `workspace-${workspace.id}`,
  });
  return workspace;
}
