// Pods for repositories whose address a user has entered: git clones them, with the credentials meant for their hosts.
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { PodService } from '@corvantile/schema/pod';
import { RepositoryService } from '@corvantile/schema/repository';
import { UserGitCredentialService } from '@corvantile/schema/user_credential';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type LocalService, startLocalService } from './local-service.ts';
import { podEnvironment } from './pods/pod-environment.ts';
import { pods } from './records/pods.ts';
import { onPosix } from './testing/on-posix.ts';
import { type Inbox, type RealtimeEvent, TestClient } from './testing/test-client.ts';

const orgSlug = 'harbor-labs';
/**
 * Serves as the user's home: it holds the git settings, the project to clone and the file that a
 * link leads to. The space in the project's name also puts an escaped character into its file
 * address.
 */
const machine = mkdtempSync(join(tmpdir(), 'own-repositories-'));
const project = join(machine, 'my project');
/**
 * One service is shared by all tests here. The last test stops it, so a test that needs it has to
 * stand before that one.
 */
let service: LocalService;
let client: TestClient;
let events: Inbox<RealtimeEvent>;

beforeAll(async () => {
  // Home and its .gitconfig have to be in place before the first commit below, which takes its
  // author from there.
  vi.stubEnv('HOME', machine);
  writeFileSync(join(machine, '.gitconfig'), '[user]\n  name = Ada\n  email = ada@home.example\n');
  mkdirSync(project);
  writeFileSync(join(project, 'engine.txt'), 'Wheels\n');
  writeFileSync(join(machine, 'notes'), 'Mine\n');
  // On Windows links are for administrators.
  if (process.platform !== 'win32') symlinkSync(join(machine, 'notes'), join(project, 'TASK.md'));
  const git = (...args: string[]) => execFileSync('git', ['-C', project, ...args]);
  // The project has the branches `trunk` and `brakes` but no `main`, which the first test relies
  // on. The link is created before `git add`, so it is part of the commit.
  git('init', '--quiet', '--initial-branch=trunk');
  git('add', '.');
  git('commit', '--quiet', '--message=Begin the engine');
  git('branch', 'brakes');
  service = await startLocalService();
  client = await TestClient.signIn(service);
  // Opened before any test creates a pod, so its changes of status arrive here.
  events = await client.events(orgSlug);
});
afterAll(async () => {
  client.dispose();
  await service.stop();
  rmSync(machine, { recursive: true, force: true });
  vi.unstubAllEnvs();
});

async function repositoryAt(httpCloneUrl: string): Promise<string> {
  const slug = `ada/${httpCloneUrl.replace(/\W/g, '-')}`;
  await client.calls(RepositoryService).createRepository({ orgSlug, name: 'Engine', slug, httpCloneUrl });
  return slug;
}
async function podOn(repository: string, branch = 'main'): Promise<string> {
  const layer = [
    'MODE acp',
    `REPO "${repository}"`,
    `BRANCH "${branch}"`,
    'CONFIG permission_mode = "bypassPermissions"',
  ];
  const { pod } = await client
    .calls(PodService)
    .createPod({ orgSlug, agentSlug: 'claude-code', agentfileLayer: layer.join('\n') });
  return pod!.podKey;
}
/**
 * Waits for the pod's event with that status and resolves to the event itself, whose data the test
 * of the failed clone reads.
 */
const reaches = (podKey: string, status: string) =>
  events.next(({ type, data }) => /^pod:/.test(type) && data.pod_key === podKey && data.status === status);

onPosix('a pod has the repository on its branch, and its agent commits as the user', async () => {
  const address = pathToFileURL(project).href;
  const repository = await repositoryAt(address);
  // `brakes` exists in the project, so the pod's branch follows the one at origin. `main` doesn't,
  // so the pod gets a new branch of that name that follows none; the line break after it rules out
  // an upstream.
  for (const [branch, expected] of [
    ['brakes', '## brakes...origin/brakes'],
    ['main', '## main\n'],
  ] as const) {
    const podKey = await podOn(repository, branch);
    await reaches(podKey, 'running');
    const run = async (command: string) =>
      (await service.backend.pods.session(podKey)!.prompt(`run \`${command}\``)).reply;
    expect(await run('git status --short --branch')).toContain(expected);
    expect(await run('git remote get-url origin; cat engine.txt')).toContain(`${address}\nWheels`);
    // `--allow-empty` permits a commit without a changed file. The log shows the newest first, and
    // both names come from the .gitconfig in the stubbed home.
    const commit = 'git commit --quiet --allow-empty --message=On && git log --format="%an: %s"';
    expect(await run(commit)).toContain('Ada: On\nAda: Begin the engine');
  }
});

onPosix('an agent leaves a file alone to which the repository holds a link', async () => {
  const podKey = await podOn(await repositoryAt(`${pathToFileURL(project).href}/`));
  await reaches(podKey, 'running');
  // The repository's TASK.md leads to `notes`, outside of the project. Anything written through
  // the link would show up there.
  await service.backend.pods.session(podKey)!.prompt('Paint the engine');
  expect(readFileSync(join(machine, 'notes'), 'utf8')).toBe('Mine\n');
});

test("a pod whose repository can't be cloned ends with git's own words", async () => {
  // With `-2` at the end the address names a folder that was never made.
  const podKey = await podOn(await repositoryAt(`${pathToFileURL(project).href}-2`));
  const { data } = await reaches(podKey, 'error');
  expect(data).toMatchObject({
    error_code: 'CLONE_FAILED',
    error_message: expect.stringContaining('does not appear to be a git repository'),
  });
});

test('a token goes to the hosts that it names, or to https addresses that its owner entered or connected', async () => {
  const pod = pods(service.backend.store).find(({ createdBy }) => createdBy?.username === 'mira')!;
  const credentials = client.calls(UserGitCredentialService);
  const token = { credentialType: 'pat', pat: 'secret-1' };
  const [named, unnamed] = await Promise.all([
    credentials.createGitCredential({ ...token, name: 'Work', hostPattern: 'git.example' }),
    credentials.createGitCredential({ ...token, name: 'Any' }),
  ]);
  // These make both hosts known as entered addresses. Only the https one may get the token without
  // a host pattern, and `other.example`, which nobody entered, gets none.
  await repositoryAt('https://entered.example:8443/a');
  await repositoryAt('http://plain.example/a');
  for (const [credential, asking, isGiven] of [
    [named, 'https://git.example', true],
    [named, 'https://entered.example:8443', false],
    [unnamed, 'https://entered.example:8443', true],
    [unnamed, 'https://gitlab.com', true],
    [unnamed, 'http://plain.example', false],
    [unnamed, 'https://other.example', false],
  ] as const) {
    await credentials.setDefaultGitCredential({ credentialId: credential.id });
    const folder = join(machine, 'pod');
    // Built anew for each row, after the default credential has been switched.
    const environment = podEnvironment(service.backend.store, pod, folder, folder);
    // Asks git itself which credentials it would send; the blank line ends the request. With
    // prompts turned off, git gives up when it has none instead of waiting for someone to type.
    const { stdout } = spawnSync('git', ['credential', 'fill'], {
      input: `url=${asking}\n\n`,
      env: { ...environment, GIT_TERMINAL_PROMPT: '0' },
      encoding: 'utf8',
    });
    // Name and address are compared along with the result so that a failure shows which row it
    // was.
    expect([credential.name, asking, stdout.includes('secret-1')]).toEqual([
      credential.name,
      asking,
      isGiven,
    ]);
  }
  // The service is shared, so the default is taken back before the next test.
  await credentials.clearDefaultGitCredential({});
});

/** A hosting service that takes connections and says nothing. */
async function silentHost(): Promise<{ server: Server; address: string; caller: Promise<Socket> }> {
  const server = createServer();
  // Listens for the caller before the port is open, so the first connection can't be missed.
  const caller = new Promise<Socket>((resolve) => server.once('connection', resolve));
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return { server, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/a.git`, caller };
}

test('git ends with its pod, and with the service', async () => {
  // Stopping the service has to come second, since the first round still needs it.
  for (const end of [
    (podKey: string) => client.calls(PodService).terminatePod({ orgSlug, podKey }),
    () => service.stop(),
  ]) {
    const { server, address, caller } = await silentHost();
    const podKey = await podOn(await repositoryAt(address));
    // Once git has connected, it waits for an answer that never comes, which holds the pod at
    // `initializing` until it is ended from outside.
    const socket = await caller;
    // resume() reads away what git has sent; with unread data the socket might not report its
    // close. The listener is in place before the pod ends.
    const closed = new Promise((resolve) => socket.resume().once('close', resolve));
    expect(pods(service.backend.store).find((pod) => pod.podKey === podKey)?.status).toBe('initializing');
    await end(podKey);
    // If git outlived its pod, the connection would stay open and the test would run into its time
    // limit.
    await closed;
    server.close();
  }
});
