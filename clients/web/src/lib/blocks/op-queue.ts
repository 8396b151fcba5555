// The queue of edits that are sent to the service. A batch is shown at once and written to the disk while it is sent;
// it is forgotten when the service has taken it. When the service is out of reach it waits, and everything after it in
// its workspace with it, so that batches arrive once, in order, and as the person meant them.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { type PendingOp, type PendingOpBatch, toServiceOp } from '@corvantile/state/blocks/pending-ops.ts';
import { serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { serviceAddress } from '@/lib/session/server-url.ts';
import { withLock } from '@/lib/window/open-windows.ts';
import { type ApplyOpsResult, applyOps, catchUpOps, getAllPages, getSubtree } from './block-client.ts';
import { redrawBlocks } from './block-subscriptions.ts';
import type { QueueMessage, QueueStorage } from './queue-storage.ts';
import { shownBlocks } from './read-blocks.ts';
import { isEditConflict, isRetryable, throwIfRetryable } from './retryable-errors.ts';

interface Entry {
  readonly batch: PendingOpBatch;
  /** Settles when the batch is stored on the disk. */
  readonly stored: Promise<void>;
  /** The batch could not be sent at once, and counts as pending. */
  waits: boolean;
  /**
   * The batch was read from the disk. Another window, or this one before a restart, has written it and may still send
   * it.
   */
  readonly isFound: boolean;
  /** Resolves or rejects the promise of the caller in this window. */
  settle?: { resolve: (result: ApplyOpsResult) => void; reject: (failure: unknown) => void };
}

/** The state of sending a workspace's batches. */
interface Sender {
  running?: Promise<void> | undefined;
  /** Set while the service is out of reach, until the next attempt. */
  retry?: ReturnType<typeof setTimeout> | undefined;
  retryAfterMs: number;
}

const FIRST_RETRY_MS = 2000;
const LONGEST_RETRY_MS = 60_000;

/**
 * After this many conflicts without any visible change of the blocks, an edit is sent without the check for conflicts.
 */
const MAX_UNEXPLAINED_CONFLICTS = 4;

/** Stands for the log position of a batch that another window has sent. */
const UNKNOWN_POSITION = Number.MAX_SAFE_INTEGER;

export const NOT_SENT: ApplyOpsResult = { op_ids: [], was_replay: false };

export interface OpQueueListener {
  /** Called with all waiting batches of one run that the service has refused for good. */
  onDropped(batches: readonly PendingOpBatch[], reason: unknown): void;
  /** The disk has rejected a batch: it is lost if the window closes before it is sent. */
  onNotStored(reason: unknown): void;
}

export class OpQueue {
  readonly #storage: QueueStorage;
  readonly #listener: OpQueueListener;
  readonly #senders = new Map<string, Sender>();
  readonly #unsubscribe: () => void;
  /** In the order of the disk, in which they are sent. Includes the batches of other users of this computer. */
  #entries: readonly Entry[] = [];
  #reading: Promise<void> = Promise.resolve();
  /** Batches that were settled while the disk is being read. The result may still contain them. */
  #settledMeanwhile: Set<string> | undefined;
  #userId: number | undefined;
  #announcing: ReturnType<typeof setTimeout> | undefined;

  constructor(storage: QueueStorage, listener: OpQueueListener) {
    this.#storage = storage;
    this.#listener = listener;
    this.#userId = readCurrentUser()?.id;
    this.#unsubscribe = storage.follow((message) => this.#receive(message));
    window.addEventListener('pagehide', this.#announceLeaving);
  }

  /** Unsent batches are on the disk, and another open window sends them. */
  readonly #announceLeaving = (): void => {
    if (this.#entries.some(({ isFound }) => !isFound)) this.#storage.announce('leaving');
  };

  #receive(message: QueueMessage): void {
    if (message === 'leaving') void this.flush();
    else if (message === 'waiting') void this.#readDisk();
    else {
      const key = message.settled;
      this.#settledMeanwhile?.add(key);
      void this.#waitForLog(this.#entries.filter(({ batch }) => batch.idempotencyKey === key));
    }
  }

  /** How many batches of the current user wait on the disk. */
  get count(): number {
    return this.#entries.filter((entry) => entry.waits && this.#isOwn(entry)).length;
  }

  /**
   * Shows the batch at once and sends it. Resolves when the service has accepted it or, while it can't be sent, when it
   * is stored on the disk. Rejects when the service refuses it.
   */
  send(batch: PendingOpBatch): Promise<ApplyOpsResult> {
    const stored = this.#storage.enqueue(batch);
    stored.catch((reason) => this.#listener.onNotStored(reason));
    const sent = new Promise<ApplyOpsResult>((resolve, reject) => {
      const entry = { batch, stored, waits: false, isFound: false, settle: { resolve, reject } };
      this.#entries = [...this.#entries, entry];
    });
    shownBlocks().lay(batch);
    redrawBlocks();
    const sender = this.#sender(batch.workspaceID);
    if (sender.retry) this.#markWaiting(batch.workspaceID);
    else void this.#run(batch.workspaceID);
    return sent;
  }

  /** Sends all waiting batches now. Never rejects. */
  async flush(): Promise<void> {
    await this.#readDisk();
    const workspaces = new Set(
      this.#entries.filter((entry) => this.#isOwn(entry)).map(({ batch }) => batch.workspaceID),
    );
    // The connection may be back while an attempt is still failing: the next one follows soon.
    for (const id of workspaces) this.#sender(id).retryAfterMs = FIRST_RETRY_MS;
    await Promise.all([...workspaces].map((id) => this.#run(id)));
  }

  /** After a change of user: shows and sends the batches of the current user. Those of others wait. */
  async followUser(): Promise<void> {
    const userId = readCurrentUser()?.id;
    if (userId === this.#userId) return;
    this.#userId = userId;
    shownBlocks().liftAll();
    for (const entry of this.#entries) if (this.#isOwn(entry)) shownBlocks().lay(entry.batch);
    redrawBlocks();
    await this.flush();
  }

  dispose(): void {
    this.#unsubscribe();
    window.removeEventListener('pagehide', this.#announceLeaving);
    clearTimeout(this.#announcing);
    for (const { retry } of this.#senders.values()) clearTimeout(retry);
  }

  #isOwn({ batch }: Entry): boolean {
    const here = serviceAddress('');
    return batch.userID === this.#userId && (batch.service ?? here) === here;
  }

  #sender(workspaceId: string): Sender {
    let sender = this.#senders.get(workspaceId);
    if (!sender) {
      sender = { retryAfterMs: FIRST_RETRY_MS };
      this.#senders.set(workspaceId, sender);
    }
    return sender;
  }

  /** Sends the batches of a workspace one by one. A lock ensures that only one window does so. */
  #run(workspaceId: string): Promise<void> {
    const sender = this.#sender(workspaceId);
    clearTimeout(sender.retry);
    sender.retry = undefined;
    sender.running ??= withLock(`corvantile-blocks:${workspaceId}`, () => this.#sendAll(workspaceId))
      .catch((failure) => {
        logger.error('blocks', `sending edits failed: ${String(failure)}`);
        this.#retryLater(workspaceId);
      })
      .finally(() => {
        sender.running = undefined;
        // A batch may have been added while the last one was being settled.
        if (!sender.retry && this.#next(workspaceId)) void this.#run(workspaceId);
      });
    return sender.running;
  }

  #next(workspaceId: string): Entry | undefined {
    return this.#entries.find((entry) => this.#isOwn(entry) && entry.batch.workspaceID === workspaceId);
  }

  async #sendAll(workspaceId: string): Promise<void> {
    const sender = this.#sender(workspaceId);
    const dropped: PendingOpBatch[] = [];
    let refusal: unknown;
    let isDiskRead = false;
    // An edit is applied to the service's current state, of which this window may have missed something.
    let hasCaughtUp = false;
    let isBehind = false;
    let org: string | undefined;

    for (let entry = this.#next(workspaceId); entry; entry = this.#next(workspaceId)) {
      if (entry.isFound && !isDiskRead) {
        // This window holds the lock, so no other window is sending: what is still on the disk has not been sent.
        isDiskRead = true;
        await this.#readDisk();
        continue;
      }
      const { batch } = entry;
      try {
        if (isBehind || (entry.waits && !hasCaughtUp)) {
          await catchUpOps(batch.orgSlug, workspaceId).catch(throwIfRetryable);
          hasCaughtUp = true;
        }
        const result = await this.#apply(batch);
        // A replayed batch was applied at an unknown time, so this window may not have its result yet.
        isBehind = result.was_replay;
        sender.retryAfterMs = FIRST_RETRY_MS;
        org = batch.orgSlug;
        this.#forget(entry);
        shownBlocks().applied(batch.idempotencyKey, Math.max(0, ...result.op_ids), result.was_replay);
        entry.settle?.resolve(result);
      } catch (failure) {
        if (isRetryable(failure)) {
          this.#retryLater(workspaceId);
          break;
        }
        this.#forget(entry);
        shownBlocks().lift(batch.idempotencyKey);
        if (entry.waits) {
          dropped.push(batch);
          refusal ??= failure;
        } else {
          entry.settle?.reject(failure);
        }
      }
      redrawBlocks();
    }
    if (dropped.length > 0) this.#listener.onDropped(dropped, refusal);
    if (org !== undefined) void this.#followLog(org, workspaceId);
  }

  async #apply(batch: PendingOpBatch): Promise<ApplyOpsResult> {
    const { workspaceID: workspace_id, idempotencyKey: idempotency_key, parentOpID: parent_op_id } = batch;
    for (let unexplained = 0; ; ) {
      const ops = await this.#resolved(batch);
      if (ops.length === 0) return NOT_SENT;
      // Another user may have signed in meanwhile, and must not become the author of this edit.
      if (readCurrentUser()?.id !== batch.userID) throw serviceErrorToError({ kind: 'auth_expired' });
      const isUnchecked = unexplained >= MAX_UNEXPLAINED_CONFLICTS;
      if (isUnchecked) for (const { payload } of ops) delete payload.expected_updated_at;
      try {
        return await applyOps(batch.orgSlug, { workspace_id, ops, idempotency_key, parent_op_id });
      } catch (failure) {
        if (isUnchecked || !isEditConflict(failure)) throw failure;
        // Another user has changed the same block. The edit is merged with that change and sent again, as often as
        // necessary.
        if (!(await this.#readAgain(batch, ops))) unexplained += 1;
      }
    }
  }

  /** Whether any of the blocks has changed since the operations were prepared. */
  async #readAgain({ orgSlug, workspaceID }: PendingOpBatch, ops: readonly PendingOp[]): Promise<boolean> {
    await catchUpOps(orgSlug, workspaceID).catch(throwIfRetryable);
    const isAsExpected = ({ payload: { id, expected_updated_at: expected } }: PendingOp) =>
      !expected || getBlockstoreService().cache.block(String(id))?.updated_at === expected;
    for (const op of ops) {
      const { id, expected_updated_at: expected } = op.payload;
      // The log has no change of this block. Its timestamps may differ from those of the block itself, so the block is
      // read.
      if (expected && isAsExpected(op))
        await getSubtree(orgSlug, workspaceID, String(id), 1).catch(throwIfRetryable);
    }
    return !ops.every(isAsExpected);
  }

  /** The operations as the service expects them: merged with its current state, and with the ids of new references. */
  async #resolved(batch: PendingOpBatch): Promise<PendingOp[]> {
    const { ops, orgSlug, workspaceID } = batch;
    const { cache } = getBlockstoreService();
    const hasNoRefId = ({ payload }: PendingOp) =>
      'child' in payload && !cache.nestRefOf(String(payload.child));
    // After the window's own last edit of a block, only the log tells what others changed before and after it.
    const isUnconfirmed = ({ op, payload }: PendingOp) =>
      op === 'updateBlock' && cache.block(String(payload.id))?.updated_at === '';
    if (ops.some((op) => hasNoRefId(op) || isUnconfirmed(op)))
      await catchUpOps(orgSlug, workspaceID).catch(throwIfRetryable);
    // The reference is older than the part of the log that this window has read.
    if (ops.some(hasNoRefId)) await getAllPages(orgSlug, workspaceID).catch(throwIfRetryable);
    for (const { op, payload } of ops) {
      if (op !== 'updateBlock' || cache.block(String(payload.id))) continue;
      await getSubtree(orgSlug, workspaceID, String(payload.id), 1).catch(throwIfRetryable);
    }
    // The user has switched organisations meanwhile, so the blocks that were loaded for this edit are gone.
    if (getBlockstoreService().cache !== cache) return this.#resolved(batch);
    return ops.flatMap((op) => toServiceOp(op, cache) ?? []);
  }

  /**
   * The log contains the ids of new references and the changes of others. If reading it fails, the edits are still
   * applied.
   */
  async #followLog(orgSlug: string, workspaceId: string): Promise<void> {
    try {
      await catchUpOps(orgSlug, workspaceId);
      redrawBlocks();
    } catch (failure) {
      logger.warn('blocks', `the operation log could not be read: ${String(failure)}`);
    }
  }

  #forget(entry: Entry): void {
    const { idempotencyKey } = entry.batch;
    this.#entries = this.#entries.filter((other) => other !== entry);
    this.#settledMeanwhile?.add(idempotencyKey);
    this.#storage.remove(idempotencyKey).then(
      // Otherwise other windows would show this edit on top of newer ones, as long as they know it from the disk.
      () => this.#storage.announce({ settled: idempotencyKey }),
      (failure) => logger.warn('blocks', `a sent edit stays on the disk: ${String(failure)}`),
    );
  }

  /** Another window has settled these batches. They stay visible until the log has told their outcome. */
  async #waitForLog(settled: readonly Entry[]): Promise<void> {
    if (settled.length === 0) return;
    this.#entries = this.#entries.filter((entry) => !settled.includes(entry));
    for (const { batch, settle } of settled) {
      shownBlocks().applied(batch.idempotencyKey, UNKNOWN_POSITION, true);
      settle?.resolve(NOT_SENT);
    }
    redrawBlocks();
    const orgs = new Map(
      settled
        .filter((entry) => this.#isOwn(entry))
        .map(({ batch }) => [batch.workspaceID, batch.orgSlug] as const),
    );
    await Promise.all([...orgs].map(([workspaceId, org]) => this.#followLog(org, workspaceId)));
    for (const { batch } of settled) shownBlocks().lift(batch.idempotencyKey);
    redrawBlocks();
  }

  #retryLater(workspaceId: string): void {
    const sender = this.#sender(workspaceId);
    sender.retry = setTimeout(() => void this.#run(workspaceId), sender.retryAfterMs);
    sender.retryAfterMs = Math.min(sender.retryAfterMs * 2, LONGEST_RETRY_MS);
    this.#markWaiting(workspaceId);
  }

  /** Marks all batches of the workspace as waiting. They count as soon as they are stored on the disk. */
  #markWaiting(workspaceId: string): void {
    for (const entry of this.#entries) {
      if (entry.waits || entry.batch.workspaceID !== workspaceId) continue;
      const count = () => {
        entry.waits = true;
        entry.settle?.resolve(NOT_SENT);
        this.#announceSoon();
      };
      entry.stored.then(count, count);
    }
  }

  /** Announces all batches that are stored together only once. */
  #announceSoon(): void {
    this.#announcing ??= setTimeout(() => {
      this.#announcing = undefined;
      this.#storage.announce('waiting');
      redrawBlocks();
    });
  }

  /**
   * Adds the batches that other windows have written, and removes those that they have sent. Runs one reading at a
   * time.
   */
  #readDisk(): Promise<void> {
    this.#reading = this.#reading.then(() => this.#takeInDisk());
    return this.#reading;
  }

  async #takeInDisk(): Promise<void> {
    const settled = new Set<string>();
    this.#settledMeanwhile = settled;
    let batches: readonly PendingOpBatch[];
    try {
      batches = await this.#storage.loadQueue();
    } catch (failure) {
      logger.error('blocks', `edits that wait on the disk could not be read: ${String(failure)}`);
      return;
    } finally {
      this.#settledMeanwhile = undefined;
    }
    const known = new Map(this.#entries.map((entry) => [entry.batch.idempotencyKey, entry]));
    const onDisk = batches
      .filter(({ idempotencyKey }) => !settled.has(idempotencyKey))
      .map(
        (batch): Entry =>
          known.get(batch.idempotencyKey) ?? {
            batch,
            stored: Promise.resolve(),
            waits: true,
            isFound: true,
          },
      );
    const gone = this.#entries.filter((entry) => entry.isFound && !onDisk.includes(entry));
    const entries = withUnstored(onDisk, this.#entries);
    if (entries.length === this.#entries.length && entries.every((entry, at) => entry === this.#entries[at]))
      return;
    void this.#waitForLog(gone);
    this.#entries = entries;
    shownBlocks().layInOrder(entries.filter((entry) => this.#isOwn(entry)).map(({ batch }) => batch));
    redrawBlocks();
  }
}

/**
 * The order of the disk. A batch that isn't stored yet keeps its place before later batches of this window, or comes
 * last.
 */
function withUnstored(onDisk: readonly Entry[], former: readonly Entry[]): Entry[] {
  const all = [...onDisk];
  let next = all.length;
  for (const entry of former.toReversed()) {
    if (entry.isFound) continue;
    const place = all.indexOf(entry);
    if (place >= 0) next = place;
    else all.splice(next, 0, entry);
  }
  return all;
}
