// All edits of blocks. An edit is shown at once, before the service has received it, so callers can build on it
// immediately. They wait for the promise only to learn of a refusal.

import type { Block, BlockRef } from '@corvantile/state/blocks/block-records.ts';
import type { TextMergeRules } from '@corvantile/state/blocks/merge-texts.ts';
import { placeAt } from '@corvantile/state/blocks/order-keys.ts';
import {
  addRefOp,
  createBlockOp,
  deleteBlockOp,
  type NewBlock,
  type PendingOp,
  REL_COMMENTS_ON,
  REL_NEST,
  type RefName,
  removeRefOp,
  updateBlockOp,
  updateRefOp,
} from '@corvantile/state/blocks/pending-ops.ts';
import { isProvisionalRef } from '@corvantile/state/blocks/shown-blocks.ts';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';
import { useMemo } from 'react';
import { useBlockstoreStore } from './blockstore-store.ts';
import { dispatchOps } from './dispatch-ops.ts';
import { readBlock, shownBlocks } from './read-blocks.ts';

export type Visibility = 'private' | 'workspace';

/** The text that search reads. A change of the visible text has to update it as well. */
export interface WithText {
  text?: string | null;
}

export interface UpdateOptions extends WithText, TextMergeRules {
  /**
   * The previous value of the patch's only field, for a text, document or table: changes of other users are merged with
   * it. Addresses and dates are never merged.
   */
  former?: unknown;
}

export interface NewChild extends WithText {
  /** A UUID for the new block, for callers that need its id at once. */
  id?: string;
}

/**
 * Every promise resolves when the service has accepted the edit or, while it can't be sent, when it is stored on the
 * disk. It rejects when the edit is refused.
 */
export interface BlockDispatcher {
  /** Changes only the fields of the patch. */
  updateBlockData(id: string, patch: JsonObject, options?: UpdateOptions): Promise<void>;
  updateBlockMeta(id: string, patch: JsonObject): Promise<void>;
  setBlockVisibility(id: string, visibility: Visibility): Promise<void>;
  /** Adds a last child. Resolves to its id. */
  insertChild(parent: string, type: string, data?: JsonObject, options?: NewChild): Promise<string>;
  /** Adds a child after `afterId`, else before `beforeId`, else at the end. */
  insertBetween(
    parent: string,
    type: string,
    afterId: string | null,
    beforeId: string | null,
    data?: JsonObject,
    options?: NewChild,
  ): Promise<string>;
  /** Adds a block right after this one and gives it the focus. Null for a block without a parent. */
  insertSiblingAfter(id: string, type: string, data?: JsonObject, options?: WithText): Promise<string | null>;
  moveChild(child: string, newParent: string, afterId: string | null, beforeId: string | null): Promise<void>;
  removeBlock(id: string): Promise<void>;
  /** Removes a block from its parent. */
  detachChild(child: string): Promise<void>;
  /** Detaches the block, then deletes it with its descendants. */
  deleteBlock(id: string): Promise<void>;
  /**
   * Adds a copy right after the block, or a block of the same type with other content. Null for a block without a
   * parent.
   */
  duplicate(id: string, content?: WithText & { data: JsonObject }): Promise<string | null>;
  createCommentOn(target: string, text: string): Promise<string>;
}

/** The ids of a block's children, in order. */
export function nestSiblingIDs(parent: string): string[] {
  return nestRefs(parent).map(({ to_id }) => to_id);
}

/** Whether only its creator sees the block, and users to whom the creator has given access. */
export function isPrivate({ meta }: Pick<Block, 'meta'>): boolean {
  return (meta?.acl as { visibility?: unknown } | undefined)?.visibility === 'private';
}

/** After the one child, else before the other, else at the end. */
interface Place {
  after?: string | null;
  before?: string | null;
}

/** Names a reference by its id, or by its child as long as the service hasn't given it an id. */
export function nameOf(refId: number): RefName {
  return isProvisionalRef(refId) ? { child: shownBlocks().ref(refId)?.to_id ?? '' } : { ref_id: refId };
}

/** The references to a parent's children, in order. */
export function nestRefs(parent: string): BlockRef[] {
  const blocks = shownBlocks();
  return blocks.nestChildren(parent).map((id) => blocks.ref(id)!);
}

/** The order key for a position among siblings, and new keys for siblings that leave no space there. */
export function orderKeyAt(
  siblings: readonly BlockRef[],
  index: number,
): { key: string; makeRoom: PendingOp[] } {
  const keys = siblings.map(({ id, order_key }) => ({ id, key: order_key }));
  const { key, moved } = placeAt(keys, index);
  return { key, makeRoom: moved.map((ref) => updateRefOp(nameOf(ref.id), { order_key: ref.key })) };
}

function indexOfPlace(siblings: readonly BlockRef[], { after, before }: Place): number {
  const indexOf = (child: string | null | undefined) => siblings.findIndex(({ to_id }) => to_id === child);
  if (indexOf(after) >= 0) return indexOf(after) + 1;
  return indexOf(before) >= 0 ? indexOf(before) : siblings.length;
}

export function makeDispatcher(workspaceId: string): BlockDispatcher {
  const send = async (...ops: PendingOp[]) => void (await dispatchOps(workspaceId, ops));

  /** The block is shown as soon as this returns. The promise settles with the service's reply. */
  const insert = (
    parent: string,
    place: Place,
    { id = crypto.randomUUID(), ...block }: Omit<NewBlock, 'id'> & { id?: string | undefined },
  ): [id: string, Promise<void>] => {
    const siblings = nestRefs(parent);
    const { key, makeRoom } = orderKeyAt(siblings, indexOfPlace(siblings, place));
    const nested = addRefOp({ from: parent, to: id, rel: REL_NEST, order_key: key });
    return [id, send(createBlockOp({ id, ...block }), nested, ...makeRoom)];
  };

  const detachChild = async (child: string) => {
    const ref = shownBlocks().nestRefOf(child);
    if (ref) await send(removeRefOp(nameOf(ref.id)));
  };

  const removeBlock = (id: string) => send(deleteBlockOp(id));

  return {
    updateBlockData(id, patch, { text, former, ...rules } = {}) {
      const [field = ''] = Object.keys(patch);
      const before = { data: { [field]: former }, text: readBlock(id)?.text ?? null, ...rules };
      return send(
        updateBlockOp({ id, data_patch: patch, text, former: former === undefined ? undefined : before }),
      );
    },
    updateBlockMeta: (id, patch) => send(updateBlockOp({ id, meta_patch: patch })),
    setBlockVisibility: (id, visibility) => send(updateBlockOp({ id, acl_patch: { visibility } })),

    async insertChild(parent, type, data, { text, id } = {}) {
      const [child, sent] = insert(parent, {}, { id, type, data, text });
      await sent;
      return child;
    },

    async insertBetween(parent, type, after, before, data, { text, id } = {}) {
      const [child, sent] = insert(parent, { after, before }, { id, type, data, text });
      await sent;
      return child;
    },

    async insertSiblingAfter(sibling, type, data, { text } = {}) {
      const parent = shownBlocks().nestRefOf(sibling)?.from_id;
      if (parent === undefined) return null;
      const [id, sent] = insert(parent, { after: sibling }, { type, data, text });
      // Before the reply, so that the user can type on without a pause.
      useBlockstoreStore.getState().actions.requestFocus(id);
      await sent;
      return id;
    },

    async moveChild(child, newParent, after, before) {
      const ref = shownBlocks().nestRefOf(child);
      if (!ref) return;
      const siblings = nestRefs(newParent).filter(({ id }) => id !== ref.id);
      const { key, makeRoom } = orderKeyAt(siblings, indexOfPlace(siblings, { after, before }));
      await send(updateRefOp(nameOf(ref.id), { from: newParent, order_key: key }), ...makeRoom);
    },

    removeBlock,
    detachChild,

    async deleteBlock(id) {
      // Starts both edits without waiting for a reply. They keep their order.
      await Promise.all([detachChild(id), removeBlock(id)]);
    },

    async duplicate(original, content) {
      const block = readBlock(original);
      const parent = shownBlocks().nestRefOf(original)?.from_id;
      if (!block || parent === undefined) return null;
      const { type } = block;
      const { data, text = null } = content ?? block;
      const meta = isPrivate(block) ? { acl: { visibility: 'private' } } : {};
      const [id, sent] = insert(parent, { after: original }, { type, data: { ...data }, text, meta });
      await sent;
      return id;
    },

    async createCommentOn(target, text) {
      const id = crypto.randomUUID();
      const comment = createBlockOp({ id, type: 'comment', data: { text }, text });
      await send(comment, addRefOp({ from: id, to: target, rel: REL_COMMENTS_ON }));
      return id;
    },
  };
}

export function useBlockstoreDispatch(workspaceId: string): BlockDispatcher {
  return useMemo(() => makeDispatcher(workspaceId), [workspaceId]);
}
