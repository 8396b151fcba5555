// Clones a pod's repository with the git of this machine, which asks no questions: nobody could answer them.
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { rename } from '@corvantile/host-contract/rename.ts';
import { runProgram } from './program.ts';

export interface RepositoryClone {
  address: string;
  /** Created from the repository's own branch if the repository doesn't have it. */
  branch: string;
  /** Is there as a whole or not at all. */
  folder: string;
  environment: Record<string, string>;
}

const LONGEST_MESSAGE = 1000;

/** Rejects with git's own words. When the signal aborts it, git has ended by the time it rejects. */
export async function cloneRepository(clone: RepositoryClone, signal: AbortSignal): Promise<void> {
  const { address, branch, folder } = clone;
  const place = join(dirname(folder), '.cloning');
  const environment = withoutQuestions(clone.environment);
  const git = (...args: string[]) => runGit(args, environment, signal);
  const remove = () => rm(place, { recursive: true, force: true, maxRetries: 3 });
  // Of a service that was killed while it cloned.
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

async function runGit(
  args: string[],
  environment: Record<string, string>,
  signal: AbortSignal,
): Promise<void> {
  const { status, errors } = await runProgram('git', args, { environment }, signal).catch((error: Error) => {
    throw new Error(`Git can't be started: ${error.message}`);
  });
  if (status !== 0)
    throw new Error(errors.trim().slice(-LONGEST_MESSAGE) || `git ended with status ${status}`);
}
