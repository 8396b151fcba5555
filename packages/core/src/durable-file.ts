// Files that a crash or a full disk never leaves half written: the old content stands until the new one is complete.

import { randomBytes } from 'node:crypto';
import { existsSync, readdirSync, rmSync } from 'node:fs';
import * as fs from 'node:fs/promises';
import * as path from 'node:path';
import { rename } from '@corvantile/host-contract/rename.ts';

/** Replaces a file that only the user can read, or run. On failure the old content is untouched. */
export async function writePrivateFile(
  file: string,
  content: Uint8Array | string,
  mode: 0o600 | 0o700 = 0o600,
): Promise<void> {
  await fs.mkdir(path.dirname(file), { recursive: true, mode: 0o700 });
  const draft = `${file}.${randomBytes(6).toString('hex')}.new`;
  try {
    const handle = await fs.open(draft, 'wx', mode);
    try {
      await handle.writeFile(content);
      await handle.sync();
    } finally {
      await handle.close();
    }
    await rename(draft, file);
  } catch (error) {
    await fs.rm(draft, { force: true }).catch(() => {});
    throw error;
  }
}

/** Removes the incomplete files that killed processes have left in a folder. No other process may be writing there. */
export function clearDrafts(folder: string): void {
  if (!existsSync(folder)) return;
  for (const name of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    if (name.endsWith('.new')) rmSync(path.join(folder, name), { force: true });
  }
}

/** The file's content, or undefined when there is none. */
export async function readFileIfThere(file: string): Promise<Buffer | undefined> {
  try {
    return await fs.readFile(file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}
