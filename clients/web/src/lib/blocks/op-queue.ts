// The queue of edits that are sent to the service. A batch is shown at once and written to the disk while it is sent;
// it is forgotten when the service has taken it. When the service is out of reach it waits, and everything after it in
// its workspace with it, so that batches arrive once, in order, and as the person meant them.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { type PendingOp, type PendingOpBatch, toServiceOp } from '@corvantile/state/blocks/pending-ops.ts';
import { serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { serviceAddress } from '@/lib/session/server-url.ts';
import { type ApplyOpsResult, applyOps, catchUpOps, getAllPages, getSubtree } from './block-client.ts';
import { redrawBlocks } from './blocks-tick.ts';
import { isOvertaken, isWorthRetrying, unlessPassing } from './passing-failure.ts';
import type { QueueNews, QueueStorage } from './queue-storage.ts';
import { shownBlocks } from './read-blocks.ts';

interface Entry {
  readonly batch: PendingOpBatch;
  /** Settles when the batch is on the disk. */
  readonly stored: Promise<void>;
  /** It could not be sent at once: it counts as pending. */
  waits: boolean;
  /** From the disk: another window, or an earlier life of this one, has written it and may still send it. */
  readonly isFound: boolean;
  /** Whoever made the edit in this window hears what became of it. */
  settle?: { resolve: (result: ApplyOpsResult) => void; reject: (failure: unknown) => void };
}

/** How a workspace's batches are on their way. */
interface Lane {
  running?: Promise<void> | undefined;
  /** The service was out of reach; the next attempt has its time. */
  retry?: ReturnType<typeof setTimeout> | undefined;
  retryAfterMs: number;
}

const FIRST_RETRY_MS = 2000;
const LONGEST_RETRY_MS = 60_000;

/** So often an edit is refused as overtaken although nobody has changed its blocks since. Then it is sent in any case. */
const MOST_UNEXPLAINED = 4;

/** The place in the log of what another window has sent. */
const UNKNOWN_PLACE = Number.MAX_SAFE_INTEGER;

export const NOT_SENT: ApplyOpsResult = { op_ids: [], was_replay: false };

export interface OpQueueListener {
  /** Batches that had waited and that the service refuses for good, once for all that end together. */
  onDropped(batches: readonly PendingOpBatch[], reason: unknown): void;
  /** The disk refuses a batch: it is lost if the window closes before it was sent. */
  onNotStored(reason: unknown): void;
}

export class OpQueue {
  readonly #storage: QueueStorage;
  readonly #listener: OpQueueListener;
  readonly #lanes = new Map<string, Lane>();
  readonly #endFollowing: () => void;
  /** In the order in which they are sent, which is the disk's; those of other people on this machine included. */
  #entries: readonly Entry[] = [];
  #reading: Promise<void> = Promise.resolve();
  /** Batches that were settled while the disk is being read, which may still name them. */
  #settledMeanwhile: Set<string> | undefined;
  #userId: number | undefined;
  #announcing: ReturnType<typeof setTimeout> | undefined;

  constructor(storage: QueueStorage, listener: OpQueueListener) {
    this.#storage = storage;
    this.#listener = listener;
    this.#userId = readCurrentUser()?.id;
    this.#endFollowing = storage.follow((news) => this.#hear(news));
    window.addEventListener('pagehide', this.#leave);
  }

  /** What this window has not sent is on the disk; one that stays open sends it. */
  readonly #leave = (): void => {
    if (this.#entries.some(({ isFound }) => !isFound)) this.#storage.announce('leaving');
  };

  #hear(news: QueueNews): void {
    if (news === 'leaving') void this.flush();
    else if (news === 'waiting') void this.#readDisk();
    else {
      const key = news.settled;
      this.#settledMeanwhile?.add(key);
      void this.#leaveToLog(this.#entries.filter(({ batch }) => batch.idempotencyKey === key));
    }
  }

  /** How many batches of the person wait on the disk. */
  get count(): number {
    return this.#entries.filter((entry) => entry.waits && this.#isOwn(entry)).length;
  }

  /**
   * Shows the batch at once and sends it. Resolves when the service has taken it, or when it waits safely on the disk;
   * rejects when the service refuses it.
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
    const lane = this.#lane(batch.workspaceID);
    if (lane.retry) this.#wait(batch.workspaceID);
    else void this.#run(batch.workspaceID);
    return sent;
  }

  /** Tries all that wait, now. Never fails. */
  async flush(): Promise<void> {
    await this.#readDisk();
    const workspaces = new Set(
      this.#entries.filter((entry) => this.#isOwn(entry)).map(({ batch }) => batch.workspaceID),
    );
    await Promise.all([...workspaces].map((id) => this.#run(id)));
  }

  /** Shows and sends the batches of whoever is signed in now; those of others wait. */
  async followPerson(): Promise<void> {
    const userId = readCurrentUser()?.id;
    if (userId === this.#userId) return;
    this.#userId = userId;
    shownBlocks().liftAll();
    for (const entry of this.#entries) if (this.#isOwn(entry)) shownBlocks().lay(entry.batch);
    redrawBlocks();
    await this.flush();
  }

  dispose(): void {
    this.#endFollowing();
    window.removeEventListener('pagehide', this.#leave);
    clearTimeout(this.#announcing);
    for (const { retry } of this.#lanes.values()) clearTimeout(retry);
  }

  #isOwn({ batch }: Entry): boolean {
    const here = serviceAddress('');
    return batch.userID === this.#userId && (batch.service ?? here) === here;
  }

  #lane(workspaceId: string): Lane {
    let lane = this.#lanes.get(workspaceId);
    if (!lane) {
      lane = { retryAfterMs: FIRST_RETRY_MS };
      this.#lanes.set(workspaceId, lane);
    }
    return lane;
  }

  /** One at a time in each workspace, among all windows. */
  #run(workspaceId: string): Promise<void> {
    const lane = this.#lane(workspaceId);
    clearTimeout(lane.retry);
    lane.retry = undefined;
    lane.running ??= withLock(`corvantile-blocks:${workspaceId}`, () => this.#sendAll(workspaceId))
      .catch((failure) => {
        logger.error('blocks', `sending edits failed: ${String(failure)}`);
        this.#retryLater(workspaceId);
      })
      .finally(() => {
        lane.running = undefined;
        // One that came while the last one settled.
        if (!lane.retry && this.#next(workspaceId)) void this.#run(workspaceId);
      });
    return lane.running;
  }

  #next(workspaceId: string): Entry | undefined {
    return this.#entries.find((entry) => this.#isOwn(entry) && entry.batch.workspaceID === workspaceId);
  }

  async #sendAll(workspaceId: string): Promise<void> {
    const lane = this.#lane(workspaceId);
    const dropped: PendingOpBatch[] = [];
    let refusal: unknown;
    let isDiskRead = false;
    // An edit is laid over what the service has, and this window may have missed some of it.
    let hasCaughtUp = false;
    let isBehind = false;
    let org: string | undefined;

    for (let entry = this.#next(workspaceId); entry; entry = this.#next(workspaceId)) {
      if (entry.isFound && !isDiskRead) {
        // Nobody else sends now, so what the disk still holds is to be sent.
        isDiskRead = true;
        await this.#readDisk();
        continue;
      }
      const { batch } = entry;
      try {
        if (isBehind || (entry.waits && !hasCaughtUp)) {
          await catchUpOps(batch.orgSlug, workspaceId).catch(unlessPassing);
          hasCaughtUp = true;
        }
        const result = await this.#apply(batch);
        // Nobody knows when it was applied, so this window may not show it yet.
        isBehind = result.was_replay;
        lane.retryAfterMs = FIRST_RETRY_MS;
        org = batch.orgSlug;
        this.#forget(entry);
        shownBlocks().applied(batch.idempotencyKey, Math.max(0, ...result.op_ids), result.was_replay);
        entry.settle?.resolve(result);
      } catch (failure) {
        if (isWorthRetrying(failure)) {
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
      // Somebody else may have signed in meanwhile, and must not be named as its writer.
      if (readCurrentUser()?.id !== batch.userID) throw serviceErrorToError({ kind: 'auth_expired' });
      const isInAnyCase = unexplained >= MOST_UNEXPLAINED;
      if (isInAnyCase) for (const { payload } of ops) delete payload.expected_updated_at;
      try {
        return await applyOps(batch.orgSlug, { workspace_id, ops, idempotency_key, parent_op_id });
      } catch (failure) {
        if (isInAnyCase || !isOvertaken(failure)) throw failure;
        // Others have changed the same block since: once more, over what they wrote, however often they are faster.
        if (!(await this.#readAgain(batch, ops))) unexplained += 1;
      }
    }
  }

  /** Whether any of the blocks has changed since the operations were made. */
  async #readAgain({ orgSlug, workspaceID }: PendingOpBatch, ops: readonly PendingOp[]): Promise<boolean> {
    await catchUpOps(orgSlug, workspaceID).catch(unlessPassing);
    const isAsExpected = ({ payload: { id, expected_updated_at: expected } }: PendingOp) =>
      !expected || getBlockstoreService().cache.block(String(id))?.updated_at === expected;
    for (const op of ops) {
      const { id, expected_updated_at: expected } = op.payload;
      // The log has nothing new of this one: perhaps it names its times in another way.
      if (expected && isAsExpected(op))
        await getSubtree(orgSlug, workspaceID, String(id), 1).catch(unlessPassing);
    }
    return !ops.every(isAsExpected);
  }

  /** The operations as the service takes them: laid over what it has now, new references by their ids. */
  async #resolved(batch: PendingOpBatch): Promise<PendingOp[]> {
    const { ops, orgSlug, workspaceID } = batch;
    const { cache } = getBlockstoreService();
    const isUnnumbered = ({ payload }: PendingOp) =>
      'child' in payload && !cache.nestRefOf(String(payload.child));
    // Of an own edit just sent, only the log tells what others did before and after it.
    const isUnconfirmed = ({ op, payload }: PendingOp) =>
      op === 'updateBlock' && cache.block(String(payload.id))?.updated_at === '';
    if (ops.some((op) => isUnnumbered(op) || isUnconfirmed(op)))
      await catchUpOps(orgSlug, workspaceID).catch(unlessPassing);
    // Older than what this window has read of the log.
    if (ops.some(isUnnumbered)) await getAllPages(orgSlug, workspaceID).catch(unlessPassing);
    for (const { op, payload } of ops) {
      if (op !== 'updateBlock' || cache.block(String(payload.id))) continue;
      await getSubtree(orgSlug, workspaceID, String(payload.id), 1).catch(unlessPassing);
    }
    // Another organisation was chosen meanwhile: what was read for the edit is nowhere.
    if (getBlockstoreService().cache !== cache) return this.#resolved(batch);
    return ops.flatMap((op) => toServiceOp(op, cache) ?? []);
  }

  /** The log brings the ids of new references, and what others did. What was applied stays applied if it fails. */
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
      // Others that still find it on the disk would lay its text over newer ones.
      () => this.#storage.announce({ settled: idempotencyKey }),
      (failure) => logger.warn('blocks', `a sent edit stays on the disk: ${String(failure)}`),
    );
  }

  /** Another window has settled these. They are shown until the log tells what became of them. */
  async #leaveToLog(settled: readonly Entry[]): Promise<void> {
    if (settled.length === 0) return;
    this.#entries = this.#entries.filter((entry) => !settled.includes(entry));
    for (const { batch, settle } of settled) {
      shownBlocks().applied(batch.idempotencyKey, UNKNOWN_PLACE, true);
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
    const lane = this.#lane(workspaceId);
    lane.retry = setTimeout(() => void this.#run(workspaceId), lane.retryAfterMs);
    lane.retryAfterMs = Math.min(lane.retryAfterMs * 2, LONGEST_RETRY_MS);
    this.#wait(workspaceId);
  }

  /** All batches of the workspace wait from now on: they count once they are on the disk. */
  #wait(workspaceId: string): void {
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

  /** Once for all batches that come to the disk together. */
  #announceSoon(): void {
    this.#announcing ??= setTimeout(() => {
      this.#announcing = undefined;
      this.#storage.announce('waiting');
      redrawBlocks();
    });
  }

  /** Takes in what other windows left there, and forgets what they have sent. One reading after the other. */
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
    void this.#leaveToLog(gone);
    this.#entries = entries;
    shownBlocks().layInOrder(entries.filter((entry) => this.#isOwn(entry)).map(({ batch }) => batch));
    redrawBlocks();
  }
}

/** The disk's order. What this window hasn't written there yet stays before what it wrote later, else it comes last. */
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

async function withLock(name: string, work: () => Promise<void>): Promise<void> {
  if (navigator.locks) await navigator.locks.request(name, work);
  else await work();
}
