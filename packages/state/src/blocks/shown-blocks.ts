// Blocks as the user sees them: the service's state with the optimistic changes that it has not accepted yet. Screens
// and edits read from here. Records and lists are the same objects until they change.
import { type BlockCache, compareRefs, oldestNestRef } from './block-cache.ts';
import type { Block, BlockRef } from './block-records.ts';
import {
  changedBlock,
  type KnownBlocks,
  type PendingOp,
  type PendingOpBatch,
  REL_COMMENTS_ON,
  REL_NEST,
} from './pending-ops.ts';

/** References that the service has not numbered yet: after all others, in the order in which they were made. */
const FIRST_PROVISIONAL_ID = 2 ** 52;
const MOST_OPS_OF_A_BATCH = 2 ** 12;

export function isProvisionalRef(id: number): boolean {
  return id >= FIRST_PROVISIONAL_ID;
}

interface LaidBatch {
  batch: PendingOpBatch;
  ops: readonly PendingOp[];
  firstRefId: number;
  /** Its last operation in the service's log, once the service has taken it. */
  appliedAs?: number;
}

export class ShownBlocks implements KnownBlocks {
  readonly #cache: BlockCache;
  #laid: readonly LaidBatch[] = [];
  #count = 0;
  #layer: Layer | undefined;
  #all: { version: number; blocks: Readonly<Record<string, Block>> } | undefined;
  #allRefs: { version: number; refs: Readonly<Record<string, BlockRef>> } | undefined;

  /** `former`: its batches that the service hasn't taken yet lie here as well. */
  constructor(cache: BlockCache, former?: ShownBlocks) {
    this.#cache = cache;
    if (former) {
      this.#laid = former.#laid.filter(({ appliedAs }) => appliedAs === undefined);
      this.#count = former.#count;
    }
  }

  /** Lays a batch over everything else, until it is `lifted` or the log holds it. */
  lay(batch: PendingOpBatch): void {
    this.#laid = [...this.#laid, this.#numbered(batch)];
  }

  /** Lays these batches, oldest first, over what the service has taken, and no others. Those that lie here already move. */
  layInOrder(batches: readonly PendingOpBatch[]): void {
    const known = new Map(this.#laid.map((laid) => [laid.batch.idempotencyKey, laid]));
    this.#laid = [
      ...this.#laid.filter(({ appliedAs }) => appliedAs !== undefined),
      ...batches.map((batch) => known.get(batch.idempotencyKey) ?? this.#numbered(batch)),
    ];
  }

  lift(idempotencyKey: string): void {
    this.#laid = this.#laid.filter(({ batch }) => batch.idempotencyKey !== idempotencyKey);
  }

  liftAll(): void {
    this.#laid = [];
  }

  /**
   * The service has taken the batch. The cache shows its texts already (unless `isReplay`); new references and what
   * follows from a deletion stay laid over until the log has brought them.
   */
  applied(idempotencyKey: string, lastOpId: number, isReplay: boolean): void {
    this.#laid = this.#laid.map((laid) => {
      if (laid.batch.idempotencyKey !== idempotencyKey) return laid;
      const ops = isReplay
        ? laid.ops
        : laid.ops.filter(({ op }) => op !== 'createBlock' && op !== 'updateBlock');
      return { ...laid, ops, appliedAs: lastOpId };
    });
    this.settle();
  }

  /** After a catch-up: what the log has brought needs no laying over any more. */
  settle(): void {
    const open = this.#laid.filter(
      ({ batch, appliedAs }) =>
        appliedAs === undefined || BigInt(appliedAs) > this.#cache.lastOpId(batch.workspaceID),
    );
    if (open.length < this.#laid.length) this.#laid = open;
  }

  block(id: string): Block | undefined {
    return this.#current().block(id);
  }

  ref(id: number): BlockRef | undefined {
    return this.#current().ref(id);
  }

  nestRefOf(childId: string): BlockRef | undefined {
    return this.#current().nestRefOf(childId);
  }

  /** Ids of the references to a block's children, in order. */
  nestChildren(parentId: string): readonly number[] {
    return this.#current().nestChildren(parentId);
  }

  /** Ids of all other references to a block, oldest first. */
  backlinks(targetId: string): readonly number[] {
    return this.#current().backlinks(targetId);
  }

  /** Moves with every change. */
  get version(): number {
    return this.#current().version;
  }

  /** All blocks that are loaded, in the order of `blocks`, without making a map of them. */
  forEachBlock(visit: (block: Block) => void): void {
    const { changedBlocks } = this.#current();
    this.#cache.forEachBlock((kept, id) => {
      const block = changedBlocks.has(id) ? changedBlocks.get(id) : kept;
      if (block) visit(block);
    });
    for (const [id, block] of changedBlocks) if (block && !this.#cache.block(id)) visit(block);
  }

  /** Everything that is loaded, by id. */
  get blocks(): Readonly<Record<string, Block>> {
    const layer = this.#current();
    if (this.#all?.version !== layer.version) {
      this.#all = { version: layer.version, blocks: overlaid(this.#cache.blocks, layer.changedBlocks) };
    }
    return this.#all.blocks;
  }

  get refs(): Readonly<Record<string, BlockRef>> {
    const layer = this.#current();
    if (this.#allRefs?.version !== layer.version) {
      this.#allRefs = { version: layer.version, refs: overlaid(this.#cache.refs, layer.changedRefs) };
    }
    return this.#allRefs.refs;
  }

  #numbered(batch: PendingOpBatch): LaidBatch {
    const firstRefId = FIRST_PROVISIONAL_ID + this.#count * MOST_OPS_OF_A_BATCH;
    this.#count += 1;
    return { batch, ops: batch.ops, firstRefId };
  }

  #current(): Layer {
    const layer = this.#layer;
    if (layer?.laid === this.#laid && layer.cacheVersion === this.#cache.version) return layer;
    this.#layer = new Layer(this.#cache, this.#laid, layer);
    return this.#layer;
  }
}

function overlaid<Kept>(
  kept: Readonly<Record<string, Kept>>,
  changes: ReadonlyMap<string | number, Kept | undefined>,
): Readonly<Record<string, Kept>> {
  if (changes.size === 0) return kept;
  const all: Record<string, Kept> = { ...kept };
  for (const [key, record] of changes) {
    if (record) all[key] = record;
    else delete all[key];
  }
  return all;
}

/** The result of all optimistic changes, computed again when they or the cache have changed. */
class Layer implements KnownBlocks {
  readonly laid: readonly LaidBatch[];
  readonly cacheVersion: number;
  readonly version: number;
  /** Undefined: gone. */
  readonly changedBlocks = new Map<string, Block | undefined>();
  readonly changedRefs = new Map<number, BlockRef | undefined>();
  readonly #cache: BlockCache;
  /** What each changed block was made of, in order: the same parts give the same record. */
  readonly parts = new Map<string, unknown[]>();
  /** Changed references by the blocks at their ends, now or before. */
  readonly #touched = new Map<string, Set<number>>();
  readonly #children = new Map<string, readonly number[]>();
  readonly #backlinks = new Map<string, readonly number[]>();

  constructor(cache: BlockCache, laid: readonly LaidBatch[], former: Layer | undefined) {
    this.#cache = cache;
    this.laid = laid;
    this.cacheVersion = cache.version;
    this.version = (former?.version ?? 0) + 1;
    for (const { batch, ops, firstRefId } of laid) {
      for (const [position, op] of ops.entries()) this.#apply(op, batch, firstRefId + position);
    }
    for (const [id, parts] of this.parts) {
      const same = sameList(parts, former?.parts.get(id));
      if (same && this.changedBlocks.get(id)) this.changedBlocks.set(id, former?.changedBlocks.get(id));
    }
    for (const id of this.#touched.keys()) {
      const refs = this.#refsTouching(id);
      const children = refs
        .filter(({ from_id, rel }) => from_id === id && rel === REL_NEST)
        .sort(compareRefs);
      const backlinks = refs.filter(({ to_id, rel }) => to_id === id && rel !== REL_NEST).sort(compareRefs);
      this.#children.set(id, idsOf(children, former?.nestChildren(id)));
      this.#backlinks.set(id, idsOf(backlinks, former?.backlinks(id)));
    }
  }

  block(id: string): Block | undefined {
    return this.changedBlocks.has(id) ? this.changedBlocks.get(id) : this.#cache.block(id);
  }

  ref(id: number): BlockRef | undefined {
    return this.changedRefs.has(id) ? this.changedRefs.get(id) : this.#cache.ref(id);
  }

  nestRefOf(childId: string): BlockRef | undefined {
    if (!this.#touched.has(childId)) return this.#cache.nestRefOf(childId);
    return oldestNestRef(this.#refsTouching(childId).filter(({ to_id }) => to_id === childId));
  }

  nestChildren(parentId: string): readonly number[] {
    return this.#children.get(parentId) ?? this.#cache.nestChildren(parentId);
  }

  backlinks(targetId: string): readonly number[] {
    return this.#backlinks.get(targetId) ?? this.#cache.backlinks(targetId);
  }

  #apply(pending: PendingOp, batch: PendingOpBatch, provisionalId: number): void {
    const { op, payload } = pending;
    const at = new Date(batch.enqueuedAt).toISOString();
    switch (op) {
      case 'createBlock': {
        const id = String(payload.id);
        // The log can be faster than the answer.
        if (this.#cache.block(id) || this.changedBlocks.get(id)) return;
        const own = {
          workspace_id: batch.workspaceID,
          created_by: batch.userID,
          created_at: at,
          updated_at: at,
        };
        this.#setBlock(id, { ...payload, ...own } as unknown as Block, pending);
        return;
      }
      case 'updateBlock': {
        const block = this.block(String(payload.id));
        if (block) this.#setBlock(block.id, changedBlock(block, pending), pending);
        return;
      }
      case 'deleteBlock':
        this.#deleteBlock(String(payload.id), pending);
        return;
      case 'addRef': {
        const [from, to, rel] = [String(payload.from), String(payload.to), String(payload.rel)];
        const isThere = this.#refsTouching(from).some((ref) => ref.to_id === to && ref.rel === rel);
        if (isThere || this.#isGone(from) || this.#isGone(to)) return;
        const { order_key = null, anchor = null, meta = {} } = payload as Partial<BlockRef>;
        this.#setRef(provisionalId, {
          id: provisionalId,
          workspace_id: batch.workspaceID,
          from_id: from,
          to_id: to,
          rel,
          order_key,
          anchor,
          meta,
          created_by: batch.userID,
          created_at: at,
          updated_at: at,
        });
        return;
      }
      case 'removeRef':
      case 'updateRef': {
        const ref =
          'child' in payload ? this.nestRefOf(String(payload.child)) : this.ref(Number(payload.ref_id));
        if (!ref) return;
        const {
          from = ref.from_id,
          order_key,
          anchor,
          meta,
        } = payload as Partial<BlockRef> & { from?: string };
        const { order_key: oldKey, anchor: oldAnchor, meta: oldMeta } = ref;
        const changed = {
          ...ref,
          from_id: from,
          order_key: order_key ?? oldKey,
          anchor: anchor ?? oldAnchor,
          meta: meta ?? oldMeta,
        };
        this.#setRef(ref.id, op === 'removeRef' ? undefined : changed);
      }
    }
  }

  #isGone(id: string): boolean {
    return this.changedBlocks.has(id) && !this.changedBlocks.get(id);
  }

  /** With everything that only stands below it, and its comments: as the service will do it. */
  #deleteBlock(id: string, pending: PendingOp): void {
    if (!this.block(id)) return;
    this.#setBlock(id, undefined, pending);
    const refs = this.#refsTouching(id);
    for (const ref of refs) this.#setRef(ref.id, undefined);
    for (const { from_id, to_id, rel } of refs) {
      if (rel === REL_NEST && from_id === id && !this.nestRefOf(to_id)) this.#deleteBlock(to_id, pending);
      if (rel === REL_COMMENTS_ON && to_id === id) this.#deleteBlock(from_id, pending);
    }
  }

  #setBlock(id: string, block: Block | undefined, cause: PendingOp): void {
    const parts = this.parts.get(id);
    if (parts) parts.push(cause);
    else this.parts.set(id, [this.#cache.block(id), cause]);
    this.changedBlocks.set(id, block);
  }

  #setRef(id: number, ref: BlockRef | undefined): void {
    for (const end of [this.ref(id), ref]) {
      if (!end) continue;
      for (const blockId of [end.from_id, end.to_id]) {
        const touched = this.#touched.get(blockId);
        if (touched) touched.add(id);
        else this.#touched.set(blockId, new Set([id]));
      }
    }
    this.changedRefs.set(id, ref);
  }

  #refsTouching(blockId: string): BlockRef[] {
    const touched = this.#touched.get(blockId);
    const kept = this.#cache.refsTouching(blockId);
    if (!touched) return kept;
    const changed = [...touched].flatMap((id) => this.changedRefs.get(id) ?? []);
    return [
      ...kept.filter(({ id }) => !this.changedRefs.has(id)),
      ...changed.filter(({ from_id, to_id }) => from_id === blockId || to_id === blockId),
    ];
  }
}

function sameList(one: readonly unknown[], other: readonly unknown[] | undefined): boolean {
  return one.length === other?.length && one.every((entry, index) => entry === other[index]);
}

/** The former list if the new one equals it. */
function idsOf(refs: readonly BlockRef[], former: readonly number[] | undefined): readonly number[] {
  const ids = refs.map(({ id }) => id);
  return former && sameList(ids, former) ? former : ids;
}
