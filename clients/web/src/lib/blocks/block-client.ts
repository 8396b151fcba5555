// Every call of the block service. What it says about blocks goes into this window's cache, where everybody reads it.

import type { DescMessage, MessageInitShape, MessageShape } from '@bufbuild/protobuf';
import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { type ApplyOpsRequest, BlockstoreService } from '@corvantile/schema/blockstore';
import {
  ProjectLocalOpsRequestSchema,
  ReplaceWorkspacesRequestSchema,
  UpsertBlocksRequestSchema,
  UpsertRefsRequestSchema,
  UpsertWorkspaceRequestSchema,
} from '@corvantile/schema/blockstore_state';
import {
  type BlockWorkspace,
  opFromProto,
  workspaceFromProto,
} from '@corvantile/state/blocks/block-records.ts';
import type { PendingOp } from '@corvantile/state/blocks/pending-ops.ts';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { call, optionalId64 } from '@/lib/session/service-call.ts';
import { shownBlocks } from './read-blocks.ts';

const { method } = BlockstoreService;

const orgSlugs = new Map<string, string>();

/** The organisation that a workspace belongs to: an edit may be sent after another one became current. */
export function orgOfWorkspace(workspaceId: string): string {
  return orgSlugs.get(workspaceId) ?? currentOrgSlug();
}

/**
 * One call. Its reply goes into the cache that was there when it was sent: another organisation, with a cache of its own,
 * may be current when it comes.
 */
async function callAndKeep<Request extends DescMessage, Reply extends DescMessage>(
  operation: string,
  request: { input: Request; output: Reply },
  fields: MessageInitShape<Request>,
  keep: (service: ReturnType<typeof getBlockstoreService>, reply: MessageShape<Reply>) => void,
): Promise<MessageShape<Reply>> {
  const service = getBlockstoreService();
  const { cache } = service;
  const reply = await call(service, operation, request, fields);
  if (service.cache === cache) keep(service, reply);
  return reply;
}

export interface ApplyOpsResult {
  /** One for each operation, in their order. */
  op_ids: number[];
  /** The service had applied the batch before. */
  was_replay: boolean;
  parent_op_id?: number;
}

export interface OpsToApply {
  workspace_id: string;
  /** As the service takes them. */
  ops: readonly PendingOp[];
  idempotency_key: string;
  parent_op_id?: number | undefined;
}

export async function applyOps(orgSlug: string, batch: OpsToApply): Promise<ApplyOpsResult> {
  const request: Omit<ApplyOpsRequest, '$typeName' | 'ops'> = {
    orgSlug,
    workspaceId: batch.workspace_id,
    idempotencyKey: batch.idempotency_key,
    parentOpId: optionalId64(batch.parent_op_id),
  };
  const ops = batch.ops.map(({ op, payload }) => ({ op, payloadJson: JSON.stringify(payload) }));
  const result = await callAndKeep(
    'applyOpsConnect',
    method.applyOps,
    { ...request, ops },
    (service, answer) =>
      service.project_local_ops(
        encodeMessage(ProjectLocalOpsRequestSchema, { request: { ...request, ops }, result: answer }),
      ),
  );
  return {
    op_ids: result.opIds.map(Number),
    was_replay: result.wasReplay,
    ...(result.parentOpId === undefined ? {} : { parent_op_id: Number(result.parentOpId) }),
  };
}

export async function listWorkspaces(orgSlug: string): Promise<BlockWorkspace[]> {
  const { items } = await callAndKeep(
    'listWorkspacesConnect',
    method.listWorkspaces,
    { orgSlug },
    (service, reply) =>
      service.replace_workspaces(encodeMessage(ReplaceWorkspacesRequestSchema, { workspaces: reply.items })),
  );
  for (const { id } of items) orgSlugs.set(id, orgSlug);
  return items.map(workspaceFromProto);
}

/** The organisation's own, made when there is none. */
export async function ensureDefaultWorkspace(orgSlug: string): Promise<BlockWorkspace> {
  const workspace = await callAndKeep(
    'ensureDefaultWorkspaceConnect',
    method.ensureDefaultWorkspace,
    { orgSlug },
    (service, reply) =>
      service.upsert_workspace(encodeMessage(UpsertWorkspaceRequestSchema, { workspace: reply })),
  );
  orgSlugs.set(workspace.id, orgSlug);
  return workspaceFromProto(workspace);
}

/** A block and what is nested in it. The workspace counts as loaded: what others write in it is followed. */
export async function getSubtree(
  orgSlug: string,
  workspaceId: string,
  rootId: string,
  maxDepth = 64,
): Promise<void> {
  const request = { orgSlug, workspaceId, rootId, maxDepth };
  const { cache } = getBlockstoreService();
  // Before the answer is there: what is written while it is on its way stands in no answer.
  if (cache.lastOpIds[workspaceId] === undefined) cache.setLastOpId(workspaceId, 0);
  await callAndKeep('getSubtreeConnect', method.getSubtree, request, (service, { blocks, refs }) => {
    service.upsert_blocks(encodeMessage(UpsertBlocksRequestSchema, { blocks }));
    service.upsert_refs(encodeMessage(UpsertRefsRequestSchema, { refs }));
  });
}

/** Takes in what the operation log has gained, to its end. */
export async function catchUpOps(orgSlug: string, workspaceId: string): Promise<void> {
  const service = getBlockstoreService();
  await service.catch_up(workspaceId, async (after, limit) => {
    const request = { orgSlug, workspaceId, after: BigInt(after), limit };
    return (await call(service, 'streamOpsConnect', method.streamOps, request)).items.map(opFromProto);
  });
  shownBlocks().settle();
}

export async function listTypeDefs(orgSlug: string, workspaceId: string): Promise<void> {
  const request = { orgSlug, workspaceId };
  await callAndKeep('listTypeDefsConnect', method.listTypeDefs, request, (service, { items }) =>
    service.upsert_blocks(encodeMessage(UpsertBlocksRequestSchema, { blocks: items })),
  );
}

export interface SearchHit {
  block_id: string;
  type: string;
  snippet: string;
  /** Higher is closer. */
  score: number;
}

export async function semanticSearch(
  orgSlug: string,
  workspaceId: string,
  query: string,
  options: { topK?: number; minScore?: number; type?: string } = {},
): Promise<SearchHit[]> {
  const request = { orgSlug, workspaceId, query, ...options };
  const { hits } = await call(
    getBlockstoreService(),
    'semanticSearchConnect',
    method.semanticSearch,
    request,
  );
  return hits.map(({ blockId, type, snippet, score }) => ({ block_id: blockId, type, snippet, score }));
}
