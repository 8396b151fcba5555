// Hands addresses, files and messages to the system.

import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as delay } from 'node:timers/promises';
import { withUsualRights } from './private-files.ts';

const TAKEN_MS = 3000;

/** Opens an address or a path with the system's program for it. */
export async function openWithSystem(addressOrPath: string): Promise<void> {
  // Never through a shell: the address may hold anything.
  if (process.platform === 'darwin') await run('open', [addressOrPath]);
  else if (process.platform === 'win32')
    await run('rundll32.exe', ['url.dll,FileProtocolHandler', addressOrPath]);
  // If no browser runs yet, the program may stay until the new browser ends. The address counts as opened after a
  // moment.
  else {
    const { program, args } = withUsualRights('xdg-open', [addressOrPath]);
    await Promise.race([run(program, args), delay(TAKEN_MS, undefined, { ref: false })]);
  }
}

/** Runs a program to its end, or until `end` is aborted. Rejects when it is missing or fails. */
export async function run(program: string, args: readonly string[], end?: AbortSignal): Promise<void> {
  // Windows would show a console for each program if this process has none. What rundll32 opens has to show.
  const windowsHide = program !== 'rundll32.exe';
  const child = spawn(program, args, { stdio: 'ignore', signal: end, windowsHide });
  const [status, signal] = (await once(child, 'exit')) as [number | null, string | null];
  if (status !== 0) throw new Error(`${program} ended with ${signal ?? `status ${status}`}.`);
}

/**
 * A message box of the system, for when there is no browser to show one. Settles when the user has closed it; it closes
 * with this process as well.
 */
export async function showSystemMessage(title: string, message: string): Promise<void> {
  const ways: [program: string, args: string[]][] =
    process.platform === 'darwin'
      ? [
          [
            'osascript',
            [
              '-e',
              'on run argv',
              '-e',
              'display alert (item 1 of argv) message (item 2 of argv) as critical',
              '-e',
              'end run',
              title,
              message,
            ],
          ],
        ]
      : process.platform === 'win32'
        ? [['msg.exe', ['*', '/w', `${title}\n\n${message}`]]]
        : [
            ['zenity', ['--error', '--no-markup', `--title=${title}`, `--text=${message}`]],
            ['kdialog', ['--title', title, '--error', message]],
            ['xmessage', ['-center', `${title}\n\n${message}`]],
          ];
  const end = new AbortController();
  process.once('exit', () => end.abort());
  for (const [program, args] of ways) {
    try {
      return await run(program, args, end.signal);
    } catch {
      // Not installed, or the user has closed it: the next one, and at last the console, which has the text already.
    }
  }
}
