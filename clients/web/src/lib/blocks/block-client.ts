// All calls to the block service. Replies go into this window's block cache.

import {
  type DescMessage,
  type DescMethodUnary,
  fromBinary,
  type MessageInitShape,
  type MessageShape,
} from '@bufbuild/protobuf';
import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { type ApplyOpsRequest, BlockstoreService, type ChildrenResult } from '@corvantile/schema/blockstore';
import {
  ProjectLocalOpsRequestSchema,
  ReplaceWorkspacesRequestSchema,
  UpsertBlocksRequestSchema,
  UpsertRefsRequestSchema,
  UpsertWorkspaceRequestSchema,
} from '@corvantile/schema/blockstore_state';
import type { FetchOps } from '@corvantile/state/blocks/block-cache.ts';
import {
  type BlockWorkspace,
  opFromProto,
  workspaceFromProto,
} from '@corvantile/state/blocks/block-records.ts';
import { findLogEnd } from '@corvantile/state/blocks/log-end.ts';
import type { PendingOp } from '@corvantile/state/blocks/pending-ops.ts';
import { type EveryField, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { call, optionalId64, send } from '@/lib/requests/service-call.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { isSubtreeLoaded, markSubtreeLoaded } from './loaded-subtrees.ts';
import {
  continueReading,
  LogMismatchError,
  logPositionOf,
  savePosition,
  setLogPosition,
} from './log-position.ts';
import { shownBlocks } from './read-blocks.ts';
import { throwIfRetryable } from './retryable-errors.ts';

const { method } = BlockstoreService;

const orgSlugs = new Map<string, string>();

/** The organisation of a workspace. An edit may be sent after the user has switched to another organisation. */
export function orgOfWorkspace(workspaceId: string): string {
  return orgSlugs.get(workspaceId) ?? currentOrgSlug();
}

/** The service object of one organisation. The user may have switched to another one when a call is answered. */
type Blockstore = ReturnType<typeof getBlockstoreService>;

const opsFetcher =
  (orgSlug: string, workspaceId: string): FetchOps =>
  async (after, limit) => {
    const request = { orgSlug, workspaceId, after: BigInt(after), limit };
    return (await call(method.streamOps, request)).items.map(opFromProto);
  };

/**
 * Sends a request and applies the reply to the cache of its organisation. When the user has switched organisations
 * meanwhile, there is another cache, and the reply is not applied.
 */
async function callAndApply<
  Request extends DescMessage,
  Reply extends DescMessage,
  Fields extends MessageInitShape<Request>,
>(
  called: DescMethodUnary<Request, Reply>,
  fields: EveryField<Request, Fields>,
  apply: (service: Blockstore, reply: MessageShape<Reply>) => void,
): Promise<MessageShape<Reply>> {
  const service = getBlockstoreService();
  const { cache } = service;
  const reply = fromBinary(called.output, await send(called, fields));
  if (service.cache === cache) apply(service, reply);
  return reply;
}

export interface ApplyOpsResult {
  /** One id for each operation, in order. */
  op_ids: number[];
  /** The service had applied this batch before. */
  was_replay: boolean;
  parent_op_id?: number;
}

export interface OpsToApply {
  workspace_id: string;
  /** As `toServiceOp` returns them. */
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
  const result = await callAndApply(method.applyOps, { ...request, ops }, (service, answer) =>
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
  const { items } = await callAndApply(method.listWorkspaces, { orgSlug }, (service, reply) =>
    service.replace_workspaces(encodeMessage(ReplaceWorkspacesRequestSchema, { workspaces: reply.items })),
  );
  for (const { id } of items) orgSlugs.set(id, orgSlug);
  return items.map(workspaceFromProto);
}

/** The default workspace of an organisation, which is created if it doesn't exist. */
export async function ensureDefaultWorkspace(orgSlug: string): Promise<BlockWorkspace> {
  const workspace = await callAndApply(method.ensureDefaultWorkspace, { orgSlug }, (service, reply) =>
    service.upsert_workspace(encodeMessage(UpsertWorkspaceRequestSchema, { workspace: reply })),
  );
  orgSlugs.set(workspace.id, orgSlug);
  return workspaceFromProto(workspace);
}

/**
 * Reads blocks of a workspace. From then on the workspace counts as loaded, and the changes of other users are applied
 * to it.
 */
async function readAndFollow<
  Request extends DescMessage,
  Reply extends DescMessage,
  Fields extends MessageInitShape<Request> & { orgSlug: string; workspaceId: string },
>(
  called: DescMethodUnary<Request, Reply>,
  fields: EveryField<Request, Fields>,
  apply: (service: Blockstore, reply: MessageShape<Reply>, knownOp: number) => void,
): Promise<void> {
  const service = getBlockstoreService();
  const { cache } = service;
  const { orgSlug, workspaceId } = fields;
  await logPositionOf(cache, workspaceId, opsFetcher(orgSlug, workspaceId)).ready;
  if (service.cache !== cache) return;
  const knownOp = cache.newestOpId(workspaceId);
  await callAndApply(called, fields, (_service, reply) => apply(service, reply, knownOp));
}

/** Deeper than any page is nested. */
const FULL_DEPTH = 64;

/** `known` is the last operation that was known when the subtree was asked for. */
function applySubtree(service: Blockstore, { blocks, refs }: ChildrenResult, known: number): void {
  const knownOp = BigInt(known);
  service.upsert_blocks(encodeMessage(UpsertBlocksRequestSchema, { blocks, knownOp }));
  service.upsert_refs(encodeMessage(UpsertRefsRequestSchema, { refs, knownOp }));
}

function applyFullSubtree(service: Blockstore, rootId: string, subtree: ChildrenResult, known: number): void {
  applySubtree(service, subtree, known);
  markSubtreeLoaded(service.cache, rootId);
}

/** A block with its descendants. */
export async function getSubtree(
  orgSlug: string,
  workspaceId: string,
  rootId: string,
  maxDepth = FULL_DEPTH,
): Promise<void> {
  const request = { orgSlug, workspaceId, rootId, maxDepth };
  await readAndFollow(method.getSubtree, request, (service, reply, known) => {
    if (maxDepth === FULL_DEPTH) applyFullSubtree(service, rootId, reply, known);
    else applySubtree(service, reply, known);
  });
}

/** Loads all pages of a workspace, unless they are loaded already: the log keeps them up to date. */
export async function getAllPages(orgSlug: string, workspaceId: string): Promise<void> {
  const service = getBlockstoreService();
  const known = service.cache.workspaces[workspaceId]?.root_block_id;
  if (known && isSubtreeLoaded(service.cache, known)) return;
  // The reply isn't applied: the workspace may belong to another organisation, whose list must not replace the current
  // one.
  const { items } = await call(method.listWorkspaces, { orgSlug });
  const root = items.find(({ id }) => id === workspaceId)?.rootBlockId;
  if (root) await getSubtree(orgSlug, workspaceId, root);
}

/**
 * Replaces everything that this window knows of a workspace by the current state of the service. Screens show the old
 * state until the new one has arrived.
 */
async function reloadWorkspace(orgSlug: string, workspaceId: string): Promise<void> {
  const service = getBlockstoreService();
  const { cache } = service;
  const fetchOps = opsFetcher(orgSlug, workspaceId);
  const opId = await findLogEnd(fetchOps);
  const rootId = cache.workspaces[workspaceId]?.root_block_id;
  const request = { orgSlug, workspaceId, rootId: rootId ?? '', maxDepth: FULL_DEPTH };
  const pages = rootId ? await call(method.getSubtree, request) : undefined;
  if (service.cache !== cache) return;
  service.forget({ keepWorkspaces: true });
  setLogPosition(service.cache, workspaceId, opId);
  savePosition(workspaceId, opId);
  if (rootId && pages) applyFullSubtree(service, rootId, pages, opId);
  // Events that arrived while the pages were loading went into the old state, so the log is read once more.
  await service.catch_up(workspaceId, fetchOps);
  await listTypeDefs(orgSlug, workspaceId);
}

/** Applies everything that is new in the operation log. */
export async function catchUpOps(orgSlug: string, workspaceId: string): Promise<void> {
  const service = getBlockstoreService();
  const { cache } = service;
  const fetchOps = opsFetcher(orgSlug, workspaceId);
  const position = logPositionOf(cache, workspaceId, fetchOps);
  await position.ready;
  if (service.cache !== cache) return;
  try {
    await service.catch_up(workspaceId, continueReading(position, fetchOps));
  } catch (failure) {
    if (!(failure instanceof LogMismatchError)) throw failure;
    await reloadWorkspace(orgSlug, workspaceId);
    return;
  }
  savePosition(workspaceId, cache.lastOpIds[workspaceId] ?? 0);
  shownBlocks().settle();
  // Blocks that were on no page when the pages were loaded, and have been put back on one. The log doesn't contain them
  // again, so they are loaded here.
  for (const id of position.nested) {
    if (service.cache !== cache) return;
    if (!cache.block(id)) await getSubtree(orgSlug, workspaceId, id).catch(throwIfRetryable);
    position.nested.delete(id);
  }
}

export async function listTypeDefs(orgSlug: string, workspaceId: string): Promise<void> {
  const request = { orgSlug, workspaceId };
  await readAndFollow(method.listTypeDefs, request, (service, { items }, known) =>
    service.upsert_blocks(
      encodeMessage(UpsertBlocksRequestSchema, { blocks: items, knownOp: BigInt(known) }),
    ),
  );
}

export interface SearchHit {
  block_id: string;
  type: string;
  snippet: string;
  /** The higher, the better the match. */
  score: number;
}

export async function semanticSearch(
  orgSlug: string,
  workspaceId: string,
  query: string,
  options: { topK?: number; minScore?: number; type?: string } = {},
): Promise<SearchHit[]> {
  const request = { orgSlug, workspaceId, query, ...options };
  const { hits } = await call(method.semanticSearch, request);
  return hits.map(({ blockId, type, snippet, score }) => ({ block_id: blockId, type, snippet, score }));
}
