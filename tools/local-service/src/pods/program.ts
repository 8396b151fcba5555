// Programs that work for a pod and have no terminal: git, and the commands of agents. Each ends with all that it has
// started: when it is done, when it is interrupted, and with the service, even if that is killed.
import { type ChildProcess, spawn } from 'node:child_process';

export interface ProgramPlace {
  folder?: string;
  environment: Record<string, string>;
  /** The command is a line for the system's shell. */
  shell?: boolean;
}

/** Of longer outputs the end isn't kept. */
export const LONGEST_OUTPUT = 1024 * 1024;
/** After its end, what a program has started in another session may hold its output open for long, as ssh does. */
const LAST_OUTPUT_MS = 200;
const IS_WINDOWS = process.platform === 'win32';

export interface ProgramEnd {
  status: number | null;
  output: string;
  errors: string;
}

/** Rejects when the program can't be started. When it is interrupted, it has ended by the time this settles. */
export function runProgram(
  command: string,
  args: string[],
  { folder, environment, shell = false }: ProgramPlace,
  interrupted: AbortSignal,
): Promise<ProgramEnd> {
  return new Promise((resolve, reject) => {
    interrupted.throwIfAborted();
    const child = spawn(command, args, {
      cwd: folder,
      env: environment,
      shell,
      stdio: ['ignore', 'pipe', 'pipe'],
      // A process group of its own, by which all of it is ended.
      detached: !IS_WINDOWS,
      windowsHide: true,
    });
    const endGroup = IS_WINDOWS ? treeEnder(child) : groupEnder(child, reject);
    interrupted.addEventListener('abort', endGroup, { once: true });
    const said = { output: '', errors: '' };
    const listen = (stream: 'output' | 'errors') => (text: string) => {
      if (said[stream].length < LONGEST_OUTPUT) said[stream] = (said[stream] + text).slice(0, LONGEST_OUTPUT);
    };
    child.stdout.setEncoding('utf8').on('data', listen('output'));
    child.stderr.setEncoding('utf8').on('data', listen('errors'));
    child.once('error', reject);
    child.once('exit', (status) => {
      interrupted.removeEventListener('abort', endGroup);
      endGroup();
      const end = () => resolve({ status, ...said });
      const timer = setTimeout(end, LAST_OUTPUT_MS);
      child.once('close', () => {
        clearTimeout(timer);
        end();
      });
    });
  });
}

/** Windows finds what a program has started only as long as that program runs itself. */
function treeEnder(child: ChildProcess): () => void {
  return () => {
    if (child.pid === undefined || child.exitCode !== null) return;
    const args = ['/pid', String(child.pid), '/t', '/f'];
    const end = () => child.kill();
    spawn('taskkill', args, { stdio: 'ignore', windowsHide: true }).once('error', end).once('exit', end);
  };
}

/** Ends the program's process group when it is called, or when this process is gone. */
function groupEnder({ pid }: ChildProcess, failed: (error: Error) => void): () => void {
  if (pid === undefined) return () => {};
  const end = 'read -r _; kill -TERM "-$0" && sleep 1 && kill -KILL "-$0"';
  const guard = spawn('/bin/sh', ['-c', end, String(pid)], {
    stdio: ['pipe', 'ignore', 'ignore'],
    detached: true,
  });
  guard.once('error', failed);
  return () => guard.stdin.end();
}
