// A virtual display, so that tests have windows as users have them.

import { spawn } from 'node:child_process';
import type { Readable } from 'node:stream';
import { isInstalled } from '../../tools/run/system-packages.mjs';

export interface VirtualDisplay {
  /** For the environment variable DISPLAY. */
  readonly name: string;
  end(): void;
}

/** Only Linux has them. */
export const hasVirtualDisplay = () => process.platform === 'linux' && isInstalled('Xvfb');

export async function openVirtualDisplay(): Promise<VirtualDisplay> {
  // It takes a free number by itself and writes it to the third pipe.
  const server = spawn(
    'Xvfb',
    ['-displayfd', '3', '-noreset', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp'],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    },
  );
  const number = await new Promise<string>((resolve, reject) => {
    server.once('error', reject);
    server.once('exit', () => reject(new Error('The virtual display did not start.')));
    (server.stdio[3] as Readable).once('data', (text: Buffer) => resolve(text.toString().trim()));
  });
  return { name: `:${number}`, end: () => server.kill() };
}
