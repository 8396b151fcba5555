// A terminal of the system to compare with ours: the fastest that is installed, on a virtual display.

import { spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { openVirtualDisplay } from '../e2e/harness/virtual-display.ts';

/** The fastest first; each with what stands between its name and the command that it runs. */
const TERMINALS: readonly (readonly [name: string, ...before: string[]])[] = [
  ['alacritty', '-e'],
  ['kitty'],
  ['xterm', '-e'],
];

export interface NativeTerminal {
  readonly name: string;
  /** Runs a script of the shell in a new window, which closes afterwards. */
  run(script: string): Promise<void>;
  end(): void;
}

export async function startNativeTerminal(): Promise<NativeTerminal | undefined> {
  const found = process.platform === 'linux' && TERMINALS.find(([name]) => isInstalled(name));
  if (!found) return undefined;
  const [name, ...before] = found;
  const display = await openVirtualDisplay();
  return {
    name,
    run: (script) =>
      new Promise((resolve, reject) => {
        const environment = { ...process.env, DISPLAY: display.name };
        const window = spawn(name, [...before, 'bash', script], { stdio: 'ignore', env: environment });
        window.once('error', reject);
        window.once('exit', () => resolve());
      }),
    end: () => display.end(),
  };
}

function isInstalled(name: string): boolean {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, name), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}
