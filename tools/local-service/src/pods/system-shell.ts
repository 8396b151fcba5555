// The shell of this machine, as a terminal starts it.
import { existsSync } from 'node:fs';
import { win32 } from 'node:path';

export function systemShell(
  platform = process.platform,
  environment: Record<string, string | undefined> = process.env,
): { command: string; args: string[] } {
  if (platform === 'win32') {
    const { SystemRoot = 'C:\\Windows' } = environment;
    const command = win32.join(SystemRoot, 'System32', 'WindowsPowerShell', 'v1.0', 'powershell.exe');
    // Windows starts with a policy that refuses scripts, such as npm's.
    return { command, args: ['-NoLogo', '-NoProfile', '-ExecutionPolicy', 'RemoteSigned'] };
  }
  if (existsSync('/bin/bash')) return { command: '/bin/bash', args: ['--noprofile', '--norc', '-i'] };
  return { command: '/bin/sh', args: ['-i'] };
}

/** The title that Windows gives to a terminal whose program sets none. */
export const PROGRAM_PATH = /^(.+: )?[a-z]:\\.+\.exe$/i;
