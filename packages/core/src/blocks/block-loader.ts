// Brings blocks from the service into the core's cache: workspaces, subtrees, record types, the operation log.

import { fromBinary } from '@bufbuild/protobuf';
import {
  ChildrenResultSchema,
  EnsureDefaultWorkspaceRequestSchema,
  GetSubtreeRequestSchema,
  ListTypeDefsRequestSchema,
  ListTypeDefsResponseSchema,
  ListWorkspacesRequestSchema,
  ListWorkspacesResponseSchema,
  StreamOpsRequestSchema,
  StreamOpsResponseSchema,
  WorkspaceSchema,
} from '@corvantile/schema/blockstore';
import {
  ReplaceWorkspacesRequestSchema,
  UpsertBlocksRequestSchema,
  UpsertRefsRequestSchema,
  UpsertWorkspaceRequestSchema,
} from '@corvantile/schema/blockstore_state';
import type { BlockCache } from '@corvantile/state/blocks/block-cache.ts';
import {
  type Block,
  type BlockRef,
  type BlockWorkspace,
  blockFromProto,
  opFromProto,
  refFromProto,
  workspaceFromProto,
} from '@corvantile/state/blocks/block-records.ts';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';

/** Calls a method of the blocks service. */
export type CallBlocks = (method: string, request: Uint8Array) => Promise<Uint8Array>;

/**
 * The number of levels that a subtree request asks for. Blocks nested deeper than this are not
 * requested.
 */
const WHOLE_DEPTH = 64;

export async function loadWorkspaces(
  cache: BlockCache,
  call: CallBlocks,
  orgSlug: string,
): Promise<BlockWorkspace[]> {
  const reply = await call('ListWorkspaces', encodeMessage(ListWorkspacesRequestSchema, { orgSlug }));
  const workspaces = fromBinary(ListWorkspacesResponseSchema, reply).items;
  // Replaces the whole list, so a workspace that the service no longer names leaves the cache. If
  // the call fails, this line isn't reached and the old list stays.
  cache.replaceWorkspaces(encodeMessage(ReplaceWorkspacesRequestSchema, { workspaces }));
  return workspaces.map(workspaceFromProto);
}

export async function ensureDefaultWorkspace(
  cache: BlockCache,
  call: CallBlocks,
  orgSlug: string,
): Promise<BlockWorkspace> {
  const reply = await call(
    'EnsureDefaultWorkspace',
    encodeMessage(EnsureDefaultWorkspaceRequestSchema, { orgSlug }),
  );
  const workspace = fromBinary(WorkspaceSchema, reply);
  // Adds or renews just this workspace; unlike `loadWorkspaces`, it leaves the others in the cache
  // alone.
  cache.upsertWorkspace(encodeMessage(UpsertWorkspaceRequestSchema, { workspace }));
  return workspaceFromProto(workspace);
}

export async function loadSubtree(
  cache: BlockCache,
  call: CallBlocks,
  orgSlug: string,
  workspaceId: string,
  rootId: string,
): Promise<{ blocks: Block[]; refs: BlockRef[] }> {
  const request = { orgSlug, workspaceId, rootId, maxDepth: WHOLE_DEPTH };
  // Must be read before the call. If the newest known operation is 40 and 41 comes in while the
  // reply is on its way, the reply may not contain 41 yet. Handing it over with 40 lets the cache
  // tell that 41 is newer; reading the number afterwards would claim 41 for older content.
  const knownOp = BigInt(cache.newestOpId(workspaceId));
  const reply = await call('GetSubtree', encodeMessage(GetSubtreeRequestSchema, request));
  const { blocks, refs } = fromBinary(ChildrenResultSchema, reply);
  // Blocks and refs come from the same reply, so both are given the same operation number.
  cache.upsertBlocks(encodeMessage(UpsertBlocksRequestSchema, { blocks, knownOp }));
  cache.upsertRefs(encodeMessage(UpsertRefsRequestSchema, { refs, knownOp }));
  return { blocks: blocks.map(blockFromProto), refs: refs.map(refFromProto) };
}

/**
 * Takes no cache: the record types go only to the caller, and each call asks the service again.
 */
export async function loadTypeDefs(call: CallBlocks, orgSlug: string, workspaceId: string): Promise<Block[]> {
  const reply = await call(
    'ListTypeDefs',
    encodeMessage(ListTypeDefsRequestSchema, { orgSlug, workspaceId }),
  );
  return fromBinary(ListTypeDefsResponseSchema, reply).items.map(blockFromProto);
}

/** Gives the number of operations that were taken in. */
export function catchUp(
  cache: BlockCache,
  call: CallBlocks,
  orgSlug: string,
  workspaceId: string,
): Promise<number> {
  // The cache leads here: it decides after which operation to go on and how many to take, and this
  // function only fetches that stretch of the log. The position becomes a bigint because the
  // message has a 64-bit field for it.
  return cache.catchUp(workspaceId, async (after, limit) => {
    const request = { orgSlug, workspaceId, after: BigInt(after), limit };
    const reply = await call('StreamOps', encodeMessage(StreamOpsRequestSchema, request));
    return fromBinary(StreamOpsResponseSchema, reply).items.map(opFromProto);
  });
}
