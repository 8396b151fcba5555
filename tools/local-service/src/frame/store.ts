// The service's data: one SQLite file, one table a collection, every record as JSON text. A collection keeps
// its records live in memory and writes each change through, so services search with plain functions.
import { DatabaseSync, type StatementSync } from 'node:sqlite';
import { withDefaults } from './message-defaults.ts';
import { StoredFiles } from './stored-files.ts';

export interface StoredRecord {
  readonly id: bigint;
}

export class Store {
  readonly files: StoredFiles;
  readonly #file: string;
  readonly #database: DatabaseSync;
  readonly #collections = new Map<string, Collection<StoredRecord>>();

  /** Opens the file and creates it when there is none; ":memory:" keeps nothing. */
  constructor(file: string) {
    this.#file = file;
    this.#database = new DatabaseSync(file);
    try {
      // Records live in memory, so no other process may change the file meanwhile.
      this.#database.exec(
        'pragma locking_mode = exclusive; pragma journal_mode = wal; pragma synchronous = normal',
      );
      this.files = new StoredFiles(this.#database);
    } catch (error) {
      this.#database.close();
      throw unusable(file, error as Error);
    }
  }

  /** The collection of that name; services declare theirs once: `const tickets = (store: Store) => store.collection<TicketRecord>('tickets')`. */
  collection<T extends StoredRecord>(name: string): Collection<T> {
    let collection = this.#collections.get(name);
    if (!collection) {
      if (!/^[a-z_]+$/.test(name)) throw new Error(`"${name}" is no name for a collection: use a-z and _`);
      try {
        collection = new Collection(this.#database, name);
      } catch (error) {
        throw unusable(this.#file, error as Error);
      }
      this.#collections.set(name, collection);
    }
    return collection as unknown as Collection<T>;
  }

  /** Writes everything that the work changes together, which is much faster for a lot of records. */
  together(work: () => void): void {
    this.#database.exec('begin');
    try {
      work();
    } finally {
      // What was changed so far is already live in memory, so the file follows even when the work failed.
      this.#database.exec('commit');
    }
  }

  dispose(): void {
    this.#database.close();
  }
}

/** Says which file it is about and what to do, where the database's own words do not. */
function unusable(file: string, error: Error): Error {
  if (error.message.includes('locked')) {
    return Object.assign(new Error(`${file} is in use by another service`), { code: 'EBUSY' });
  }
  if (!/not a database|malformed/.test(error.message)) return error;
  return new Error(
    `${file} is damaged (${error.message}). Put a backup of it in its place, or move it away to begin with fresh data.`,
  );
}

/** Records in the order in which they were added. A record never changes in place: `change` puts a new one there. */
export class Collection<T extends StoredRecord> {
  readonly #records = new Map<bigint, T>();
  readonly #insert: StatementSync;
  readonly #update: StatementSync;
  readonly #delete: StatementSync;

  constructor(database: DatabaseSync, name: string) {
    database.exec(
      `create table if not exists ${name} (id integer primary key autoincrement, record text not null)`,
    );
    this.#insert = database.prepare(`insert into ${name} (record) values (?)`);
    this.#update = database.prepare(`update ${name} set record = ? where id = ?`);
    this.#delete = database.prepare(`delete from ${name} where id = ?`);
    this.#insert.setReadBigInts(true);
    for (const row of database.prepare(`select id, record from ${name} order by id`).all()) {
      const id = BigInt(row.id as number);
      this.#records.set(id, { ...(fromText(row.record as string) as T), id });
    }
  }

  /** Adds a record and gives it its id, which is never used again. */
  add(fields: Omit<T, 'id'>): T {
    const { lastInsertRowid } = this.#insert.run(toText({ ...fields, id: undefined }));
    const record = { ...fields, id: BigInt(lastInsertRowid) } as T;
    this.#records.set(record.id, record);
    return record;
  }

  get(id: bigint): T | undefined {
    return this.#records.get(id);
  }

  find(matches: (record: T) => boolean): T | undefined {
    for (const record of this.#records.values()) if (matches(record)) return record;
    return undefined;
  }

  filter(matches: (record: T) => boolean): T[] {
    const found: T[] = [];
    for (const record of this.#records.values()) if (matches(record)) found.push(record);
    return found;
  }

  all(): T[] {
    return [...this.#records.values()];
  }

  /** Gives the record with the new fields; throws for a record that is gone. */
  change(id: bigint, fields: Partial<Omit<T, 'id'>>): T {
    const before = this.#records.get(id);
    if (!before) throw new Error(`No record ${id} to change`);
    const record = { ...before, ...fields, id } as T;
    this.#update.run(toText({ ...record, id: undefined }), id);
    this.#records.set(id, record);
    return record;
  }

  remove(id: bigint): boolean {
    if (!this.#records.delete(id)) return false;
    this.#delete.run(id);
    return true;
  }

  removeWhere(matches: (record: T) => boolean): T[] {
    const gone = this.filter(matches);
    for (const record of gone) this.remove(record.id);
    return gone;
  }
}

// JSON knows neither 64-bit integers nor bytes; records hold both, since they may hold whole messages.
function toText(value: unknown): string {
  return JSON.stringify(value, (_key, member) => {
    if (typeof member === 'bigint') return { $int: member.toString() };
    if (member instanceof Uint8Array) return { $bytes: Buffer.from(member).toString('base64') };
    return member;
  });
}

function fromText(text: string): unknown {
  return JSON.parse(text, (_key, member) => {
    if (member === null || typeof member !== 'object') return member;
    if (typeof member.$int === 'string') return BigInt(member.$int);
    if (typeof member.$bytes === 'string') return new Uint8Array(Buffer.from(member.$bytes, 'base64'));
    if (typeof member.$typeName === 'string') return withDefaults(member);
    return member;
  });
}
