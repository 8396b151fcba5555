/** Converts an IndexedDB request to a promise. */
export function settledRequest<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/** Resolves when everything in the transaction is written. Call it before any `await`. */
export function settledTransaction(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
}

/**
 * For a database with a single store, both created when they don't exist. The returned function opens it at the first call,
 * and again after the disk has failed.
 */
export function databaseOpener(
  name: string,
  store: string,
  options?: IDBObjectStoreParameters,
  onClose?: () => void,
): () => Promise<IDBDatabase> {
  let opening: Promise<IDBDatabase> | undefined;
  const close = () => {
    opening = undefined;
    onClose?.();
  };
  const open = async () => {
    const request = indexedDB.open(name, 1);
    request.onupgradeneeded = () => request.result.createObjectStore(store, options);
    const database = await settledRequest(request);
    // The browser closes the database when the disk fails.
    database.onclose = close;
    return database;
  };
  return () => {
    opening ??= open().catch((failure) => {
      close();
      throw failure;
    });
    return opening;
  };
}
