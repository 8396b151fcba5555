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

  /**
   * Either everything that the work changes is kept, or nothing of it. Also much faster for a lot of records. A call
   * within another one belongs to that.
   */
  together<T>(work: () => T): T {
    if (this.#database.isTransaction) return work();
    this.#database.exec('begin');
    try {
      const result = work();
      this.#database.exec('commit');
      return result;
    } catch (error) {
      // A full disk may have ended the transaction already.
      if (this.#database.isTransaction) this.#database.exec('rollback');
      for (const collection of this.#collections.values()) collection.read();
      throw error;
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
  readonly #database: DatabaseSync;
  readonly #name: string;
  readonly #insert: StatementSync;
  readonly #update: StatementSync;
  readonly #delete: StatementSync;

  constructor(database: DatabaseSync, name: string) {
    this.#database = database;
    this.#name = name;
    this.read();
    this.#insert = database.prepare(`insert into ${name} (record) values (?)`);
    this.#update = database.prepare(`update ${name} set record = ? where id = ?`);
    this.#delete = database.prepare(`delete from ${name} where id = ?`);
    this.#insert.setReadBigInts(true);
  }

  /** Takes the records as the file has them. */
  read(): void {
    this.#database.exec(
      `create table if not exists ${this.#name} (id integer primary key autoincrement, record text not null)`,
    );
    this.#records.clear();
    for (const row of this.#database.prepare(`select id, record from ${this.#name} order by id`).all()) {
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
    if (!this.#records.has(id)) return false;
    this.#delete.run(id);
    return this.#records.delete(id);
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
