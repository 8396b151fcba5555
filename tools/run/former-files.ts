// Applications that are open go on loading screens from the build with which they were started. Its files stay for some
// days; they don't stand in the way of later ones, since their names are made from their content.

import { readdir, rm, stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';

const KEPT_MS = 5 * 24 * 3600 * 1000;

/** Called before each build. From then on the date of a file that isn't made again says when it was replaced. */
export async function sweepFormerFiles(folder: string, lastBuild: number): Promise<void> {
  const now = new Date();
  for (const name of await readdir(folder).catch(() => [])) {
    const file = join(folder, name);
    const { mtimeMs } = await stat(file);
    if (mtimeMs > lastBuild) await utimes(file, now, now);
    else if (mtimeMs < now.getTime() - KEPT_MS) await rm(file);
  }
}
