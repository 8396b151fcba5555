// An organisation's shared pages. Clients change them by batches of operations and follow the log of all of them.
import type { Block, BlockOp } from '@corvantile/schema/blockstore';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import type { Backend, Service } from '../backend.ts';
import { type BlockSpace, blockSpaceOf, type LoggedOp } from '../blocks/block-space.ts';
import { likeness, snippetOf } from '../blocks/likeness.ts';
import { createWorkspace } from '../blocks/new-workspace.ts';
import { applyBatch } from '../blocks/operations.ts';
import { notFound } from '../frame/problem.ts';
import { memberships, type OrganizationRecord } from '../records/accounts.ts';
import { seedBlocks } from '../seed/blocks.ts';

/**
 * Upper bound for one answer of streamOps, however much the client asks for.
 */
const LARGEST_PAGE = 500;

export const blockstoreService: Service = {
  routes(router, backend) {
    const { store, access } = backend;
    const space = blockSpaceOf(store);
    const workspaceOf = (org: OrganizationRecord, id: string) => {
      const workspace = space.workspaces.get(id);
      // An unknown id and a workspace of another organisation are refused alike. Handlers that
      // take a workspace id call this before they touch its blocks or its log.
      if (workspace?.organizationId !== org.id) throw notFound('Workspace');
      return workspace;
    };

    router.service(BlockstoreService, {
      applyOps(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        const workspace = workspaceOf(org, request.workspaceId);
        // A client that got no answer can send the same batch again under the same key. If the log
        // already holds operations for that key in this workspace, their ids are returned and
        // nothing is applied or published a second time.
        const before = space.opsOfBatch(workspace.id, request.idempotencyKey);
        if (before.length > 0) {
          return {
            opIds: idsOf(before, request.ops.length),
            wasReplay: true,
            parentOpId: request.parentOpId,
          };
        }
        const applied = applyBatch(space, {
          workspace,
          actorId: user.id,
          ops: request.ops,
          idempotencyKey: request.idempotencyKey,
          parentOpId: request.parentOpId,
        });
        // Events go out only after applyBatch has returned, so a batch that throws is not
        // announced to anyone. All logged operations are sent, including those that merely
        // followed from the requested ones.
        for (const op of applied) publish(backend, org, op);
        return { opIds: idsOf(applied, request.ops.length), parentOpId: request.parentOpId };
      },

      listWorkspaces({ orgSlug }, context) {
        const { org } = access.member(context, orgSlug);
        return { items: space.workspaces.all().filter(({ organizationId }) => organizationId === org.id) };
      },

      ensureDefaultWorkspace({ orgSlug }, context) {
        const { org, user } = access.member(context, orgSlug);
        // The first workspace found for the organisation counts as the default; createWorkspace
        // runs only when there is none.
        return (
          space.workspaces.all().find(({ organizationId }) => organizationId === org.id) ??
          space.together(() => createWorkspace(space, org, user.id))
        );
      },

      getSubtree({ orgSlug, workspaceId, rootId, maxDepth }, context) {
        const { org, user } = access.member(context, orgSlug);
        workspaceOf(org, workspaceId);
        const root = space.blocks.get(rootId);
        // The root has to lie in the named workspace and be visible to the user; otherwise the
        // answer is the same as for a page that does not exist.
        if (root?.workspaceId !== workspaceId || !maySee(space, user.id, rootId)) throw notFound('Page');
        // Serves as the result and as the record of visited blocks. The root is in it from the
        // start, so a reference leading back to it does not start the walk again.
        const blocks = new Map<string, Block>([[rootId, root]]);
        const refs = [];
        let level = [rootId];
        // Walks breadth first, one level for each pass. A maxDepth of 1 gives the root with its
        // direct children and comments; 0 or none falls back to 64 levels. The walk ends early
        // when a level brings no new blocks.
        for (let depth = 0; level.length > 0 && depth < (maxDepth || 64); depth++) {
          const next: string[] = [];
          for (const id of level) {
            const below = space.refsFrom(id).filter(({ rel }) => rel === 'nest');
            // The two relations point in opposite ways: 'nest' runs from parent to child,
            // 'comments_on' from the comment to the block it is about. Hence one is looked up by
            // its start and the other by its end, and otherId picks the far side.
            const comments = space.refsTo(id).filter(({ rel }) => rel === 'comments_on');
            for (const ref of [...below, ...comments]) {
              const otherId = ref.rel === 'nest' ? ref.toId : ref.fromId;
              const other = space.blocks.get(otherId);
              // Must come before the reference is kept, so that no reference in the answer names a
              // block that is missing from it.
              if (!other || !maySee(space, user.id, otherId)) continue;
              // Kept even if the block was reached before: a block with two parents is returned
              // once but with both references, and its own children are walked only once.
              refs.push(ref);
              if (blocks.has(otherId)) continue;
              blocks.set(otherId, other);
              next.push(otherId);
            }
          }
          level = next;
        }
        return { blocks: [...blocks.values()], refs };
      },

      streamOps({ orgSlug, workspaceId, after, limit }, context) {
        const { org, user } = access.member(context, orgSlug);
        workspaceOf(org, workspaceId);
        // A limit of 0 or less means 200, 50 stays 50, and 1000 is cut to 500.
        const most = Math.min(LARGEST_PAGE, limit > 0 ? limit : 200);
        // The same test picks the audience in publish, so a client reading the log and one
        // listening to events are shown the same operations.
        return { items: space.opsAfter(workspaceId, after, most, (op) => isFor(op, user.id)) };
      },

      listTypeDefs({ orgSlug, workspaceId }, context) {
        const { org, user } = access.member(context, orgSlug);
        workspaceOf(org, workspaceId);
        // Type definitions are ordinary blocks of type 'block_type_def', so the usual rule of
        // visibility applies to them too.
        return {
          items: space.blocks
            .all()
            .filter(
              (block) =>
                block.workspaceId === workspaceId &&
                block.type === 'block_type_def' &&
                maySee(space, user.id, block.id),
            ),
        };
      },

      semanticSearch({ orgSlug, workspaceId, query, topK, minScore = 0.3, type }, context) {
        const { org, user } = access.member(context, orgSlug);
        workspaceOf(org, workspaceId);
        // Blocks without text are dropped before scoring. The score threshold and visibility are
        // checked before sorting and cutting, so hidden blocks take no places among the best hits.
        const hits = space.blocks
          .all()
          .filter(
            (block) => block.workspaceId === workspaceId && block.text && (!type || block.type === type),
          )
          .map(({ id, type: blockType, text = '' }) => ({
            blockId: id,
            type: blockType,
            snippet: snippetOf(query, text),
            score: likeness(query, text),
          }))
          .filter(({ blockId, score }) => score >= minScore && maySee(space, user.id, blockId))
          .sort((one, other) => other.score - one.score);
        // Without a positive topK ten hits are returned; 250 is cut to 100.
        return { hits: hits.slice(0, Math.min(100, topK && topK > 0 ? topK : 10)) };
      },
    });
  },

  seed: seedBlocks,
};

/** One for each operation of the request; what followed from them is in the log alone. */
function idsOf(ops: readonly BlockOp[], count: number): bigint[] {
  // Relies on the requested operations standing first and in order. If a request of two operations
  // led to five in the log, the first two ids are returned.
  return ops.slice(0, count).map(({ id }) => id);
}

function maySee(space: BlockSpace, userId: bigint, blockId: string): boolean {
  // A block without an owner falls back to the asking user and so is visible to everybody. If user
  // 7 owns it, the test holds for 7 and fails for 8.
  return (space.ownerOf(blockId) ?? userId) === userId;
}

function isFor({ onlyFor, notFor }: LoggedOp, userId: bigint): boolean {
  // With onlyFor set to 7, user 7 alone passes; with notFor set to 7, everybody else does. With
  // neither, the operation is for all.
  return (onlyFor === undefined || onlyFor === userId) && notFor !== userId;
}

/** Sends an operation to all members who may see it, in the form in which caches keep operations. */
function publish({ store, events }: Backend, org: OrganizationRecord, op: LoggedOp): void {
  const audience = memberships(store)
    .filter(({ orgId, userId }) => orgId === org.id && isFor(op, userId))
    .map(({ userId }) => userId);
  // Ids are turned into numbers because JSON has no bigint and JSON.stringify throws on one. The
  // three stored JSON texts are parsed so that they nest as objects and are not encoded twice.
  // Absent references are left out altogether.
  const json = {
    id: Number(op.id),
    workspace_id: op.workspaceId,
    idempotency_key: op.idempotencyKey,
    actor_type: op.actorType,
    actor_id: Number(op.actorId),
    op: op.op,
    target_block: op.targetBlock,
    ...(op.targetRef === undefined ? {} : { target_ref: Number(op.targetRef) }),
    payload: JSON.parse(op.payloadJson),
    forward: JSON.parse(op.forwardJson),
    inverse: JSON.parse(op.inverseJson),
    ...(op.parentOpId === undefined ? {} : { parent_op_id: Number(op.parentOpId) }),
    applied_at: op.appliedAt,
  };
  events.publish(org.id, 'blockstore:op', json, audience);
}
