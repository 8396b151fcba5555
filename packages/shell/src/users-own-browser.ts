// On a Mac the system takes the application's browser for the user's own when both are the same program. A click in the
// Dock, or a web link from another program, may then reach the application's: it opens a page that nobody here asked for.

import { run } from './system-open.ts';

/** What the user wanted when the browser opened a page with this address by itself. */
export function meaningOfStray(address: string, program: string): 'web-link' | 'start' | undefined {
  if (/^https?:/.test(address)) return 'web-link';
  // Most people have Chrome as their own browser, and mean that one.
  return program.endsWith('/Google Chrome') ? undefined : 'start';
}

/** Opens a web address in the user's own browser. The system alone would give it to the application's again. */
export function openInUsersOwnBrowser(program: string, address: string): Promise<void> {
  return run('open', ['-n', '-a', program.replace(/\.app\/.*/, '.app'), '--args', address]);
}
