// Locks between processes: those of a database, on a file that stays empty. The system drops them with the process,
// however that ends, so none is ever left over.

import { truncateSync } from 'node:fs';

/** Any number of processes hold a file as "shared", or a single one as "exclusive". */
export type LockKind = 'shared' | 'exclusive';

// Nothing is ever written: no journal, and nothing to clean up after a crash.
const BEGIN: Readonly<Record<LockKind, string>> = {
  shared: 'BEGIN; SELECT * FROM sqlite_schema',
  exclusive: 'PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE',
};

/** The garbage collector closes a database that nothing refers to, which would end its lock. */
const held = new Set<object>();

/** Gives what ends the lock, or `undefined` while the locks of other processes exclude it. */
export async function lockFile(path: string, kind: LockKind): Promise<(() => void) | undefined> {
  const { DatabaseSync } = await import('node:sqlite');
  const lock = () => {
    const database = new DatabaseSync(path);
    try {
      database.exec(BEGIN[kind]);
      held.add(database);
      return () => {
        held.delete(database);
        database.close();
      };
    } catch (failure) {
      database.close();
      if (/locked|busy/i.test(String(failure))) return undefined;
      throw failure;
    }
  };
  try {
    return lock();
  } catch (failure) {
    if (!/not a database|malformed/.test(String(failure))) {
      const reason = (failure as Error).message;
      throw new Error(`${path} can't be opened. Does it belong to another user? (${reason})`);
    }
    // Its content means nothing. The file itself stays: with another one in its place two processes could have the lock.
    truncateSync(path);
    return lock();
  }
}
