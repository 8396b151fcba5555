// This machine as a runner: installs the runner program, registers it with the service, keeps it running.

import * as fs from 'node:fs/promises';
import * as os from 'node:os';
import * as path from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { RunnerRegistration } from '@corvantile/host-contract/runner-registration.ts';
import { readFileIfThere, writePrivateFile } from '../durable-file.ts';
import { programFromArchive } from './archive.ts';
import { type BackgroundService, backgroundService } from './background-service.ts';
import { downloadVerified } from './download.ts';
import { runnerRelease } from './release.ts';
import { runProgram } from './run-program.ts';

export type LocalRunnerStatus = 'running' | 'stopped' | 'unknown' | 'not_installed' | 'stale';

const SYSTEMS: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'darwin',
  linux: 'linux',
  win32: 'windows',
};
const PROCESSORS: Partial<Record<NodeJS.Architecture, string>> = { x64: 'amd64', arm64: 'arm64' };
const PROGRAM = process.platform === 'win32' ? 'corvantile-runner.exe' : 'corvantile-runner';

/** A runner that is refused, or finds no registration, has ended with a message by then. */
const SETTLE_MS = 1500;

const withoutSlash = (address: string) => address.replace(/\/+$/, '');

export class LocalRunner {
  readonly release = runnerRelease();
  readonly #apiUrl: string;
  readonly #folder: string;
  readonly #service: BackgroundService = backgroundService();

  constructor(apiUrl: string, storageDir: string) {
    this.#apiUrl = apiUrl;
    this.#folder = path.join(storageDir, 'runner');
  }

  /** System and processor as release archives name them; empty where no runner is built for this machine. */
  hostTarget(): string {
    const system = SYSTEMS[process.platform];
    const processor = PROCESSORS[process.arch];
    return system && processor ? `${system}_${processor}` : '';
  }

  get programPath(): string {
    return path.join(this.#folder, PROGRAM);
  }

  async isInstalled(): Promise<boolean> {
    return fs.access(this.programPath, fs.constants.X_OK).then(
      () => true,
      () => false,
    );
  }

  async installedVersion(): Promise<string | null> {
    if (!(await this.isInstalled())) return null;
    const { output } = await runProgram(this.programPath, '--version');
    return /\d+\.\d+\.\d+[\w.+-]*/.exec(output)?.[0] ?? null;
  }

  /** Replaces an installed program in one step, or leaves everything as it was. Two windows may do so at once. */
  async install(releaseUrl: string, expectedSha256: string): Promise<void> {
    const program = await programFromArchive(await downloadVerified(releaseUrl, expectedSha256), PROGRAM);
    await writePrivateFile(this.programPath, program, 0o700);
  }

  /** What the runner's registration wrote down; null before. */
  async registration(): Promise<RunnerRegistration | null> {
    const file = await readFileIfThere(path.join(os.homedir(), '.corvantile', 'config.yaml'));
    const config = file?.toString('utf8') ?? '';
    const value = (name: string) => new RegExp(`^${name}:\\s*["']?([^"'\\s#]+)`, 'm').exec(config)?.[1] ?? '';
    const nodeId = value('node_id');
    const server = withoutSlash(value('server'));
    const otherServer = server === withoutSlash(this.#apiUrl) ? '' : server;
    return nodeId ? { nodeId, orgSlug: value('org_slug'), otherServer } : null;
  }

  async register(token: string): Promise<void> {
    const server = withoutSlash(this.#apiUrl);
    const { status, complaint } = await runProgram(
      this.programPath,
      'register',
      '--server',
      server,
      '--token',
      token,
    );
    if (status !== 0) throw new Error(`Registering this machine failed: ${complaint.replaceAll(token, '…')}`);
  }

  installService(): Promise<void> {
    return this.#service.install(this.programPath);
  }

  /** Fails when the runner has ended again right after its start, as one does that the service refuses. */
  async startService(): Promise<void> {
    await this.#service.start();
    await delay(SETTLE_MS);
    if ((await this.#service.state()) !== 'running')
      throw new Error(
        'The runner ended right after its start. `corvantile-runner run` in a terminal says why.',
      );
  }

  stopService(): Promise<void> {
    return this.#service.stop();
  }

  uninstallService(): Promise<void> {
    return this.#service.uninstall();
  }

  async serviceStatus(): Promise<LocalRunnerStatus> {
    const state = await this.#service.state();
    return state !== 'not_installed' && (await this.registration()) === null ? 'stale' : state;
  }
}
