// Stands in for the system's browser: remembers which addresses the application handed over, and opens none. Not on
// Windows.

import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect } from 'vitest';

export class SystemBrowser {
  readonly #folder = mkdtempSync(join(tmpdir(), 'corvantile-browser-'));
  readonly #opened = join(this.#folder, 'opened');
  readonly #program = join(this.#folder, process.platform === 'darwin' ? 'open' : 'xdg-open');

  constructor() {
    this.isThere(true);
  }

  /** For the application's environment. */
  get environment(): Readonly<Record<string, string>> {
    return { PATH: `${this.#folder}${delimiter}${process.env.PATH}` };
  }

  /** Without a browser, opening an address fails. */
  isThere(there: boolean): void {
    writeFileSync(
      this.#program,
      `#!/bin/sh\n${there ? `for address; do :; done; echo "$address" >> '${this.#opened}'` : 'exit 3'}\n`,
    );
    chmodSync(this.#program, 0o755);
  }

  /** The next address that is handed over. */
  async nextAddress(): Promise<string> {
    // The file is there a moment before its line.
    const written = () => (existsSync(this.#opened) ? readFileSync(this.#opened, 'utf8') : '');
    await expect.poll(written).toContain('\n');
    const address = written().trim();
    rmSync(this.#opened);
    return address;
  }

  end(): void {
    rmSync(this.#folder, { recursive: true, force: true });
  }
}
