// Sends batches of block operations. What can't be sent waits on the disk, and is sent when the service is back.

import type { PendingOp, PendingOpBatch } from '@corvantile/state/blocks/pending-ops.ts';
import { toast } from 'sonner';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { readCurrentUser, useAuthStore } from '@/lib/session/auth-store.ts';
import { serviceAddress } from '@/lib/session/server-url.ts';
import { type ApplyOpsResult, orgOfWorkspace } from './block-client.ts';
import { offerCopy } from './offer-copy.ts';
import { NOT_SENT, OpQueue } from './op-queue.ts';
import { openQueueStorage, type QueueStorage } from './queue-storage.ts';

let queue: OpQueue | undefined;

/** Begins with what a storage holds; without a call the window's own is taken when it is first needed. */
export function openOpQueue(storage: QueueStorage): OpQueue {
  queue?.dispose();
  queue = new OpQueue(storage, { onDropped: reportDropped, onNotStored: reportNotStored });
  return queue;
}

const opQueue = () => queue ?? openOpQueue(openQueueStorage());

useAuthStore.subscribe(() => void queue?.followUser());

/**
 * Shows a batch at once and sends it. Resolves when the service has taken it or when it waits on the disk; after a
 * refusal it says so and rejects.
 */
export async function dispatchOps(
  workspaceId: string,
  ops: readonly PendingOp[],
  { parentOpID }: { parentOpID?: number } = {},
): Promise<ApplyOpsResult> {
  if (ops.length === 0) return NOT_SENT;
  const batch: PendingOpBatch = {
    workspaceID: workspaceId,
    ops,
    idempotencyKey: generateIdempotencyKey(),
    parentOpID,
    enqueuedAt: Date.now(),
    userID: readCurrentUser()?.id ?? 0,
    service: serviceAddress(''),
    orgSlug: orgOfWorkspace(workspaceId),
  };
  try {
    return await opQueue().send(batch);
  } catch (failure) {
    offerCopy(errorMessageOr(failure, 'Action failed'), textsOf([batch]));
    throw failure;
  }
}

/** For edits whose refusal concerns nobody further: it was said already. */
export function inBackground(edit: Promise<unknown>): void {
  edit.catch(() => {});
}

/** Tries again what waits. Never fails. */
export function flushPendingOps(): Promise<void> {
  return opQueue().flush();
}

/** How many batches wait on the disk. */
export function pendingOpsCount(): number {
  return queue?.count ?? 0;
}

export function generateIdempotencyKey(): string {
  return `web-${Date.now()}-${Math.random().toString(36).slice(2, 10)}`;
}

/** Everything that a person wrote in the batches: of each block the last text. */
function textsOf(batches: readonly PendingOpBatch[]): string {
  const texts = new Map<unknown, string>();
  for (const { payload } of batches.flatMap(({ ops }) => ops)) {
    if (typeof payload.text === 'string') texts.set(payload.id, payload.text);
  }
  return [...texts.values()].filter((text) => text.trim() !== '').join('\n\n');
}

function reportDropped(batches: readonly PendingOpBatch[], reason: unknown): void {
  const count = batches.length === 1 ? '1 pending edit' : `${batches.length} pending edits`;
  offerCopy(
    `${count} could not be saved: ${errorMessageOr(reason, 'the service refused')}`,
    textsOf(batches),
  );
}

function reportNotStored(reason: unknown): void {
  toast.error(
    `This edit is not safe on this computer yet. Keep the window open until it is sent. (${errorMessageOr(reason, 'disk')})`,
    { id: 'blocks-not-stored' },
  );
}
