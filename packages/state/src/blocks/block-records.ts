// Blocks of the shared pages, the references between them, and the operations of the service's log, as records.
import {
  type Block as BlockMessage,
  type BlockRef as BlockRefMessage,
  BlockRefSchema,
  BlockSchema,
  type StreamOpsResponse,
  type Workspace as WorkspaceMessage,
  WorkspaceSchema,
} from '@corvantile/schema/blockstore';
import { messageOf } from '../messages/encoded.ts';
import { optionalInt64, optionalNumber } from '../messages/ids.ts';
import { type JsonObject, parseJsonObject } from '../messages/json-text.ts';

export interface Block {
  /** A UUID that its creator chose. */
  id: string;
  workspace_id: string;
  /** A built-in block type or the key of a record type of the workspace. */
  type: string;
  data: JsonObject;
  /** The text that search reads. A change of the visible text has to update it as well. */
  text?: string | null;
  meta: JsonObject;
  created_by?: number;
  created_at: string;
  updated_at: string;
  deleted_at?: string | null;
}

export interface BlockRef {
  id: number;
  workspace_id: string;
  from_id: string;
  to_id: string;
  /** "nest" (parent to child) or "comments_on" (comment to the block it is about). */
  rel: string;
  /** Orders the children of a parent. */
  order_key?: string | null;
  anchor?: string | null;
  meta: JsonObject;
  created_by?: number;
  created_at: string;
  updated_at: string;
}

export type BlockOpKind =
  'createBlock' | 'updateBlock' | 'deleteBlock' | 'addRef' | 'removeRef' | 'updateRef';

/** One applied operation of the service's log; ids grow in the order in which the service applies them. */
export interface BlockOp {
  id: number;
  workspace_id: string;
  idempotency_key?: string;
  actor_type?: string;
  actor_id?: number;
  op: BlockOpKind | (string & {});
  target_block?: string;
  target_ref?: number;
  payload?: JsonObject;
  /** The change as the service applied it. */
  forward: JsonObject;
  /** The change that undoes it. */
  inverse?: JsonObject;
  parent_op_id?: number;
  applied_at: string;
}

export interface BlockWorkspace {
  id: string;
  organization_id: number;
  slug: string;
  name: string;
  root_block_id?: string | null;
  created_at: string;
}

type OpMessage = StreamOpsResponse['items'][number];

export function parseJsonMap(text: string | undefined | null): JsonObject {
  return parseJsonObject(text) ?? {};
}

export function stringifyJsonMap(map: JsonObject | undefined | null): string {
  return map ? JSON.stringify(map) : '';
}

export function blockFromProto(block: BlockMessage): Block {
  return {
    id: block.id,
    workspace_id: block.workspaceId,
    type: block.type,
    data: parseJsonMap(block.dataJson),
    text: block.text,
    meta: parseJsonMap(block.metaJson),
    created_by: Number(block.createdBy),
    created_at: block.createdAt,
    updated_at: block.updatedAt,
    deleted_at: block.deletedAt,
  } satisfies Record<keyof Block, unknown>;
}

export function blockToProto(block: Block): BlockMessage {
  return messageOf(BlockSchema, {
    id: block.id,
    workspaceId: block.workspace_id,
    type: block.type,
    dataJson: JSON.stringify(block.data ?? {}),
    text: block.text ?? undefined,
    metaJson: JSON.stringify(block.meta ?? {}),
    createdBy: BigInt(block.created_by ?? 0),
    createdAt: block.created_at,
    updatedAt: block.updated_at,
    deletedAt: block.deleted_at ?? undefined,
  });
}

export function refFromProto(ref: BlockRefMessage): BlockRef {
  return {
    id: Number(ref.id),
    workspace_id: ref.workspaceId,
    from_id: ref.fromId,
    to_id: ref.toId,
    rel: ref.rel,
    order_key: ref.orderKey,
    anchor: ref.anchor,
    meta: parseJsonMap(ref.metaJson),
    created_by: Number(ref.createdBy),
    created_at: ref.createdAt,
    updated_at: ref.updatedAt,
  } satisfies Record<keyof BlockRef, unknown>;
}

export function blockRefToProto(ref: BlockRef): BlockRefMessage {
  return messageOf(BlockRefSchema, {
    id: BigInt(ref.id),
    workspaceId: ref.workspace_id,
    fromId: ref.from_id,
    toId: ref.to_id,
    rel: ref.rel,
    orderKey: ref.order_key ?? undefined,
    anchor: ref.anchor ?? undefined,
    metaJson: JSON.stringify(ref.meta ?? {}),
    createdBy: BigInt(ref.created_by ?? 0),
    createdAt: ref.created_at,
    updatedAt: ref.updated_at,
  });
}

export function opFromProto(op: OpMessage): BlockOp {
  return {
    id: Number(op.id),
    workspace_id: op.workspaceId,
    idempotency_key: op.idempotencyKey,
    actor_type: op.actorType,
    actor_id: Number(op.actorId),
    op: op.op,
    target_block: op.targetBlock,
    target_ref: optionalNumber(op.targetRef),
    payload: parseJsonMap(op.payloadJson),
    forward: parseJsonMap(op.forwardJson),
    inverse: parseJsonMap(op.inverseJson),
    parent_op_id: optionalNumber(op.parentOpId),
    applied_at: op.appliedAt,
  } satisfies Record<keyof BlockOp, unknown>;
}

export function workspaceFromProto(workspace: WorkspaceMessage): BlockWorkspace {
  return {
    id: workspace.id,
    organization_id: Number(workspace.organizationId),
    slug: workspace.slug,
    name: workspace.name,
    root_block_id: workspace.rootBlockId,
    created_at: workspace.createdAt,
  } satisfies Record<keyof BlockWorkspace, unknown>;
}

export function workspaceToProto(workspace: BlockWorkspace): WorkspaceMessage {
  return messageOf(WorkspaceSchema, {
    id: workspace.id,
    organizationId: optionalInt64(workspace.organization_id),
    slug: workspace.slug,
    name: workspace.name,
    rootBlockId: workspace.root_block_id ?? undefined,
    createdAt: workspace.created_at,
  });
}
