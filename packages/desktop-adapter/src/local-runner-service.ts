// The runner of this machine: installing, registering and starting it.
import type { RunnerRegistration } from '@corvantile/host-contract/runner-registration.ts';
import type { RunnerRelease } from '@corvantile/host-contract/runner-release.ts';
import { invoke } from './invoke.ts';

const SERVICE_STATUSES = ['running', 'stopped', 'unknown', 'not_installed', 'stale'] as const;

export type LocalRunnerServiceStatus = (typeof SERVICE_STATUSES)[number];

export class DesktopLocalRunnerService {
  /** What runner build this machine needs, or null when there is none for it. Windows targets begin with "windows_". */
  async host_target(): Promise<string | null> {
    return ((await invoke('localRunnerHostTarget')) as string | null) || null;
  }

  /** The version to install. */
  async fallback_version(): Promise<string> {
    return (await invoke('localRunnerFallbackVersion')) as string;
  }

  /** Where that version lies, and the digests by which its archives are known. */
  async release(): Promise<RunnerRelease> {
    return (await invoke('localRunner:release')) as RunnerRelease;
  }

  async is_installed(): Promise<boolean> {
    return Boolean(await invoke('localRunnerIsInstalled'));
  }

  /** Settles when the archive was downloaded, has the expected SHA-256 checksum and is installed. */
  async install_binary(releaseUrl: string, expectedSha256: string): Promise<void> {
    await invoke('localRunnerInstallBinary', releaseUrl, expectedSha256);
  }

  async is_registered(): Promise<boolean> {
    return Boolean(await invoke('localRunnerIsRegistered'));
  }

  /** This machine's node id, or null when it isn't registered. */
  async local_node_id(): Promise<string | null> {
    return ((await invoke('localRunnerLocalNodeId')) as string | null) || null;
  }

  /** The organisation and service of this machine's runner, or null when it isn't registered. */
  async registration(): Promise<RunnerRegistration | null> {
    return ((await invoke('localRunner:registration')) as RunnerRegistration | null) || null;
  }

  async register(token: string): Promise<void> {
    await invoke('localRunnerRegister', token);
  }

  async service_install(): Promise<void> {
    await invoke('localRunnerServiceInstall');
  }

  async service_start(): Promise<void> {
    await invoke('localRunnerServiceStart');
  }

  async service_status(): Promise<LocalRunnerServiceStatus> {
    const status = await invoke('localRunnerServiceStatus');
    return SERVICE_STATUSES.find((known) => known === status) ?? 'unknown';
  }
}
