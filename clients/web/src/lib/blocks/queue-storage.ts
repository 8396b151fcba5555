// Stores batches of block operations on the disk until the service has accepted them. All windows share this storage.

import type { PendingOpBatch } from '@corvantile/state/blocks/pending-ops.ts';
import { databaseOpener, settledRequest, settledTransaction } from '@/lib/window/indexed-db.ts';

/** Messages between windows about the stored batches. */
export type QueueMessage =
  /** New batches are waiting, which any window may send. */
  | 'waiting'
  /** This window is closing, and leaves its batches to the others. */
  | 'leaving'
  /** The service has accepted or finally refused this batch. */
  | { settled: string };

export interface QueueStorage {
  /** Resolves when the batch is on the disk, where it survives a crash. */
  enqueue(batch: PendingOpBatch): Promise<void>;
  remove(idempotencyKey: string): Promise<void>;
  /** Oldest first, without batches that this window has removed. */
  loadQueue(): Promise<PendingOpBatch[]>;
  /** Sends a message to the other windows. */
  announce(message: QueueMessage): void;
  /** Receives the messages of other windows. Returns a function that ends this. */
  follow(listener: (message: QueueMessage) => void): () => void;
}

const NAME = 'corvantile-blocks';
const BATCHES = 'pending-ops';

interface Change {
  /** Without a batch, the batch with this key is removed. */
  batch?: PendingOpBatch;
  key: string;
  resolve: () => void;
  reject: (failure: unknown) => void;
}

/**
 * Uses IndexedDB, which tells when something is on the disk and has room for documents; local storage does neither.
 * Writing takes a while, so changes that arrive meanwhile are written in one transaction.
 */
export function openQueueStorage(): QueueStorage {
  /** The database keys of the batches. */
  const databaseKeys = new Map<string, IDBValidKey>();
  let waiting: Change[] = [];
  let writing: Promise<void> | undefined;
  /** A window has a single channel, since a channel doesn't receive its own messages. */
  const channel = new BroadcastChannel(NAME);

  // What a database that the browser has closed still contains is unknown.
  const database = databaseOpener(NAME, BATCHES, { autoIncrement: true }, () => databaseKeys.clear());

  const writeTogether = async (changes: readonly Change[]) => {
    const transaction = (await database()).transaction(BATCHES, 'readwrite', { durability: 'strict' });
    const onDisk = settledTransaction(transaction);
    const batches = transaction.objectStore(BATCHES);
    for (const { batch, key } of changes) {
      const databaseKey = databaseKeys.get(key);
      if (batch) {
        const added = batches.add(batch);
        added.onsuccess = () => databaseKeys.set(key, added.result);
      } else if (databaseKey !== undefined) {
        batches.delete(databaseKey);
      }
    }
    // Commits explicitly, so that the data is written even if the window closes now.
    transaction.commit();
    await onDisk;
  };

  const write = async () => {
    while (waiting.length > 0) {
      const changes = waiting;
      waiting = [];
      try {
        await writeTogether(changes);
        for (const { resolve } of changes) resolve();
      } catch (failure) {
        for (const { reject } of changes) reject(failure);
      }
    }
    writing = undefined;
  };

  const change = (key: string, batch?: PendingOpBatch) =>
    new Promise<void>((resolve, reject) => {
      waiting.push({ key, resolve, reject, ...(batch && { batch }) });
      writing ??= write();
    });

  return {
    enqueue: (batch) => change(batch.idempotencyKey, batch),
    async remove(key) {
      const unwritten = waiting.find((entry) => entry.key === key);
      // The batch was sent before it was written.
      if (unwritten) {
        waiting = waiting.filter((entry) => entry !== unwritten);
        unwritten.resolve();
      } else {
        await change(key);
        databaseKeys.delete(key);
      }
    },
    async loadQueue() {
      await writing;
      const batches = (await database()).transaction(BATCHES, 'readonly').objectStore(BATCHES);
      const [kept, keys] = await Promise.all([
        settledRequest(batches.getAll()),
        settledRequest(batches.getAllKeys()),
      ]);
      for (const [index, batch] of kept.entries()) databaseKeys.set(batch.idempotencyKey, keys[index]!);
      return kept;
    },
    announce: (message) => channel.postMessage(message),
    follow(listener) {
      channel.onmessage = ({ data }) => listener(data as QueueMessage);
      return () => channel.close();
    },
  };
}
