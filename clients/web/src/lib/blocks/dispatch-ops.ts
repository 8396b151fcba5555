// Sends block operations in batches. Batches that can't be sent wait on the disk until the service is available.

import type { BlockChange, PendingOp, PendingOpBatch } from '@corvantile/state/blocks/pending-ops.ts';
import { reportNotOnDisk } from '@/lib/drafts/draft-journal.ts';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import { storeText } from '@/lib/i18n/texts-for-stores.ts';
import { readCurrentUser, useAuthStore } from '@/lib/session/auth-store.ts';
import { serviceAddress } from '@/lib/session/server-url.ts';
import { type ApplyOpsResult, orgOfWorkspace } from './block-client.ts';
import { offerCopy } from './offer-copy.ts';
import { NOT_SENT, OpQueue } from './op-queue.ts';
import { openQueueStorage, type QueueStorage } from './queue-storage.ts';

let queue: OpQueue | undefined;

/**
 * Opens the queue with the batches of a storage. If this is not called, the queue opens with the window's own storage
 * when it is first used.
 */
export function openOpQueue(storage: QueueStorage): OpQueue {
  queue?.dispose();
  queue = new OpQueue(storage, { onDropped: reportDropped, onNotStored: reportNotStored });
  return queue;
}

const opQueue = () => queue ?? openOpQueue(openQueueStorage());

useAuthStore.subscribe(() => void queue?.followUser());

/**
 * Shows a batch at once and sends it. Resolves when the service has accepted it or, while it can't be sent, when it is
 * stored on the disk. A refusal is reported to the user, and rejects.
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
    offerCopy(errorMessageOr(failure, storeText('leftoverTexts.actionFailed')), textsOf([batch]));
    throw failure;
  }
}

/** For callers that don't wait for an edit: a refusal has been reported to the user already. */
export function inBackground(edit: Promise<unknown>): void {
  edit.catch(() => {});
}

/** Sends all waiting batches again. Never rejects. */
export function flushPendingOps(): Promise<void> {
  return opQueue().flush();
}

/** The number of batches that wait on the disk. */
export function pendingOpsCount(): number {
  return queue?.count ?? 0;
}

export function generateIdempotencyKey(): string {
  return `web-${Date.now()}-${Math.random().toString(36).slice(2, 10)}`;
}

/** All texts that the user has written in these batches; for each field of a block the latest. */
function textsOf(batches: readonly PendingOpBatch[]): string {
  const latest = new Map<string, unknown>();
  for (const { payload } of batches.flatMap(({ ops }) => ops)) {
    const { id, text, data_patch, former } = payload as Partial<BlockChange>;
    if (text !== undefined) latest.set(`${id}`, text);
    // Only what users write in has a former value.
    for (const field of Object.keys(former?.data ?? {})) latest.set(`${id}/${field}`, data_patch?.[field]);
  }
  const texts = new Set([...latest.values()].filter((text) => typeof text === 'string'));
  // A block's text often repeats one of its fields.
  const isRepeated = (text: string) => [...texts].some((other) => other !== text && other.includes(text));
  return [...texts].filter((text) => text.trim() !== '' && !isRepeated(text)).join('\n\n');
}

function reportDropped(batches: readonly PendingOpBatch[], reason: unknown): void {
  const values = {
    count: batches.length,
    reason: refusalReason(reason, storeText, storeText('leftoverTexts.serviceRefused')),
  };
  offerCopy(storeText('leftoverTexts.editsRefused', values), textsOf(batches));
}

function reportNotStored(reason: unknown): void {
  console.warn('The browser could not store an edit:', reason);
  void reportNotOnDisk(reason);
}
