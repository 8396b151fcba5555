// Clones a pod's repository with the git of this machine, which asks no questions: nobody could answer them.
import { spawn } from 'node:child_process';
import { mkdir, mkdtemp, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';

export interface RepositoryClone {
  address: string;
  /** Created from the repository's own branch if the repository doesn't have it. */
  branch: string;
  /** Is there as a whole or not at all. */
  folder: string;
  environment: Record<string, string>;
}

const LONGEST_MESSAGE = 1000;
const IS_WINDOWS = process.platform === 'win32';

/** Rejects with git's own words. When the signal aborts it, git has ended by the time it rejects. */
export async function cloneRepository(clone: RepositoryClone, signal: AbortSignal): Promise<void> {
  const { address, branch, folder } = clone;
  const place = join(dirname(folder), '.cloning');
  const environment = withoutQuestions(clone.environment);
  const git = (...args: string[]) => runGit(args, environment, signal);
  const remove = () => rm(place, { recursive: true, force: true, maxRetries: 3 });
  // Of a service that was killed while it cloned. Its git may still run, and removes its own folder when it fails.
  await remove();
  try {
    await mkdir(place, { recursive: true });
    const unfinished = await mkdtemp(join(place, 'clone-'));
    const inClone = (...args: string[]) => git('-C', unfinished, ...args);
    await git('clone', '--quiet', '--', address, unfinished);
    const isKnown = await inClone('rev-parse', '--verify', `refs/remotes/origin/${branch}`).then(
      () => true,
      () => false,
    );
    await inClone('switch', '--quiet', '-C', branch, ...(isKnown ? ['--track', `origin/${branch}`] : []));
    await rename(unfinished, folder);
  } finally {
    await remove();
  }
}

function withoutQuestions(environment: Record<string, string>): Record<string, string> {
  // Git runs the command in a shell, so the machine's own setting counts here too.
  const { GIT_SSH_COMMAND: ssh = '$(git config core.sshCommand || echo ssh)' } = environment;
  return {
    ...environment,
    GIT_ALLOW_PROTOCOL: 'https:http:ssh:file',
    GIT_TERMINAL_PROMPT: '0',
    GIT_ASKPASS: '',
    GIT_SSH_COMMAND: `${ssh} -o BatchMode=yes`,
  };
}

function runGit(args: string[], environment: Record<string, string>, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    signal.throwIfAborted();
    // A process group of its own, so that the programs that git starts end with it.
    const child = spawn('git', args, {
      env: environment,
      stdio: ['ignore', 'ignore', 'pipe'],
      detached: !IS_WINDOWS,
      windowsHide: true,
    });
    const end = () => {
      if (IS_WINDOWS || child.pid === undefined) child.kill();
      else process.kill(-child.pid, 'SIGKILL');
    };
    signal.addEventListener('abort', end, { once: true });
    let said = '';
    child.stderr.setEncoding('utf8').on('data', (text: string) => {
      said = (said + text).slice(-LONGEST_MESSAGE);
    });
    child.once('error', (error) => reject(new Error(`Git can't be started: ${error.message}`)));
    child.once('exit', (status) => {
      signal.removeEventListener('abort', end);
      // Not only at its end: a connection that ssh keeps open for later holds the output as well.
      if (status === 0) resolve();
    });
    child.once('close', (status) => reject(new Error(said.trim() || `git ended with status ${status}`)));
  });
}
