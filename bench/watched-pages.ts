// The application's pages with one script more: it writes into the application's log when a window takes typing.

import { cp, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

const DIST = fileURLToPath(new URL('../clients/web/dist/', import.meta.url));

/**
 * Puts them into the folder and gives its address. `isReady` is an expression; when it is true, that state has been
 * painted.
 */
export async function watchedPages(folder: string, isReady: string): Promise<string> {
  await cp(DIST, folder, { recursive: true });
  await writeFile(
    join(folder, 'watch.js'),
    `const watch = () => requestAnimationFrame(() => {
      if (!(${isReady})) return watch();
      const painted = new MessageChannel();
      painted.port1.onmessage = () => desktopApi.log('info', 'bench', 'takes typing at ' + Date.now() + '.');
      painted.port2.postMessage('');
    });
    watch();`,
  );
  const index = join(folder, 'index.html');
  const html = await readFile(index, 'utf8');
  await writeFile(index, html.replace('</body>', '<script src="./watch.js"></script></body>'));
  return pathToFileURL(`${folder}/`).href;
}

/** When windows took typing, as the log has it. */
export function timesIn(log: string): number[] {
  return Array.from(log.matchAll(/takes typing at (\d+)\./g), ([, time]) => Number(time));
}
