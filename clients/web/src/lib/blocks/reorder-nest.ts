// Moves a block to the position of one of its siblings.

import { updateRefOp } from '@corvantile/state/blocks/pending-ops.ts';
import { nameOf, nestRefs, orderKeyAt } from './block-dispatcher.ts';
import { dispatchOps } from './dispatch-ops.ts';

/** A block that moves down is placed after the target, one that moves up before it. */
export async function reorderNest(
  workspaceId: string,
  parentId: string,
  movedRefId: number,
  targetRefId: number,
): Promise<void> {
  const refs = nestRefs(parentId);
  const indexOf = (id: number) => refs.findIndex((ref) => ref.id === id);
  const [moved, target] = [indexOf(movedRefId), indexOf(targetRefId)];
  if (moved < 0 || target < 0 || moved === target) return;
  // Without the moved block, the target's index is the block's new index.
  const { key, makeRoom } = orderKeyAt(refs.toSpliced(moved, 1), target);
  await dispatchOps(workspaceId, [updateRefOp(nameOf(movedRefId), { order_key: key }), ...makeRoom]);
}
