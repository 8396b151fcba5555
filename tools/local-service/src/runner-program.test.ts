// The runner program as users run it: installed and started in a shell.
import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { RunnerService } from '@corvantile/schema/runner_api';
import { afterAll, expect } from 'vitest';
import { startLocalService } from './local-service.ts';
import { onPosix } from './testing/on-posix.ts';
import { TestClient } from './testing/test-client.ts';

const service = await startLocalService();
const owner = await TestClient.signIn(service);
/**
 * A home of its own keeps the installed program and its configuration away from those of the user
 * who runs the tests.
 */
const home = await mkdtemp(join(tmpdir(), 'corvantile-runner-home-'));
const folder = join(home, '.local/bin');
/**
 * The install folder comes first, so that the program just installed is the one found; the rest of
 * the path still supplies `sh` and `curl`.
 */
const environment = { ...process.env, HOME: home, PATH: `${folder}:${process.env.PATH}` };
let running: ChildProcess | undefined;

afterAll(async () => {
  // Matters when the test fails while the runner is still up.
  running?.kill('SIGKILL');
  owner.dispose();
  await service.stop();
  await rm(home, { recursive: true });
});

/**
 * Rejects when the command fails, with its error output in the message; the `toThrow` checks below
 * rely on that.
 */
const shell = async (command: string) =>
  (await promisify(execFile)('sh', ['-c', command], { env: environment })).stdout;

onPosix('a machine joins by the commands that the application shows', async () => {
  const orgSlug = 'harbor-labs';
  const runners = owner.calls(RunnerService);
  expect(await shell(`curl -fsSL ${service.address}/install.sh | sh`)).toContain(`Installed ${folder}`);
  await expect(shell('corvantile-runner run')).rejects.toThrow('not registered yet');

  const { token } = await runners.createRunnerToken({ orgSlug });
  await shell(`corvantile-runner register --server ${service.address} --token ${token}`);
  const config = await readFile(join(home, '.corvantile/config.yaml'), 'utf8');
  // The program picks its own node id, so the test reads it from the configuration to find the
  // runner in the list.
  const nodeId = /^node_id: (.+)$/m.exec(config)?.[1];
  const runner = async () =>
    (await runners.listRunners({ orgSlug })).items.find((candidate) => candidate.nodeId === nodeId);
  const joined = await runner();
  expect(joined).toMatchObject({ status: 'offline' });
  expect(JSON.parse(joined!.hostInfoJson)).toMatchObject({ os: process.platform });

  running = spawn('corvantile-runner', ['run'], { env: environment, stdio: 'ignore' });
  await expect.poll(async () => (await runner())?.status).toBe('online');
  running.kill();
  await once(running, 'exit');
  // Asked once, without polling: the program must have signed off before its process ended.
  expect((await runner())?.status).toBe('offline');

  const login = spawn('corvantile-runner', ['login'], { env: environment });
  let said = '';
  login.stdout.on('data', (text) => {
    said += text;
  });
  // Output arrives in pieces; the line break shows that the address is complete.
  await expect.poll(() => said).toMatch(/http\S+\n/);
  const page = /http\S+/.exec(said)![0];
  const form = { ...service.signIn, org: orgSlug };
  const letIn = (fields: typeof form) => fetch(page, { method: 'POST', body: new URLSearchParams(fields) });
  // A wrong password does not spend the page, as the next attempt with the same address succeeds.
  expect((await letIn({ ...form, password: 'guessed' })).status).toBe(401);
  expect((await letIn(form)).status).toBe(200);
  expect(await once(login, 'exit')).toEqual([0, null]);

  // Its registration is still on the machine, but the service no longer knows the runner, so the
  // program must refuse to start.
  await runners.deleteRunner({ orgSlug, id: joined!.id });
  await expect(shell('corvantile-runner run')).rejects.toThrow('no runner here any more');
});
