// The blocks, references and workspaces of an organisation's pages, as far as they are loaded. The service's operation
// log changes them; an operation costs the same however many blocks there are.
import {
  ApplyRemoteOpRequestSchema,
  ProjectLocalOpsRequestSchema,
  ReplaceWorkspacesRequestSchema,
  UpsertBlocksRequestSchema,
  UpsertRefsRequestSchema,
  UpsertWorkspaceRequestSchema,
} from '@corvantile/schema/blockstore_state';
import { decodeMessage, type EncodedMessage } from '../messages/encoded.ts';
import { isJsonObject, type JsonObject, parseJsonObject } from '../messages/json-text.ts';
import {
  type Block,
  type BlockOp,
  type BlockRef,
  type BlockWorkspace,
  blockFromProto,
  parseJsonMap,
  refFromProto,
  workspaceFromProto,
} from './block-records.ts';
import { VersionedRecords } from './versioned-records.ts';

/** What the cache reads of an operation. */
export type AppliedOp = Pick<BlockOp, 'id' | 'workspace_id' | 'op' | 'forward' | 'applied_at'> &
  Partial<Pick<BlockOp, 'actor_type' | 'actor_id'>>;

/** Asks for the operations after the given one, in order, at most so many. */
export type FetchOps = (after: number, limit: number) => Promise<readonly AppliedOp[]>;

export const CATCH_UP_PAGE = 500;

const NO_REFS: readonly number[] = [];

function isText(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}

function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

const OBJECTS = ['data', 'meta'];
const TEXTS = ['text', 'order_key', 'anchor'];

/** The service passes on what clients send, unchecked. Every window relies on the types of these fields. */
function cleaned(forward: JsonObject): JsonObject {
  const clean = { ...forward };
  for (const key of OBJECTS) if (key in clean && !isJsonObject(clean[key])) clean[key] = {};
  for (const key of TEXTS) if (key in clean) clean[key] = textOrNull(clean[key]);
  if (!isText(clean.type)) delete clean.type;
  return clean;
}

/** The user behind an operation; agents have ids of their own. */
function userOf(op: AppliedOp): number | undefined {
  return op.actor_type === undefined || op.actor_type === 'user' ? op.actor_id : undefined;
}

export function oldestNestRef(refs: readonly BlockRef[]): BlockRef | undefined {
  return refs
    .filter(({ rel, id }) => rel === 'nest' && typeof id === 'number')
    .reduce<BlockRef | undefined>((oldest, ref) => (oldest && oldest.id < ref.id ? oldest : ref), undefined);
}

/** Keyed references first, by their keys; then by id. */
export function compareRefs(a: BlockRef, b: BlockRef): number {
  const keyA = a.order_key ?? '';
  const keyB = b.order_key ?? '';
  if (keyA === keyB) return (a.id ?? 0) - (b.id ?? 0);
  if (keyA === '') return 1;
  if (keyB === '') return -1;
  return keyA < keyB ? -1 : 1;
}

export class BlockCache {
  readonly #blocks = new VersionedRecords<Block>(({ type }) => type !== undefined);
  readonly #refs = new VersionedRecords<BlockRef>();
  /** Keys of the references that begin or end at a block. */
  readonly #refsFrom = new Map<string, Set<string>>();
  readonly #refsTo = new Map<string, Set<string>>();
  /** Ordered when first read after a change. */
  readonly #children = new Map<string, readonly number[]>();
  readonly #backlinks = new Map<string, readonly number[]>();
  #childrenIndex: Readonly<Record<string, readonly number[]>> | undefined;
  #workspaces: Readonly<Record<string, BlockWorkspace>>;
  #lastOpIds: Readonly<Record<string, number>> = {};
  readonly #newestOpIds = new Map<string, number>();
  /**
   * Operations from logs that have not been read to their ends. They are applied together, since a later one may delete
   * what an earlier one has created, or what the service has sent includes them already.
   */
  readonly #read = new Map<string, AppliedOp[]>();
  readonly #catchUps = new Map<string, { running: Promise<number>; again: boolean }>();

  constructor(workspaces: Readonly<Record<string, BlockWorkspace>> = {}) {
    this.#workspaces = workspaces;
  }

  // Reading. Records, lists and maps are the same objects until they change. ---------------------------------------

  get blocks(): Readonly<Record<string, Block>> {
    return this.#blocks.all;
  }

  get refs(): Readonly<Record<string, BlockRef>> {
    return this.#refs.all;
  }

  get workspaces(): Readonly<Record<string, BlockWorkspace>> {
    return this.#workspaces;
  }

  /** The last operation of the log that was taken in, by workspace. Its keys are the workspaces that are loaded. */
  get lastOpIds(): Readonly<Record<string, number>> {
    return this.#lastOpIds;
  }

  /** Moves with every change of blocks and references. */
  get version(): number {
    return this.#blocks.version + this.#refs.version;
  }

  forEachBlock(visit: (block: Block, id: string) => void): void {
    this.#blocks.forEach(visit);
  }

  block(id: string): Block | undefined {
    return this.#blocks.get(id);
  }

  ref(id: number | string): BlockRef | undefined {
    return this.#refs.get(String(id));
  }

  /** Ids of the references to a block's children, in order. */
  nestChildren(parentId: string): readonly number[] {
    return this.#ordered(this.#children, this.#refsFrom, parentId, (ref) => ref.rel === 'nest');
  }

  /** Ids of all other references to a block, comments among them. */
  backlinks(targetId: string): readonly number[] {
    return this.#ordered(this.#backlinks, this.#refsTo, targetId, (ref) => ref.rel !== 'nest');
  }

  /** All references that begin or end at a block. */
  refsTouching(blockId: string): BlockRef[] {
    const keys = new Set([...(this.#refsFrom.get(blockId) ?? []), ...(this.#refsTo.get(blockId) ?? [])]);
    return this.#refsOf(keys);
  }

  /** The reference that nests a block: the oldest, when there are several. */
  nestRefOf(childId: string): BlockRef | undefined {
    return oldestNestRef(this.#refsOf(this.#refsTo.get(childId) ?? []));
  }

  get nestChildrenIndex(): Readonly<Record<string, readonly number[]>> {
    this.#childrenIndex ??= Object.fromEntries(
      [...this.#refsFrom.keys()]
        .map((parentId) => [parentId, this.nestChildren(parentId)] as const)
        .filter(([, children]) => children.length > 0),
    );
    return this.#childrenIndex;
  }

  blocksJson(): string {
    return JSON.stringify(this.blocks);
  }

  refsJson(): string {
    return JSON.stringify(this.refs);
  }

  nestChildrenJson(): string {
    return JSON.stringify(this.nestChildrenIndex);
  }

  workspacesJson(): string {
    return JSON.stringify(this.workspaces);
  }

  lastOpIdsJson(): string {
    return JSON.stringify(this.lastOpIds);
  }

  getBlockJson(id: string): string | null {
    const block = this.block(id);
    return block ? JSON.stringify(block) : null;
  }

  /** 0 when the workspace isn't loaded. */
  lastOpId(workspaceId: string): bigint {
    return BigInt(this.#lastOpIds[workspaceId] ?? 0);
  }

  /** The last operation that is known, by event, from the log or as an own edit. Earlier ones may still be missing. */
  newestOpId(workspaceId: string): number {
    return Math.max(this.#newestOpIds.get(workspaceId) ?? 0, this.#lastOpIds[workspaceId] ?? 0);
  }

  // Operations. ------------------------------------------------------------------------------------------------------

  /**
   * Applies one operation, from an event or from the log. Malformed ones change nothing. The place in the log doesn't
   * move: earlier operations of other clients may still be on their way.
   */
  applyOp(received: AppliedOp): void {
    const forward = cleaned(received.forward);
    const op = { ...received, forward };
    this.#newestOpIds.set(op.workspace_id, Math.max(op.id, this.newestOpId(op.workspace_id)));
    switch (op.op) {
      case 'createBlock':
        if (isText(forward.id) && isText(forward.type)) this.#createBlock(op, forward.id, forward.type);
        break;
      case 'updateBlock':
        if (isText(forward.id)) {
          // A block that was hidden from this user and is shown again comes as a whole.
          const revives = isText(forward.type);
          this.#blocks.layOver(forward.id, { ...forward, updated_at: op.applied_at }, op.id, revives);
        }
        break;
      case 'deleteBlock':
        if (isText(forward.id)) this.#deleteBlock(forward.id, op.id);
        break;
      case 'addRef':
        if (typeof forward.id === 'number') this.#addRef(op, forward.id);
        break;
      case 'removeRef':
        if (typeof forward.ref_id === 'number') {
          this.#changeRef(String(forward.ref_id), (key) => this.#refs.remove(key, op.id));
        }
        break;
      case 'updateRef':
        if (typeof forward.ref_id === 'number') this.#updateRef(op, forward.ref_id);
        break;
    }
  }

  /** A text that holds no operation changes nothing. */
  applyRemoteOp(request: EncodedMessage): void {
    const op = parseJsonObject(decodeMessage(ApplyRemoteOpRequestSchema, request).opJson);
    if (op) this.applyOp(normalizedOp(op));
  }

  /**
   * Applies this window's batch at once, under the ids that the service gave its operations. New references wait for
   * the log, which holds their ids; a replayed batch is known already.
   */
  projectLocalOps(message: EncodedMessage): void {
    const { request, result } = decodeMessage(ProjectLocalOpsRequestSchema, message);
    if (!request || !result || result.wasReplay) return;
    for (const [position, { op, payloadJson }] of request.ops.entries()) {
      const id = result.opIds[position];
      if (id === undefined || op === 'addRef' || op === 'removeRef' || op === 'updateRef') continue;
      this.applyOp({
        id: Number(id),
        workspace_id: request.workspaceId,
        op,
        forward: parseJsonMap(payloadJson),
        applied_at: '',
      });
    }
  }

  /**
   * Takes in the log from where it was left to its end, and gives the number of operations: redraw once when it
   * settles. Calls that overlap share one run, which looks once more at its end. After a failure the next run goes on.
   */
  catchUp(workspaceId: string, fetchOps: FetchOps): Promise<number> {
    const current = this.#catchUps.get(workspaceId);
    if (current) {
      current.again = true;
      return current.running;
    }
    const run = { running: Promise.resolve(0), again: false };
    this.#catchUps.set(workspaceId, run);
    run.running = this.#followLog(workspaceId, fetchOps, run).finally(() =>
      this.#catchUps.delete(workspaceId),
    );
    return run.running;
  }

  async #followLog(workspaceId: string, fetchOps: FetchOps, run: { again: boolean }): Promise<number> {
    const read = this.#read.get(workspaceId) ?? [];
    this.#read.set(workspaceId, read);
    let applied = 0;
    for (;;) {
      run.again = false;
      const before = read.at(-1)?.id ?? this.#lastOpIds[workspaceId] ?? 0;
      const page = await fetchOps(before, CATCH_UP_PAGE);
      read.push(...page);
      const last = read.at(-1)?.id ?? before;
      if (page.length >= CATCH_UP_PAGE && last > before) continue;
      const ops = read.splice(0);
      for (const op of ops) this.applyOp(op);
      applied += ops.length;
      this.setLastOpId(workspaceId, last);
      if (!run.again) return applied;
    }
  }

  #refsOf(keys: Iterable<string>): BlockRef[] {
    return Array.from(keys, (key) => this.#refs.get(key)!);
  }

  /** A workspace counts as loaded as soon as its place in the log is known, even if that is 0. */
  setLastOpId(workspaceId: string, opId: number | bigint): void {
    if (this.#lastOpIds[workspaceId] === Number(opId)) return;
    this.#lastOpIds = { ...this.#lastOpIds, [workspaceId]: Number(opId) };
  }

  // Records as the service sends them. -------------------------------------------------------------------------------

  upsertBlocks(request: EncodedMessage): void {
    const { blocks, knownOp } = decodeMessage(UpsertBlocksRequestSchema, request);
    for (const message of blocks) {
      const block = blockFromProto(message);
      this.#blocks.takeFetched(block.id, block, Number(knownOp ?? this.newestOpId(block.workspace_id)));
    }
  }

  upsertRefs(request: EncodedMessage): void {
    const { refs, knownOp } = decodeMessage(UpsertRefsRequestSchema, request);
    for (const message of refs) {
      const ref = refFromProto(message);
      const known = Number(knownOp ?? this.newestOpId(ref.workspace_id));
      if ([ref.from_id, ref.to_id].some((id) => this.#blocks.wasRemovedAfter(id, known))) continue;
      this.#changeRef(String(ref.id), (key) => this.#refs.takeFetched(key, ref, known));
    }
  }

  /** False when the request holds no workspace. */
  upsertWorkspace(request: EncodedMessage): boolean {
    const { workspace } = decodeMessage(UpsertWorkspaceRequestSchema, request);
    if (!workspace) return false;
    this.#workspaces = { ...this.#workspaces, [workspace.id]: workspaceFromProto(workspace) };
    return true;
  }

  replaceWorkspaces(request: EncodedMessage): void {
    const { workspaces } = decodeMessage(ReplaceWorkspacesRequestSchema, request);
    this.#workspaces = Object.fromEntries(
      workspaces.map((workspace) => [workspace.id, workspaceFromProto(workspace)]),
    );
  }

  // ------------------------------------------------------------------------------------------------------------------

  #createBlock(op: AppliedOp, id: string, type: string): void {
    const known = this.#blocks.get(id);
    const fields: Partial<Block> = {
      id,
      workspace_id: op.workspace_id,
      type,
      data: (op.forward.data as JsonObject | undefined) ?? {},
      text: textOrNull(op.forward.text),
      meta: (op.forward.meta as JsonObject | undefined) ?? {},
      created_at: known?.created_at || op.applied_at,
      updated_at: op.applied_at,
    };
    const creator = known?.created_by ?? userOf(op);
    if (creator !== undefined) fields.created_by = creator;
    this.#blocks.layOver(id, fields, op.id, true);
  }

  #deleteBlock(id: string, opId: number): void {
    this.#blocks.remove(id, opId);
    for (const key of [...(this.#refsFrom.get(id) ?? []), ...(this.#refsTo.get(id) ?? [])]) {
      this.#changeRef(key, () => this.#refs.remove(key, opId));
    }
  }

  #addRef(op: AppliedOp, id: number): void {
    const { from, to, rel, order_key, anchor, meta } = op.forward;
    if (!isText(from) || !isText(to) || !isText(rel)) return;
    // Deleting a block removes its references too, including those that arrive later.
    if ([from, to].some((end) => this.#blocks.wasRemovedAfter(end, op.id))) return;
    const fields: Partial<BlockRef> = {
      id,
      workspace_id: op.workspace_id,
      from_id: from,
      to_id: to,
      rel,
      order_key: textOrNull(order_key),
      anchor: textOrNull(anchor),
      meta: (meta as JsonObject | undefined) ?? {},
      created_at: op.applied_at,
      updated_at: op.applied_at,
    };
    const creator = userOf(op);
    if (creator !== undefined) fields.created_by = creator;
    this.#changeRef(String(id), (key) => this.#refs.layOver(key, fields, op.id, true));
  }

  #updateRef(op: AppliedOp, id: number): void {
    const { forward } = op;
    const fields: Partial<BlockRef> = { updated_at: op.applied_at };
    if (typeof forward.from === 'string') fields.from_id = forward.from;
    if ('order_key' in forward) fields.order_key = forward.order_key as string | null;
    if ('anchor' in forward) fields.anchor = forward.anchor as string | null;
    if ('meta' in forward) fields.meta = forward.meta as JsonObject;
    this.#changeRef(String(id), (key) => this.#refs.layOver(key, fields, op.id, false));
  }

  /** Changes one reference and keeps the lists of the blocks at its ends true. */
  #changeRef(key: string, change: (key: string) => void): void {
    const before = this.#refs.get(key);
    change(key);
    const after = this.#refs.get(key);
    if (before === after) return;
    if (before) {
      this.#refsFrom.get(before.from_id)?.delete(key);
      this.#refsTo.get(before.to_id)?.delete(key);
      this.#forgetOrder(before);
    }
    if (after?.from_id && after.to_id) {
      addTo(this.#refsFrom, after.from_id, key);
      addTo(this.#refsTo, after.to_id, key);
      this.#forgetOrder(after);
    }
  }

  #forgetOrder(ref: BlockRef): void {
    if (ref.rel === 'nest') {
      this.#children.delete(ref.from_id);
      this.#childrenIndex = undefined;
    } else {
      this.#backlinks.delete(ref.to_id);
    }
  }

  #ordered(
    known: Map<string, readonly number[]>,
    refs: Map<string, Set<string>>,
    blockId: string,
    belongs: (ref: BlockRef) => boolean,
  ): readonly number[] {
    let ids = known.get(blockId);
    if (!ids) {
      const keys = refs.get(blockId);
      if (!keys) return NO_REFS;
      ids = this.#refsOf(keys)
        .filter((ref) => typeof ref.id === 'number' && belongs(ref))
        .sort(compareRefs)
        .map((ref) => ref.id);
      known.set(blockId, ids);
    }
    return ids;
  }
}

function addTo(sets: Map<string, Set<string>>, key: string, value: string): void {
  const known = sets.get(key);
  if (known) known.add(value);
  else sets.set(key, new Set([value]));
}

/** An operation from outside: its time may be a number of milliseconds. */
export function normalizedOp(op: JsonObject): AppliedOp {
  const { applied_at: at } = op;
  return {
    ...op,
    id: Number(op.id),
    workspace_id: String(op.workspace_id ?? ''),
    op: String(op.op ?? ''),
    forward: isJsonObject(op.forward) ? op.forward : {},
    applied_at: typeof at === 'number' ? new Date(at).toISOString() : typeof at === 'string' ? at : '',
  };
}
