// Where batches of block operations wait on this machine's disk until the service has taken them. Shared by all windows.

import type { PendingOpBatch } from '@corvantile/state/blocks/pending-ops.ts';
import { settledRequest } from '@/lib/window/settled-request.ts';

/** What a window tells the others about the batches on the disk. */
export type QueueNews =
  /** Some wait there that others may send. */
  | 'waiting'
  /** The window goes away and leaves its own to the others. */
  | 'leaving'
  /** The service has taken this one, or refused it for good. */
  | { settled: string };

export interface QueueStorage {
  /** Settles once the batch is on the disk: it survives whatever happens to the application then. */
  enqueue(batch: PendingOpBatch): Promise<void>;
  remove(idempotencyKey: string): Promise<void>;
  /** Oldest first, without those that this window has removed before. */
  loadQueue(): Promise<PendingOpBatch[]>;
  /** Tells the other windows. */
  announce(news: QueueNews): void;
  /** Hears what other windows tell. Gives what ends it. */
  follow(listener: (news: QueueNews) => void): () => void;
}

const NAME = 'corvantile-blocks';
const BATCHES = 'pending-ops';

function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open(NAME, 1);
  request.onupgradeneeded = () => request.result.createObjectStore(BATCHES, { autoIncrement: true });
  return settledRequest(request);
}

interface Change {
  /** Without a batch, the one of that key is removed. */
  batch?: PendingOpBatch;
  key: string;
  resolve: () => void;
  reject: (failure: unknown) => void;
}

/**
 * The browser's database: unlike local storage it says when something is on the disk, and has room for documents. A disk
 * takes its time for each write, so whatever comes meanwhile is written together.
 */
export function openQueueStorage(): QueueStorage {
  let opening: Promise<IDBDatabase> | undefined;
  /** Where the database keeps each batch. */
  const places = new Map<string, IDBValidKey>();
  let waiting: Change[] = [];
  let writing: Promise<void> | undefined;
  /** The one channel of this window: it doesn't hear itself. */
  const windows = new BroadcastChannel(NAME);

  const database = () => {
    opening ??= openDatabase().then(
      (open) => {
        // The browser does so when the disk fails. Nobody knows then what is left there.
        open.onclose = () => {
          opening = undefined;
          places.clear();
        };
        return open;
      },
      (failure) => {
        opening = undefined;
        throw failure;
      },
    );
    return opening;
  };

  const writeTogether = async (changes: readonly Change[]) => {
    const transaction = (await database()).transaction(BATCHES, 'readwrite', { durability: 'strict' });
    const onDisk = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
    const batches = transaction.objectStore(BATCHES);
    for (const { batch, key } of changes) {
      const place = places.get(key);
      if (batch) {
        const added = batches.add(batch);
        added.onsuccess = () => places.set(key, added.result);
      } else if (place !== undefined) {
        batches.delete(place);
      }
    }
    // Nothing else is to come: it is written even if the window goes away now.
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
      // Sent before its turn to be written came.
      if (unwritten) {
        waiting = waiting.filter((entry) => entry !== unwritten);
        unwritten.resolve();
      } else {
        await change(key);
        places.delete(key);
      }
    },
    async loadQueue() {
      await writing;
      const batches = (await database()).transaction(BATCHES, 'readonly').objectStore(BATCHES);
      const [kept, keys] = await Promise.all([
        settledRequest(batches.getAll()),
        settledRequest(batches.getAllKeys()),
      ]);
      for (const [index, batch] of kept.entries()) places.set(batch.idempotencyKey, keys[index]!);
      return kept;
    },
    announce: (news) => windows.postMessage(news),
    follow(listener) {
      windows.onmessage = ({ data }) => listener(data as QueueNews);
      return () => windows.close();
    },
  };
}
