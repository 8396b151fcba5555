// `npm start`, run as a user runs it: it says where the service is and how to sign in, and shows the application.

import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect } from 'vitest';
import { onPosix as it } from '../tools/local-service/src/testing/on-posix.ts';

/**
 * The constructor of `Command` reads this, so no command may be created before `beforeAll` has
 * run. All of them share the folder, and so each start meets the data of the others.
 */
let folder: string;
let commands: Command[] = [];

class Command {
  readonly process: ChildProcess;
  /** With its status. */
  readonly ended: Promise<number | null>;
  #output = '';

  constructor(program: string, ...args: string[]) {
    // `detached` gives the child a process group of its own, with the child's pid as its number.
    // `signal` relies on that; without it there would be no such group to address.
    this.process = spawn(
      program,
      [...args, '--headless', '--devtools-port', '0', '--user-data-dir', folder],
      {
        cwd: fileURLToPath(new URL('..', import.meta.url)),
        stdio: ['ignore', 'pipe', 'pipe'],
        detached: true,
      },
    );
    // Listens from the start, so an exit before anyone awaits it isn't missed. The status is null
    // when a signal ended the process.
    this.ended = new Promise((resolve) => this.process.once('exit', resolve));
    for (const stream of [this.process.stdout, this.process.stderr]) {
      stream?.on('data', (text: Buffer) => {
        this.#output += text;
      });
    }
    commands.push(this);
  }

  async printed(pattern: RegExp): Promise<string> {
    // Searches everything printed so far, on either stream, and gives the first group of the
    // pattern. A pattern therefore needs a group, and one that isn't empty.
    const found = () => pattern.exec(this.#output)?.[1];
    await expect.poll(found, { timeout: 90_000 }).toBeTruthy();
    return found()!;
  }

  /** As a terminal does it: to npm and everything that it started. */
  signal(name: NodeJS.Signals): void {
    // A negative number addresses the whole process group. This throws if the group no longer
    // exists.
    process.kill(-this.process.pid!, name);
  }
}

/**
 * npm passes what comes after `--` on to the script instead of reading it as its own options.
 */
const npmStart = () => new Command('npm', 'start', '--');

/**
 * Any response counts, even an error status, because `fetch` rejects only when no response comes.
 */
const answers = (address: string) =>
  fetch(address).then(
    () => true,
    () => false,
  );

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'npm-start-'));
});
afterEach(() => {
  for (const command of commands) {
    try {
      command.signal('SIGKILL');
    } catch {
      // Everything has ended by itself.
    }
  }
  commands = [];
});
// Processes that were just killed may still be letting go of their files, hence the retries.
afterAll(() => rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }));

it.each([
  ['Ctrl+C', (command: Command) => command.signal('SIGINT')],
  ['closing the terminal', (command: Command) => command.signal('SIGHUP')],
  ["the end of npm's own process", (command: Command) => command.process.kill()],
])('starts service and application, and %s ends both', async (_name, end) => {
  const command = npmStart();
  const service = await command.printed(/local service answers at (http:\S+)/);
  expect(await command.printed(/^Sign in as (.+ \/ .+)$/m)).toContain('@');
  const tools = await command.printed(/Developer tools: (\S+)/);
  const browser = await chromium.connectOverCDP(tools);
  const page = browser.contexts()[0]?.pages()[0];
  await expect.poll(() => page?.evaluate(() => window.desktopApi?.apiUrl)).toBe(service);
  await browser.close();

  // The end of npm itself proves little, so afterwards both addresses have to fall silent, the
  // service's and the application's. The third way signals npm alone and not its group.
  end(command);
  await command.ended;
  await expect.poll(() => answers(service), { timeout: 20_000 }).toBe(false);
  await expect.poll(() => answers(`${tools}/json/version`)).toBe(false);
});

it('started twice at once, one shows the application; the next one takes over from it', async () => {
  const both = [npmStart(), npmStart()];
  // Gives the status of whichever ends first, together with the other one: for index 0 that is
  // `both[1]`, for index 1 `both[0]`.
  const [status, other] = await Promise.race(
    both.map(async (command, index) => [await command.ended, both[1 - index]!] as const),
  );
  expect(status).toBe(0);
  const address = await other.printed(/Starting, API: (http:[^,]+)/);
  await expect.poll(() => answers(address)).toBe(true);

  other.signal('SIGTERM');
  // Started without waiting for the other to end, so the two overlap. The next one has to come up
  // at the same address all the same.
  const next = npmStart();
  await other.ended;
  expect(await next.printed(/Starting, API: (http:[^,]+)/)).toBe(address);
  await expect.poll(() => answers(address)).toBe(true);
  // Null as long as the process runs: it has to stay, not hand over and leave.
  expect(next.process.exitCode).toBe(null);
});

it('takes the application along when it is killed', async () => {
  // Run by Node directly, so that the signal below hits the script itself and not npm. SIGKILL
  // can't be caught, so the script gets no chance to end the application on its way out.
  const command = new Command(process.execPath, 'tools/run/start.ts');
  const tools = await command.printed(/Developer tools: (\S+)/);
  await command.printed(/^Sign in as (.+ \/ .+)$/m);
  command.process.kill('SIGKILL');
  await expect.poll(() => answers(`${tools}/json/version`), { timeout: 20_000 }).toBe(false);
});
