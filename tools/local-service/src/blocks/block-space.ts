// All pages of all organisations: blocks, the references between them, and the log of every operation. Lives in memory
// and writes each change through; the rest of the service changes blocks only by operations.
import { create } from '@bufbuild/protobuf';
import {
  type Block,
  type BlockOp,
  BlockOpSchema,
  type BlockRef,
  BlockRefSchema,
  BlockSchema,
  type Workspace,
  WorkspaceSchema,
} from '@corvantile/schema/blockstore';
import type { Collection, Store, StoredRecord } from '../frame/store.ts';
import type { ForwardMap } from './operations.ts';

interface Kept<T> extends StoredRecord {
  value: T;
}

/**
 * An entry of the log, and who may read it if not all members may: private pages are readable for their owner alone.
 */
export interface LoggedOp extends BlockOp {
  onlyFor?: bigint | undefined;
  notFor?: bigint | undefined;
}

/** Collections count their records; blocks and workspaces have names of their own. */
class NamedRecords<T extends { id: string }> {
  readonly #collection: Collection<Kept<T>>;
  readonly #numbers = new Map<string, bigint>();

  constructor(collection: Collection<Kept<T>>) {
    this.#collection = collection;
  }

  index(): void {
    this.#numbers.clear();
    for (const { id, value } of this.#collection.all()) this.#numbers.set(value.id, id);
  }

  get(id: string): T | undefined {
    const number = this.#numbers.get(id);
    return number === undefined ? undefined : this.#collection.get(number)?.value;
  }

  all(): T[] {
    return this.#collection.all().map(({ value }) => value);
  }

  set(value: T): void {
    const number = this.#numbers.get(value.id);
    if (number === undefined) this.#numbers.set(value.id, this.#collection.add({ value }).id);
    else this.#collection.change(number, { value });
  }

  delete(id: string): void {
    const number = this.#numbers.get(id);
    if (number === undefined) return;
    this.#numbers.delete(id);
    this.#collection.remove(number);
  }
}

const spaces = new WeakMap<Store, BlockSpace>();

/** The pages in that data file. */
export function blockSpaceOf(store: Store): BlockSpace {
  let space = spaces.get(store);
  if (!space) {
    space = new BlockSpace(store);
    spaces.set(store, space);
  }
  return space;
}

export class BlockSpace {
  readonly #store: Store;
  readonly workspaces: NamedRecords<Workspace>;
  readonly blocks: NamedRecords<Block>;
  readonly #refs: Collection<BlockRef>;
  readonly #ops: Collection<LoggedOp>;
  /** The log of each workspace, oldest first, and the operations of each of its batches. */
  readonly #logs = new Map<string, LoggedOp[]>();
  readonly #batches = new Map<string, LoggedOp[]>();
  readonly #refsFrom = new Map<string, Set<bigint>>();
  readonly #refsTo = new Map<string, Set<bigint>>();
  /** ISO 8601. */
  #lastChangeAt = '';

  constructor(store: Store) {
    this.#store = store;
    this.workspaces = new NamedRecords(store.collection('block_workspaces'));
    this.blocks = new NamedRecords(store.collection('blocks'));
    this.#refs = store.collection('block_refs');
    this.#ops = store.collection('block_ops');
    this.#indexAll();
  }

  /** Either all changes of the work are kept, or none. */
  together<T>(work: () => T): T {
    try {
      return this.#store.together(work);
    } catch (error) {
      this.#indexAll();
      throw error;
    }
  }

  #indexAll(): void {
    for (const index of [this.#logs, this.#batches, this.#refsFrom, this.#refsTo]) index.clear();
    this.workspaces.index();
    this.blocks.index();
    for (const ref of this.#refs.all()) this.#index(ref);
    for (const op of this.#ops.all()) this.#enter(op);
  }

  addWorkspace(workspace: Omit<Workspace, '$typeName'>): Workspace {
    const created = create(WorkspaceSchema, workspace);
    this.workspaces.set(created);
    return created;
  }

  ref(id: bigint): BlockRef | undefined {
    return this.#refs.get(id);
  }

  refsFrom(blockId: string): BlockRef[] {
    return this.#resolve(this.#refsFrom.get(blockId));
  }

  refsTo(blockId: string): BlockRef[] {
    return this.#resolve(this.#refsTo.get(blockId));
  }

  /** The block that this one is nested in. */
  parentOf(blockId: string): string | undefined {
    return this.refsTo(blockId).find(({ rel }) => rel === 'nest')?.fromId;
  }

  /** The block and everything above it; a circle ends where it closes. */
  lineage(blockId: string): string[] {
    const line: string[] = [];
    for (let id: string | undefined = blockId; id && !line.includes(id); id = this.parentOf(id))
      line.push(id);
    return line;
  }

  /** The owner of the private page that the block is or stands on; undefined when all members may see it. */
  ownerOf(blockId: string): bigint | undefined {
    for (const id of this.lineage(blockId)) {
      const block = this.blocks.get(id);
      if (block && isPrivate(block)) return block.createdBy;
    }
    return undefined;
  }

  /**
   * The block and what is nested in it, from the top. Private blocks below it are left out with everything in them:
   * their visibility doesn't depend on this block.
   */
  seenWith(blockId: string): string[] {
    const found = new Set([blockId]);
    for (const id of found) {
      for (const { toId } of this.nestedIn(id)) {
        const block = this.blocks.get(toId);
        if (block && !isPrivate(block)) found.add(toId);
      }
    }
    return [...found];
  }

  nestedIn(blockId: string): BlockRef[] {
    return this.refsFrom(blockId).filter(({ rel }) => rel === 'nest');
  }

  /** Later operations that match, oldest first, at most so many. */
  opsAfter(
    workspaceId: string,
    after: bigint,
    limit: number,
    matches: (op: LoggedOp) => boolean,
  ): LoggedOp[] {
    const log = this.#logs.get(workspaceId) ?? [];
    const found: LoggedOp[] = [];
    for (let at = firstAfter(log, after); at < log.length && found.length < limit; at++) {
      if (matches(log[at]!)) found.push(log[at]!);
    }
    return found;
  }

  opsOfBatch(workspaceId: string, idempotencyKey: string): LoggedOp[] {
    return this.#batches.get(`${workspaceId} ${idempotencyKey}`) ?? [];
  }

  /** Writes an operation into the log and gives it its id. */
  log({ onlyFor, notFor, ...op }: Omit<LoggedOp, 'id' | '$typeName'>): LoggedOp {
    const logged = this.#ops.add({ ...create(BlockOpSchema, op), onlyFor, notFor });
    this.#enter(logged);
    return logged;
  }

  /** The time of the next change: later than all before it, even if this machine's clock was set back. */
  nextTime(): string {
    const earliest = this.#lastChangeAt ? Date.parse(this.#lastChangeAt) + 1 : 0;
    this.#lastChangeAt = new Date(Math.max(Date.now(), earliest)).toISOString();
    return this.#lastChangeAt;
  }

  #enter(op: LoggedOp): void {
    if (op.appliedAt > this.#lastChangeAt) this.#lastChangeAt = op.appliedAt;
    addTo(this.#logs, op.workspaceId, op);
    if (op.idempotencyKey) addTo(this.#batches, `${op.workspaceId} ${op.idempotencyKey}`, op);
  }

  createBlock(workspaceId: string, forward: ForwardMap, createdBy: bigint, at: string): void {
    this.blocks.set(
      create(BlockSchema, {
        id: forward.id as string,
        workspaceId,
        type: forward.type as string,
        dataJson: JSON.stringify(forward.data ?? {}),
        ...(typeof forward.text === 'string' ? { text: forward.text } : {}),
        metaJson: JSON.stringify(forward.meta ?? {}),
        createdBy,
        createdAt: at,
        updatedAt: at,
      }),
    );
  }

  updateBlock(block: Block, { data, text, meta }: ForwardMap, at: string): void {
    this.blocks.set({
      ...block,
      ...(data === undefined ? {} : { dataJson: JSON.stringify(data) }),
      ...(text === undefined ? {} : { text: typeof text === 'string' ? text : undefined }),
      ...(meta === undefined ? {} : { metaJson: JSON.stringify(meta) }),
      updatedAt: at,
    });
  }

  /** The block with every reference from and to it. */
  deleteBlock(id: string): void {
    for (const ref of [...this.refsFrom(id), ...this.refsTo(id)]) this.removeRef(ref.id);
    this.blocks.delete(id);
  }

  addRef(workspaceId: string, forward: ForwardMap, createdBy: bigint, at: string): BlockRef {
    const ref = this.#refs.add(
      create(BlockRefSchema, {
        workspaceId,
        fromId: forward.from as string,
        toId: forward.to as string,
        rel: forward.rel as string,
        ...(typeof forward.order_key === 'string' ? { orderKey: forward.order_key } : {}),
        ...(typeof forward.anchor === 'string' ? { anchor: forward.anchor } : {}),
        metaJson: JSON.stringify(forward.meta ?? {}),
        createdBy,
        createdAt: at,
        updatedAt: at,
      }),
    );
    this.#index(ref);
    return ref;
  }

  updateRef(ref: BlockRef, forward: ForwardMap, at: string): void {
    this.#unindex(ref);
    const text = (value: unknown) => (typeof value === 'string' ? value : undefined);
    const changed = this.#refs.change(ref.id, {
      ...(forward.from === undefined ? {} : { fromId: forward.from as string }),
      ...(forward.order_key === undefined ? {} : { orderKey: text(forward.order_key) }),
      ...(forward.anchor === undefined ? {} : { anchor: text(forward.anchor) }),
      ...(forward.meta === undefined ? {} : { metaJson: JSON.stringify(forward.meta) }),
      updatedAt: at,
    });
    this.#index(changed);
  }

  removeRef(id: bigint): void {
    const ref = this.#refs.get(id);
    if (!ref) return;
    this.#unindex(ref);
    this.#refs.remove(id);
  }

  #resolve(ids: Set<bigint> | undefined): BlockRef[] {
    return [...(ids ?? [])].flatMap((id) => this.#refs.get(id) ?? []);
  }

  #index({ id, fromId, toId }: BlockRef): void {
    for (const [index, blockId] of [
      [this.#refsFrom, fromId],
      [this.#refsTo, toId],
    ] as const) {
      const ids = index.get(blockId);
      if (ids) ids.add(id);
      else index.set(blockId, new Set([id]));
    }
  }

  #unindex({ id, fromId, toId }: BlockRef): void {
    this.#refsFrom.get(fromId)?.delete(id);
    this.#refsTo.get(toId)?.delete(id);
  }
}

function isPrivate({ metaJson }: Block): boolean {
  return metaJson.includes('"private"') && JSON.parse(metaJson).acl?.visibility === 'private';
}

function addTo(lists: Map<string, LoggedOp[]>, key: string, op: LoggedOp): void {
  const list = lists.get(key);
  if (list) list.push(op);
  else lists.set(key, [op]);
}

/** The place of the first operation with a greater id. */
function firstAfter(log: readonly LoggedOp[], id: bigint): number {
  let [from, to] = [0, log.length];
  while (from < to) {
    const middle = (from + to) >> 1;
    if (log[middle]!.id > id) to = middle;
    else from = middle + 1;
  }
  return from;
}
