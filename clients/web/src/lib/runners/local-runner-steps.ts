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
 * Steps that are due although the machine looks ready. Each is cleared once it is done, so that a retry continues from
 * there.
 */
export interface PendingSteps {
  /** The registration is to be replaced, or the service no longer knows it. */
  registration: boolean;
  /** The system service may belong to a former installation, whose program is gone. */
  service: boolean;
  /** The running service still uses the former registration. */
  restart: boolean;
}

/**
 * Takes the missing and the pending steps in order, and reports each before it begins. A retry continues after a failure.
 */
export async function registerThisMachine(
  service: DesktopLocalRunnerService,
  mintToken: () => Promise<string>,
  onStep: (step: LocalRunnerStep) => void,
  pending: PendingSteps = { registration: false, service: false, restart: false },
): Promise<void> {
  if (!(await service.is_installed())) {
    onStep('install');
    const archive = await buildArchiveSpec(service);
    if (!archive) throw new Error('unsupported platform for runner auto-install');
    await service.install_binary(archive.url, archive.sha256);
    pending.service = true;
    pending.restart = true;
  }
  if (pending.registration || !(await service.is_registered())) {
    onStep('token');
    const token = await mintToken();
    if (!token) throw new Error('backend returned empty registration token');
    onStep('register');
    await service.register(token);
    pending.registration = false;
    pending.restart = true;
  }
  const status = await service.service_status();
  if (status === 'not_installed' || pending.service) {
    onStep('service_install');
    await service.service_install();
    pending.service = false;
  }
  if (status !== 'running' || pending.restart) {
    onStep('service_start');
    await service.service_start();
    pending.restart = false;
  }
}
