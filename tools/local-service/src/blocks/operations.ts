// Applies batches of block operations: checked as a whole first, so that a batch has either all its effects or none.
import type { Block, BlockRef, OpEnvelope, Workspace } from '@corvantile/schema/blockstore';
import { readJsonObject } from '../frame/json-object.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import type { BlockSpace, LoggedOp } from './block-space.ts';

/** The change as the caches of clients apply it. */
export type ForwardMap = Record<string, unknown>;

/**
 * The key and the parent operation are written into every log entry of the batch, follow-ups
 * included. Applying doesn't look whether the key was used before; a caller that wants to
 * recognise a repeat can ask opsOfBatch first.
 */
export interface Batch {
  workspace: Workspace;
  actorId: bigint;
  ops: readonly Pick<OpEnvelope, 'op' | 'payloadJson'>[];
  idempotencyKey: string;
  parentOpId?: bigint | undefined;
}

interface PlannedOp {
  op: string;
  payload: ForwardMap;
}

/** Applied operations in the order of the batch, then those that follow from them. */
export function applyBatch(space: BlockSpace, batch: Batch): LoggedOp[] {
  // All payloads are parsed before the first check, so one malformed payload refuses the batch
  // while nothing has changed.
  const planned = batch.ops.map(({ op, payloadJson }) => ({ op, payload: readPayload(payloadJson) }));
  check(space, batch, planned);
  // If an operation throws halfway, together builds the indexes anew and passes the error on.
  return space.together(() => {
    const follow: FollowUp[] = [];
    const applied = planned.map((operation) => apply(space, batch, operation, follow));
    // Consequences get operations of their own, since the caches of clients follow the log alone.
    for (const next of follow) applied.push(...next(follow));
    return applied;
  });
}

/**
 * A consequence gets the list that is being worked through and may append to it; the loop reaches
 * what was added meanwhile. If A holds B and B holds C, deleting A queues the deletion of B, which
 * queues that of C, and the log reads A, B, C.
 */
type FollowUp = (follow: FollowUp[]) => LoggedOp[];

function readPayload(json: string): ForwardMap {
  const payload = readJsonObject(json);
  if (!payload) throw invalid('The payload of an operation is a JSON object');
  return payload;
}

/**
 * Judges every operation against the state before the batch; only the ids of newly created blocks
 * are carried forward. An update may thus follow a create of the same block, but creating an id
 * that the same batch deletes is refused.
 */
function check(space: BlockSpace, { workspace, actorId }: Batch, planned: readonly PlannedOp[]): void {
  const created = new Set<string>();
  // A missing block, one of another workspace and one on another user's private page give the same
  // error, so the answer doesn't reveal that a private block exists. A block without an owner
  // passes, since the actor's own id stands in.
  const requireBlock = (id: unknown) => {
    if (created.has(String(id))) return undefined;
    const block = space.blocks.get(String(id));
    if (block?.workspaceId !== workspace.id || (space.ownerOf(block.id) ?? actorId) !== actorId) {
      throw notFound('Block');
    }
    return block;
  };
  // References travel as JSON numbers. BigInt throws on a fraction, and larger integers may have
  // lost digits, so both count as not found. A reference added in this batch can't be named
  // either: it gets its id only when applied.
  const requireRef = (id: unknown) => {
    const ref = Number.isSafeInteger(id) ? space.ref(BigInt(id as number)) : undefined;
    if (ref?.workspaceId !== workspace.id || (ownerOfRef(space, ref) ?? actorId) !== actorId) {
      throw notFound('Reference');
    }
    return ref;
  };
  for (const { op, payload } of planned) {
    switch (op) {
      case 'createBlock':
        if (typeof payload.id !== 'string' || !payload.id) throw invalid('A new block needs an id');
        if (typeof payload.type !== 'string' || !payload.type) throw invalid('A new block needs a type');
        // The space holds the blocks of all workspaces under their ids, so an id taken in another
        // workspace is refused too.
        if (created.has(payload.id) || space.blocks.get(payload.id)) {
          throw problem('ALREADY_EXISTS', `There is a block ${payload.id} already`);
        }
        created.add(payload.id);
        break;
      case 'updateBlock': {
        const block = requireBlock(payload.id);
        const expected = payload.expected_updated_at;
        // Optional, and compared with the time before the batch: two updates of one block in a
        // batch can both carry the same expected time.
        if (block && expected && expected !== block.updatedAt) {
          throw problem('FAILED_PRECONDITION', 'Another user has changed this block meanwhile');
        }
        const meta = payload.meta as { acl?: { visibility?: unknown } } | null | undefined;
        // The owner of a private page is its creator, whoever changes it. If another member could
        // set this, the page would vanish for that member.
        if (block && meta?.acl?.visibility === 'private' && block.createdBy !== actorId) {
          throw problem('INSUFFICIENT_PERMISSIONS', 'Only its creator can make a block private');
        }
        break;
      }
      case 'deleteBlock': {
        // Deleting a block that another user has already deleted is no error.
        const block = space.blocks.get(String(payload.id));
        if (block) requireBlock(payload.id);
        if (payload.id === workspace.rootBlockId) throw invalid('The first page of a workspace stays');
        break;
      }
      case 'addRef':
        requireBlock(payload.from);
        requireBlock(payload.to);
        if (typeof payload.rel !== 'string' || !payload.rel) throw invalid('A reference needs a relation');
        // Only nesting has to stay free of circles; other relations may point both ways.
        if (payload.rel === 'nest') refuseCircle(space, String(payload.from), String(payload.to));
        break;
      case 'updateRef': {
        const ref = requireRef(payload.ref_id);
        // Without a new parent only order, anchor or meta change, which can't close a circle. The
        // nested end can't be changed at all, so the check below takes it from the stored
        // reference.
        if (payload.from === undefined) break;
        requireBlock(payload.from);
        if (ref.rel === 'nest') refuseCircle(space, String(payload.from), ref.toId);
        break;
      }
      case 'removeRef':
        if (!Number.isSafeInteger(payload.ref_id)) throw invalid('Name the reference to remove');
        if (space.ref(BigInt(payload.ref_id as number))) requireRef(payload.ref_id);
        break;
      default:
        throw invalid(`"${op}" is no operation`);
    }
  }
}

/**
 * The lineage begins with the parent itself, so nesting a block in itself is refused too. If A
 * holds B and B holds C, moving A into C finds C, B, A and throws; moving C into A finds only A
 * and passes.
 */
function refuseCircle(space: BlockSpace, parentId: string, childId: string): void {
  if (space.lineage(parentId).includes(childId)) throw invalid('A block cannot be moved into itself');
}

function apply(space: BlockSpace, batch: Batch, { op, payload }: PlannedOp, follow: FollowUp[]): LoggedOp {
  const at = space.nextTime();
  // The expected time serves the check alone: it stays in the logged payload but not in what
  // clients apply.
  const { expected_updated_at: _expected, ...fields } = payload;
  const log = (forward: ForwardMap, inverse: ForwardMap, onlyFor: bigint | undefined) =>
    record(space, batch, { op, payload, forward, inverse, onlyFor, at });

  switch (op) {
    case 'createBlock':
      space.createBlock(batch.workspace.id, fields, batch.actorId, at);
      return log(fields, { id: payload.id }, space.ownerOf(String(payload.id)));

    case 'updateBlock': {
      const block = space.blocks.get(String(payload.id));
      // An earlier operation of the batch may have deleted the block. The update is still logged,
      // with nothing to invert.
      if (!block) return log(fields, {}, undefined);
      const before = space.ownerOf(block.id);
      space.updateBlock(block, fields, at);
      follow.push(() => tellOthers(space, batch, block.id, before));
      // Private before or after, the entry is for the owner alone; the others learn of the change
      // from tellOthers. It runs after the whole batch and compares the owner from before this
      // operation with the final one.
      return log(fields, contentOf(block), before ?? space.ownerOf(block.id));
    }

    case 'deleteBlock': {
      const id = String(payload.id);
      const block = space.blocks.get(id);
      if (!block) return log(fields, {}, undefined);
      const owner = space.ownerOf(id);
      // Nested blocks and comments have to be read before the deletion, which removes the
      // references that lead to them. Whether a child has another parent can only be told after
      // it.
      const nested = space.refsFrom(id).filter(({ rel }) => rel === 'nest');
      const comments = space.refsTo(id).filter(({ rel }) => rel === 'comments_on');
      space.deleteBlock(id);
      // What was nested in it goes with it, unless it stands somewhere else as well.
      const orphans = [
        ...comments.map(({ fromId }) => fromId),
        ...nested.map(({ toId }) => toId).filter((child) => space.parentOf(child) === undefined),
      ];
      // An orphan may be gone by the time this runs, so it is looked up again. Each deletion
      // queues its own orphans in turn.
      follow.push((more) =>
        orphans
          .filter((orphan) => space.blocks.get(orphan))
          .map((orphan) => apply(space, batch, { op: 'deleteBlock', payload: { id: orphan } }, more)),
      );
      return log(fields, { ...contentOf(block), type: block.type }, owner);
    }

    case 'addRef': {
      const ref = space.addRef(batch.workspace.id, fields, batch.actorId, at);
      // The id exists only once the reference is stored, so it is added to what clients apply and
      // to the inverse.
      return log({ ...fields, id: Number(ref.id) }, { ref_id: Number(ref.id) }, ownerOfRef(space, ref));
    }

    case 'updateRef': {
      const ref = space.ref(BigInt(payload.ref_id as number));
      if (!ref) return log(fields, {}, undefined);
      const before = ownerOfRef(space, ref);
      space.updateRef(ref, fields, at);
      follow.push(() => tellOthers(space, batch, ref.toId, before));
      // A missing order key is written as null, because JSON drops undefined and updateRef would
      // then leave the key as it is.
      const inverse = { ref_id: payload.ref_id, from: ref.fromId, order_key: ref.orderKey ?? null };
      return log(fields, inverse, before ?? ownerOfRef(space, ref));
    }

    // After the check, only removeRef gets here.
    default: {
      const ref = space.ref(BigInt(payload.ref_id as number));
      if (!ref) return log(fields, {}, undefined);
      const owner = ownerOfRef(space, ref);
      space.removeRef(ref.id);
      const { fromId: from, toId: to, rel, orderKey = null } = ref;
      return log(fields, { from, to, rel, order_key: orderKey }, owner);
    }
  }
}

/** A page that became private vanishes from the caches of others; one that became public appears there whole. */
function tellOthers(space: BlockSpace, batch: Batch, id: string, before: bigint | undefined): LoggedOp[] {
  const after = space.ownerOf(id);
  const owner = before ?? after;
  // The owner can be undefined only if it was so before and after, which the first comparison
  // covers already; the test narrows the type.
  if (before === after || owner === undefined || !space.blocks.get(id)) return [];
  const at = space.nextTime();
  const log = (op: string, forward: ForwardMap, audience: Pick<LoggedOp, 'onlyFor' | 'notFor'>) =>
    record(space, batch, { op, payload: forward, forward, inverse: {}, ...audience, at });
  const others = { notFor: owner };
  const all = space.seenWith(id);
  // These deletions go into the log alone, for the caches of the others; the stored blocks stay.
  if (after !== undefined) return all.map((hidden) => log('deleteBlock', { id: hidden }, others));
  const shown = all.flatMap((shownId) => space.blocks.get(shownId) ?? []);
  const logRef = (
    { id: refId, fromId: from, toId: to, rel, orderKey }: BlockRef,
    audience: Parameters<typeof log>[2],
  ) => log('addRef', { id: Number(refId), from, to, rel, order_key: orderKey ?? null }, audience);
  /** Private blocks of other users have lost their parent with the page. */
  const places = all.flatMap((shownId) => space.nestedIn(shownId)).filter(({ toId }) => !all.includes(toId));
  // Blocks come before the references that join them. The owner is left out, whose cache held the
  // page all along. A private block nested here is announced to its own owner only.
  return [
    ...shown.map((block) =>
      log(
        'updateBlock',
        {
          ...contentOf(block),
          workspace_id: block.workspaceId,
          type: block.type,
          created_by: Number(block.createdBy),
          created_at: block.createdAt,
        },
        others,
      ),
    ),
    ...shown.flatMap((block) => space.refsTo(block.id)).map((ref) => logRef(ref, others)),
    ...places.map((ref) => logRef(ref, { onlyFor: space.ownerOf(ref.toId) })),
  ];
}

interface Entry {
  op: string;
  payload: ForwardMap;
  forward: ForwardMap;
  inverse: ForwardMap;
  onlyFor?: bigint | undefined;
  notFor?: bigint | undefined;
  at: string;
}

function record(
  space: BlockSpace,
  { workspace, actorId, idempotencyKey, parentOpId }: Batch,
  { op, payload, forward, inverse, onlyFor, notFor, at }: Entry,
): LoggedOp {
  const isAboutRef = op.endsWith('Ref');
  return space.log({
    workspaceId: workspace.id,
    idempotencyKey,
    actorType: 'user',
    actorId,
    op,
    targetBlock: String((isAboutRef ? forward.to : forward.id) ?? ''),
    targetRef: isAboutRef ? BigInt((forward.ref_id ?? forward.id) as number) : undefined,
    payloadJson: JSON.stringify(payload),
    forwardJson: JSON.stringify(forward),
    inverseJson: JSON.stringify(inverse),
    parentOpId,
    appliedAt: at,
    onlyFor,
    notFor,
  });
}

/**
 * One private end is enough to hide a reference.
 */
function ownerOfRef(space: BlockSpace, { fromId, toId }: BlockRef): bigint | undefined {
  return space.ownerOf(toId) ?? space.ownerOf(fromId);
}

/**
 * Null, not undefined, for a missing text: updateBlock clears the text on null but keeps it on
 * undefined, so undoing an update that added a text removes it.
 */
function contentOf({ id, dataJson, text, metaJson }: Block): ForwardMap {
  return { id, data: JSON.parse(dataJson), text: text ?? null, meta: JSON.parse(metaJson) };
}
