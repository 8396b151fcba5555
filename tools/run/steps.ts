// What the commands have in common: run a program to its end, and make again only what is older than its sources.

import { spawn } from 'node:child_process';
import { existsSync, globSync, mkdirSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { lockFile } from '@corvantile/shell/file-lock.ts';
import { sweepFormerFiles } from './former-files.ts';
import { callOf } from './programs.mjs';

export const ROOT = fileURLToPath(new URL('../..', import.meta.url));

/** Runs a program of the project with its output shown; gives its exit status. */
export function run(
  program: string,
  args: readonly string[],
  environment?: NodeJS.ProcessEnv,
): Promise<number> {
  return new Promise((resolve, reject) => {
    const [file, itsArgs, options] = callOf(program, args);
    const child = spawn(file, itsArgs, {
      ...options,
      cwd: ROOT,
      stdio: 'inherit',
      env: { ...process.env, ...environment },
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

/** Something that is made from sources, and made again when they have changed. */
interface Product {
  readonly name: 'messages of the service' | 'pages' | 'host';
  /** A file that is there when it was made. */
  readonly result: string;
  readonly sources: readonly string[];
  /** A folder to whose files new ones are added. */
  readonly growing?: string;
  make(): Promise<void>;
}

export function buildPages(...options: readonly string[]): Promise<void> {
  return must('npm', ['run', '--silent', 'build', '--', '--logLevel', 'warn', ...options]);
}

const PRODUCTS: readonly Product[] = [
  {
    name: 'messages of the service',
    result: 'packages/schema/gen/pod/v1/pod_pb.js',
    sources: ['packages/schema/proto/**/*.proto', 'packages/schema/*.yaml'],
    make: () => must('npm', ['run', '--silent', 'generate', '-w', '@corvantile/schema']),
  },
  {
    name: 'pages',
    result: 'clients/web/dist/index.html',
    sources: [
      'clients/web/{index.html,vite.config.ts,package.json}',
      'clients/web/{src,public}/**/*',
      'packages/{desktop-adapter,state,schema,host-contract}/{src,gen}/**/*.{ts,js}',
    ],
    growing: 'clients/web/dist/assets',
    make: () => buildPages(),
  },
  {
    name: 'host',
    result: 'clients/desktop/dist/main/main.js',
    sources: [
      'clients/desktop/src/**/*.ts',
      'packages/{shell,core,state,schema,host-contract}/{src,gen}/**/*.{ts,js}',
      'package.json',
    ],
    make: async () => {
      const { buildHost } = await import('./build-host.ts');
      await buildHost({ root: ROOT, results: join(ROOT, 'clients/desktop/dist') });
    },
  },
];

/** Makes what is missing or older than its sources. The others read the messages. */
export async function makeWhatChanged(
  needed: readonly Product['name'][] = PRODUCTS.map(({ name }) => name),
): Promise<void> {
  for (const product of PRODUCTS) {
    if (!needed.includes(product.name) || isCurrent(product)) continue;
    // Another command may make it meanwhile.
    await inTurn(async () => isCurrent(product) || (await make(product)));
  }
}

async function make(product: Product): Promise<void> {
  console.error(`Making the ${product.name}…`);
  if (product.growing) await sweepFormerFiles(join(ROOT, product.growing), lastMade(product));
  // What changes meanwhile is newer than this.
  const start = new Date();
  await product.make();
  const stamp = stampOf(product);
  writeFileSync(stamp, '');
  utimesSync(stamp, start, start);
}

/** Commands that run at the same time do this one after the other. */
export async function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const file = join(ROOT, 'node_modules/.cache/made/lock');
  mkdirSync(dirname(file), { recursive: true });
  let unlock = await lockFile(file, 'exclusive');
  while (!unlock) {
    await delay(100);
    unlock = await lockFile(file, 'exclusive');
  }
  try {
    return await work();
  } finally {
    unlock();
  }
}

const stampOf = ({ name }: Product) => join(ROOT, 'node_modules/.cache/made', name);

const lastMade = (product: Product) => statSync(stampOf(product), { throwIfNoEntry: false })?.mtimeMs ?? 0;

function isCurrent(product: Product): boolean {
  const made = lastMade(product);
  if (!made || !existsSync(join(ROOT, product.result))) return false;
  return globSync(product.sources as string[], { cwd: ROOT }).every(
    (file) => statSync(join(ROOT, file)).mtimeMs <= made,
  );
}
