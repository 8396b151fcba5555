// What the commands have in common: run a program to its end, and make again only what is older than its sources.

import { spawn } from 'node:child_process';
import { existsSync, globSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = fileURLToPath(new URL('../..', import.meta.url));

/** Runs a program of the project with its output shown; gives its exit status. */
export function run(
  program: string,
  args: readonly string[],
  environment?: NodeJS.ProcessEnv,
): Promise<number> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, {
      cwd: ROOT,
      stdio: 'inherit',
      env: { ...process.env, ...environment },
      shell: process.platform === 'win32',
    });
    child.once('error', reject);
    child.once('exit', (code, signal) => resolve(code ?? (signal === 'SIGINT' ? 130 : 1)));
  });
}

/** Runs a program that has to succeed for the rest to make sense. */
export async function must(program: string, args: readonly string[]): Promise<void> {
  const status = await run(program, args);
  if (status !== 0) throw new Error(`"${program} ${args.join(' ')}" failed; the lines above say why.`);
}

function isOlder(result: string, sources: readonly string[]): boolean {
  const path = join(ROOT, result);
  if (!existsSync(path)) return true;
  const made = statSync(path).mtimeMs;
  return globSync(sources as string[], { cwd: ROOT }).some(
    (file) => statSync(join(ROOT, file)).mtimeMs > made,
  );
}

/** The message code of the schema and the page of the windows, when their sources have changed. */
export async function makeWhatChanged(): Promise<void> {
  if (
    isOlder('packages/schema/gen/pod/v1/pod_pb.js', [
      'packages/schema/proto/**/*.proto',
      'packages/schema/*.yaml',
    ])
  ) {
    console.error('Generating the messages…');
    await must('npm', ['run', '--silent', 'generate']);
  }
  const pageSources = [
    'clients/web/{index.html,vite.config.ts,package.json}',
    'clients/web/src/**/*',
    'packages/{desktop-adapter,state,schema,host-contract}/{src,gen}/**/*.{ts,js}',
  ];
  if (isOlder('clients/web/dist/index.html', pageSources)) {
    console.error('Building the pages…');
    await must('npm', ['run', '--silent', 'build', '--', '--logLevel', 'warn']);
  }
}
