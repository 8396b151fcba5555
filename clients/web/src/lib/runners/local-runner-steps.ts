// The steps that turn the user's own machine into a runner: install the program, register it, run it as a service of
// the system.

import type { DesktopLocalRunnerService } from '@corvantile/desktop-adapter/local-runner-service.ts';
import { buildArchiveSpec } from './runner-archive.ts';

export const STEP_LABELS = {
  install: 'Installing runner binary',
  token: 'Minting registration token',
  register: 'Registering with backend',
  service_install: 'Installing OS service',
  service_start: 'Starting service',
} as const;

export type LocalRunnerStep = keyof typeof STEP_LABELS;

/**
 * What has to be done although the machine looks ready. Each is cleared once it is done, so that another attempt goes on
 * from there.
 */
export interface OwedWork {
  /** The registration on this machine is no longer wanted, or no longer known to the service. */
  registration: boolean;
  /** The system may know a service whose program has gone, from an installation before. */
  service: boolean;
  /** The running service still works with the registration before. */
  restart: boolean;
}

/**
 * Does what is still missing or owed, one step after the other, and says each step before it begins. Running it again
 * after a failure goes on where it stopped.
 */
export async function registerThisMachine(
  service: DesktopLocalRunnerService,
  mintToken: () => Promise<string>,
  onStep: (step: LocalRunnerStep) => void,
  owed: OwedWork = { registration: false, service: false, restart: false },
): Promise<void> {
  if (!(await service.is_installed())) {
    onStep('install');
    const archive = await buildArchiveSpec(service);
    if (!archive) throw new Error('unsupported platform for runner auto-install');
    await service.install_binary(archive.url, archive.sha256);
    owed.service = true;
    owed.restart = true;
  }
  if (owed.registration || !(await service.is_registered())) {
    onStep('token');
    const token = await mintToken();
    if (!token) throw new Error('backend returned empty registration token');
    onStep('register');
    await service.register(token);
    owed.registration = false;
    owed.restart = true;
  }
  const status = await service.service_status();
  if (status === 'not_installed' || owed.service) {
    onStep('service_install');
    await service.service_install();
    owed.service = false;
  }
  if (status !== 'running' || owed.restart) {
    onStep('service_start');
    await service.service_start();
    owed.restart = false;
  }
}
