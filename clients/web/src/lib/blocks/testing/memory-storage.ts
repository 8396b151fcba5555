// A storage for tests. Several windows can share it, and it survives their restart.

import type { PendingOpBatch } from '@corvantile/state/blocks/pending-ops.ts';
import type { QueueMessage, QueueStorage } from '../queue-storage.ts';

export class MemoryStorage {
  readonly batches = new Map<string, string>();
  readonly #listeners = new Set<(message: QueueMessage) => void>();

  /** The storage as one window sees it. */
  open(): QueueStorage {
    let own: ((message: QueueMessage) => void) | undefined;
    return {
      enqueue: async (batch) => void this.batches.set(batch.idempotencyKey, JSON.stringify(batch)),
      remove: async (idempotencyKey) => void this.batches.delete(idempotencyKey),
      loadQueue: async () => [...this.batches.values()].map((json) => JSON.parse(json) as PendingOpBatch),
      announce: (message) => {
        for (const listener of this.#listeners) if (listener !== own) listener(message);
      },
      follow: (listener) => {
        own = listener;
        this.#listeners.add(listener);
        return () => this.#listeners.delete(listener);
      },
    };
  }
}
