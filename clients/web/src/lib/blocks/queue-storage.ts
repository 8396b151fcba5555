// Where batches of block operations wait on this machine's disk until the service has taken them. Shared by all windows.

import type { PendingOpBatch } from '@corvantile/state/blocks/pending-ops.ts';

export interface QueueStorage {
  /** Settles once the batch is on the disk: it survives whatever happens to the application then. */
  enqueue(batch: PendingOpBatch): Promise<void>;
  remove(idempotencyKey: string): Promise<void>;
  /** Oldest first. */
  loadQueue(): Promise<PendingOpBatch[]>;
  /** Tells the other windows that batches wait, or no longer do. */
  announce(): void;
  /** Hears of announcements of other windows. Gives what ends it. */
  follow(listener: () => void): () => void;
}

const NAME = 'corvantile-blocks';
const BATCHES = 'pending-ops';
const BY_KEY = 'idempotency-key';

function settled<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open(NAME, 1);
  request.onupgradeneeded = () => {
    const batches = request.result.createObjectStore(BATCHES, { autoIncrement: true });
    batches.createIndex(BY_KEY, 'idempotencyKey', { unique: true });
  };
  return settled(request);
}

/** The browser's database: unlike local storage it says when something is on the disk, and has room for documents. */
export function openQueueStorage(): QueueStorage {
  let opening: Promise<IDBDatabase> | undefined;
  const database = () => {
    opening ??= openDatabase().catch((failure) => {
      opening = undefined;
      throw failure;
    });
    return opening;
  };

  const change = async (durability: IDBTransactionDurability, work: (batches: IDBObjectStore) => void) => {
    const transaction = (await database()).transaction(BATCHES, 'readwrite', { durability });
    const onDisk = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
    work(transaction.objectStore(BATCHES));
    await onDisk;
  };

  return {
    enqueue: (batch) => change('strict', (batches) => void batches.add(batch)),
    remove: (idempotencyKey) =>
      // A removal that gets lost costs one batch sent twice, which the service recognises.
      change('relaxed', (batches) => {
        const find = batches.index(BY_KEY).getKey(idempotencyKey);
        find.onsuccess = () => {
          if (find.result !== undefined) batches.delete(find.result);
        };
      }),
    async loadQueue() {
      const transaction = (await database()).transaction(BATCHES, 'readonly');
      return settled(transaction.objectStore(BATCHES).getAll());
    },
    announce() {
      const channel = new BroadcastChannel(NAME);
      channel.postMessage('changed');
      channel.close();
    },
    follow(listener) {
      const channel = new BroadcastChannel(NAME);
      channel.onmessage = listener;
      return () => channel.close();
    },
  };
}
