// Uploaded files: rows of the data file that are read only on request.
import type { DatabaseSync } from 'node:sqlite';

export interface StoredFile {
  name: string;
  contentType: string;
  content: Uint8Array;
}

export class StoredFiles {
  readonly #database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.#database = database;
    // Runs at every opening of the store, so it must leave a table that already exists as it is.
    database.exec(
      'create table if not exists files (key text primary key, name text, contentType text, content blob)',
    );
  }

  /**
   * Putting a key again replaces its name, type and content at once. Inside the store's `together`
   * a rollback undoes this as well, since both use the same connection.
   */
  put(key: string, { name, contentType, content }: StoredFile): void {
    this.#database
      .prepare('insert or replace into files (key, name, contentType, content) values (?, ?, ?, ?)')
      .run(key, name, contentType, content);
  }

  get(key: string): StoredFile | undefined {
    const row = this.#database.prepare('select name, contentType, content from files where key = ?').get(key);
    return row as StoredFile | undefined;
  }

  /** Its length in bytes, without reading it. */
  sizeOf(key: string): number | undefined {
    // For a blob, `length` counts bytes. An empty file gives 0, an unknown key undefined.
    const row = this.#database.prepare('select length(content) as size from files where key = ?').get(key);
    return row?.size as number | undefined;
  }

  remove(key: string): void {
    this.#database.prepare('delete from files where key = ?').run(key);
  }
}
