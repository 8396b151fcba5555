// Runs a program to its end, without a shell.

import { execFile } from 'node:child_process';

export interface ProgramResult {
  /** 0 when it succeeded; undefined when it could not be started or took too long. */
  readonly status: number | undefined;
  readonly output: string;
  /** Its error output. */
  readonly complaint: string;
}

const LIMIT_MS = 60_000;

export function runProgram(program: string, ...args: string[]): Promise<ProgramResult> {
  return new Promise((resolve) => {
    execFile(program, args, { timeout: LIMIT_MS, windowsHide: true }, (error, stdout, stderr) => {
      const status = error ? (typeof error.code === 'number' ? error.code : undefined) : 0;
      const complaint =
        stderr.trim() || stdout.trim() || (status === undefined ? `${program} could not be run` : '');
      resolve({ status, output: stdout.trim(), complaint });
    });
  });
}

/** Fails with a message that names the step and the reason. */
export async function mustRun(what: string, program: string, ...args: string[]): Promise<void> {
  const { status, complaint } = await runProgram(program, ...args);
  if (status !== 0) throw new Error(`${what} failed: ${complaint || `status ${status}`}`);
}
