// Operations on blocks that the service has not accepted yet. They hold what changes, not the whole former state, so
// that they can wait without overwriting what other users write meanwhile.
import type { JsonObject } from '../messages/json-text.ts';
import type { Block, BlockOpKind, BlockRef } from './block-records.ts';
import { mergeCells } from './merge-cells.ts';
import { mergeDocuments } from './merge-documents.ts';
import { mergeTexts, type TextMergeRules } from './merge-texts.ts';

export const REL_NEST = 'nest';
export const REL_COMMENTS_ON = 'comments_on';

/**
 * The payload is the service's, with these keys besides; `toServiceOp` resolves them when the operation is sent:
 * - "updateBlock": `data_patch`, `meta_patch` and `acl_patch` are laid over what the block has then; what people write
 *   in `data_patch` is merged with what others have made of the same text, document or table since it was as in `former`;
 * - "updateRef", "removeRef": `child` names the reference that nests this block, whose id isn't known yet.
 */
export interface PendingOp {
  op: BlockOpKind;
  payload: JsonObject;
}

/** Operations that the service applies as one. */
export interface PendingOpBatch {
  workspaceID: string;
  ops: readonly PendingOp[];
  /** The same at every attempt: the service applies a batch once. */
  idempotencyKey: string;
  parentOpID?: number | undefined;
  /** Milliseconds since the epoch. */
  enqueuedAt: number;
  /** The user who made the batch: it waits until they are signed in. */
  userID: number;
  /** The address of the service to which the user and the workspace belong. Absent in batches from older versions. */
  service?: string;
  orgSlug: string;
}

export interface NewBlock {
  id: string;
  type: string;
  data?: JsonObject | undefined;
  text?: string | null | undefined;
  meta?: JsonObject | undefined;
}

export function createBlockOp({ id, type, data = {}, text = null, meta = {} }: NewBlock): PendingOp {
  return { op: 'createBlock', payload: { id, type, data, text, meta } };
}

export interface Former extends TextMergeRules {
  data: JsonObject;
  text: string | null;
}

export interface BlockChange {
  id: string;
  data?: JsonObject | undefined;
  text?: string | null | undefined;
  meta?: JsonObject | undefined;
  data_patch?: JsonObject | undefined;
  meta_patch?: JsonObject | undefined;
  acl_patch?: JsonObject | undefined;
  /** The former value, for each field of `data_patch` that users write in. */
  former?: Former | undefined;
  /** The service refuses the change when the block has changed since. */
  expected_updated_at?: string | undefined;
}

export function updateBlockOp({ expected_updated_at, ...change }: BlockChange): PendingOp {
  return {
    op: 'updateBlock',
    payload: given({ ...change, expected_updated_at: expected_updated_at || undefined }),
  };
}

export function deleteBlockOp(id: string): PendingOp {
  return { op: 'deleteBlock', payload: { id } };
}

export interface NewRef {
  from: string;
  to: string;
  rel: string;
  order_key?: string | undefined;
  anchor?: string | undefined;
  meta?: JsonObject | undefined;
}

export function addRefOp(ref: NewRef): PendingOp {
  return { op: 'addRef', payload: given({ ...ref }) };
}

/** A reference by its id, or by the block that it nests. */
export type RefName = { ref_id: number } | { child: string };

export interface RefChange {
  from?: string | undefined;
  order_key?: string | undefined;
  anchor?: string | undefined;
  meta?: JsonObject | undefined;
}

export function updateRefOp(ref: RefName, change: RefChange): PendingOp {
  return { op: 'updateRef', payload: given({ ...ref, ...change }) };
}

export function removeRefOp(ref: RefName): PendingOp {
  return { op: 'removeRef', payload: { ...ref } };
}

function given(fields: JsonObject): JsonObject {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
}

/** What an update makes of a block. */
export function changedBlock(block: Block, { payload }: PendingOp): Block {
  const { data = block.data, meta = block.meta, text = block.text } = payload as unknown as BlockChange;
  const changed = { ...block, text, data: { ...data, ...patch(payload.data_patch) } };
  const acl = patch(payload.acl_patch);
  changed.meta = { ...meta, ...patch(payload.meta_patch) };
  if (acl) changed.meta = { ...changed.meta, acl: { ...patch(changed.meta.acl), ...acl } };
  return changed;
}

function patch(value: unknown): JsonObject | undefined {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as JsonObject)
    : undefined;
}

/** A user's text, merged with what others have written in the same place since. */
function mergeValues(former: unknown, mine: unknown, theirs: unknown, rules: TextMergeRules = {}): unknown {
  if (typeof former === 'string' && typeof mine === 'string' && typeof theirs === 'string') {
    return mergeTexts(former, mine, theirs, rules);
  }
  if (!Array.isArray(former) || !Array.isArray(mine) || !Array.isArray(theirs)) return mine;
  if ([...former, ...mine, ...theirs].every((part) => patch(part)))
    return mergeDocuments(former, mine, theirs);
  if ([...former, ...mine, ...theirs].every((choice) => typeof choice === 'string'))
    return mergeChoices(former, mine, theirs);
  return mergeCells(former, mine, theirs);
}

/** A multiple choice: applies what either user has selected or removed. */
function mergeChoices(former: unknown[], mine: unknown[], theirs: unknown[]): unknown[] {
  const kept = theirs.filter((choice) => mine.includes(choice) || !former.includes(choice));
  const added = mine.filter((choice) => !former.includes(choice) && !theirs.includes(choice));
  return [...kept, ...added];
}

/** An update together with what others have written into the same block since. */
function withWordsOfOthers({ op, payload }: PendingOp, block: Block): PendingOp {
  const { former, text, data_patch, ...rest } = payload;
  const { data: before = {}, text: textBefore = null, ...rules } = (former ?? {}) as Partial<Former>;
  const changes = patch(data_patch);
  if (!former || !changes) return { op, payload };
  const merged = Object.fromEntries(
    Object.entries(changes).map(([field, mine]) => [
      field,
      field in before ? mergeValues(before[field], mine, block.data[field], rules) : mine,
    ]),
  );
  const [field = ''] = Object.keys(changes);
  const mergedText =
    changes[field] === text ? merged[field] : mergeValues(textBefore ?? '', text, block.text ?? '', rules);
  return {
    op,
    payload: { ...rest, data_patch: merged, ...(text === undefined ? {} : { text: mergedText }) },
  };
}

/** What an operation is laid over when it is sent. */
export interface KnownBlocks {
  block(id: string): Block | undefined;
  /** The reference that nests a block: the oldest, when there are several. */
  nestRefOf(childId: string): BlockRef | undefined;
}

/** The operation as the service takes it; nothing when the reference that it is about is gone. */
export function toServiceOp(pending: PendingOp, known: KnownBlocks): PendingOp | undefined {
  const { op, payload } = pending;
  if (op === 'updateBlock') {
    const block = known.block(String(payload.id)) ?? ({ data: {}, meta: {} } as Block);
    const merged = withWordsOfOthers(pending, block);
    const { data_patch, meta_patch, acl_patch, ...rest } = merged.payload;
    const changed = changedBlock(block, merged);
    // The service takes data and meta whole: it must refuse what was laid over an older state.
    if ((data_patch || meta_patch || acl_patch) && block.updated_at)
      rest.expected_updated_at ??= block.updated_at;
    if (data_patch) rest.data = changed.data;
    if (meta_patch || acl_patch) rest.meta = changed.meta;
    return { op, payload: rest };
  }
  if ('child' in payload) {
    const { child, ...rest } = payload;
    const ref = known.nestRefOf(String(child));
    return ref && { op, payload: { ref_id: ref.id, ...rest } };
  }
  return pending;
}
