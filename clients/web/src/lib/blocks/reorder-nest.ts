// Puts a block at the place of one of its siblings.

import { updateRefOp } from '@corvantile/state/blocks/pending-ops.ts';
import { nameOf, nestRefs, orderKeyAt } from './block-dispatcher.ts';
import { dispatchOps } from './dispatch-ops.ts';

/** Moving down it ends right after the target, moving up right before it. */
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
  // In the list without it, the target's index is the one that the block is to have.
  const { key, makeRoom } = orderKeyAt(refs.toSpliced(moved, 1), target);
  await dispatchOps(workspaceId, [updateRefOp(nameOf(movedRefId), { order_key: key }), ...makeRoom]);
}
