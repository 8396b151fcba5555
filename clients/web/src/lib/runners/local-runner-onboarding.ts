// Turns the user's own machine into a runner: install the program, register it, run it as a service of the system.

import type {
  DesktopLocalRunnerService,
  LocalRunnerServiceStatus,
} from '@corvantile/desktop-adapter/local-runner-service.ts';
import { getLocalRunnerService } from '@corvantile/desktop-adapter/service-registry.ts';
import { useCallback, useEffect, useRef, useState } from 'react';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { buildArchiveSpec } from './runner-archive.ts';
import { createRunnerToken } from './runner-client.ts';

export type LocalRunnerStatus = LocalRunnerServiceStatus;

export const STEP_LABELS = {
  install: 'Installing runner binary',
  token: 'Minting registration token',
  register: 'Registering with backend',
  service_install: 'Installing OS service',
  service_start: 'Starting service',
} as const;

export type LocalRunnerStep = keyof typeof STEP_LABELS;

export type LocalRunnerPhase =
  | { kind: 'loading' }
  | { kind: 'idle'; status: LocalRunnerStatus }
  | { kind: 'installing'; step: LocalRunnerStep }
  | { kind: 'error'; status: LocalRunnerStatus; step: LocalRunnerStep; message: string };

export const STATUS_REFRESH_MS = 30_000;

/** A registered machine that the service doesn't list gets this long before it counts as orphaned. */
export const DEFAULT_GRACE_MS = 30_000;

/**
 * Does what is still missing, one step after the other, and says each step before it begins. Running it again after a
 * failure goes on where it stopped.
 */
export async function registerThisMachine(
  service: DesktopLocalRunnerService,
  mintToken: () => Promise<string>,
  onStep: (step: LocalRunnerStep) => void,
): Promise<void> {
  if (!(await service.is_installed())) {
    onStep('install');
    const archive = await buildArchiveSpec(service);
    if (!archive) throw new Error('unsupported platform for runner auto-install');
    await service.install_binary(archive.url, archive.sha256);
  }
  if (!(await service.is_registered())) {
    onStep('token');
    const token = await mintToken();
    if (!token) throw new Error('backend returned empty registration token');
    onStep('register');
    await service.register(token);
  }
  const status = await service.service_status();
  if (status === 'not_installed') {
    onStep('service_install');
    await service.service_install();
  }
  if (status !== 'running') {
    onStep('service_start');
    await service.service_start();
  }
}

async function mintToken(): Promise<string> {
  return (await createRunnerToken(currentOrgSlug(), { name: 'Desktop' })).token;
}

export interface LocalRunnerOnboarding {
  /** This platform has no local runners at all. */
  unsupported: boolean;
  /** This machine's runner node id, once it is registered. */
  localNodeId: string | null;
  isRegistered: boolean;
  phase: LocalRunnerPhase;
  onRegister: () => Promise<void>;
  refresh: () => Promise<void>;
}

const NOT_INSTALLED: LocalRunnerPhase = { kind: 'idle', status: 'not_installed' };

export function useLocalRunnerOnboarding(): LocalRunnerOnboarding {
  const [service] = useState<DesktopLocalRunnerService | undefined>(getLocalRunnerService);
  const [localNodeId, setLocalNodeId] = useState<string | null>(null);
  const [phase, setPhase] = useState<LocalRunnerPhase>(service ? { kind: 'loading' } : NOT_INSTALLED);
  /** One sequence at a time, and no refresh in the middle of it. */
  const working = useRef(false);

  const readStatus = useCallback(async () => {
    if (!service) return;
    try {
      const [status, nodeId] = await Promise.all([service.service_status(), service.local_node_id()]);
      setLocalNodeId(nodeId);
      setPhase({ kind: 'idle', status });
    } catch {
      console.warn('[LocalRunner] service_status failed; treating as not_installed');
      setPhase(NOT_INSTALLED);
    }
  }, [service]);

  const refresh = useCallback(async () => {
    if (!working.current) await readStatus();
  }, [readStatus]);

  useEffect(() => {
    if (!service) return;
    void refresh();
    const timer = setInterval(refresh, STATUS_REFRESH_MS);
    return () => clearInterval(timer);
  }, [service, refresh]);

  const onRegister = useCallback(async () => {
    if (!service || working.current) return;
    working.current = true;
    let step: LocalRunnerStep = 'install';
    try {
      await registerThisMachine(service, mintToken, (next) => {
        step = next;
        setPhase({ kind: 'installing', step });
      });
      await readStatus();
    } catch (error) {
      const [status, nodeId] = await Promise.all([
        service.service_status().catch((): LocalRunnerStatus => 'unknown'),
        service.local_node_id().catch(() => null),
      ]);
      setLocalNodeId(nodeId);
      setPhase({ kind: 'error', status, step, message: errorMessageOr(error, 'unknown failure') });
    } finally {
      working.current = false;
    }
  }, [service, readStatus]);

  return {
    unsupported: !service,
    localNodeId,
    isRegistered: localNodeId !== null,
    phase,
    onRegister,
    refresh,
  };
}

/** True once `isRegistered` has been true for the whole grace period. */
export function useOrphanGrace(isRegistered: boolean, graceMs = DEFAULT_GRACE_MS): boolean {
  const [isOver, setIsOver] = useState(false);
  useEffect(() => {
    setIsOver(false);
    if (!isRegistered) return;
    const timer = setTimeout(() => setIsOver(true), graceMs);
    return () => clearTimeout(timer);
  }, [isRegistered, graceMs]);
  return isOver;
}
