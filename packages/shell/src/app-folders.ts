// Where an application keeps the user's data and its logs on each system.

import { homedir } from 'node:os';
import { join } from 'node:path';

export interface AppFolders {
  readonly userData: string;
  readonly logs: string;
}

/**
 * A folder given by the caller is used as it is, without the name appended, and holds the logs
 * too, even on a Mac.
 */
export function appFolders(name: string, ownFolder: string | undefined): AppFolders {
  const userData = ownFolder ?? join(folderOfAllApps(), name);
  const isUsualMac = process.platform === 'darwin' && ownFolder === undefined;
  return {
    userData,
    logs: isUsualMac ? join(homedir(), 'Library', 'Logs', name) : join(userData, 'logs'),
  };
}

function folderOfAllApps(): string {
  switch (process.platform) {
    case 'darwin':
      return join(homedir(), 'Library', 'Application Support');
    case 'win32':
      return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
    default:
      // `||` treats an empty variable as unset; joining an empty string would give a path relative
      // to the working directory.
      return process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
  }
}
