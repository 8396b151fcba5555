// This machine as a runner: its state, and the attempt to make it one, which all screens of a window share.

import type {
  DesktopLocalRunnerService,
  LocalRunnerServiceStatus,
} from '@corvantile/desktop-adapter/local-runner-service.ts';
import { getLocalRunnerService } from '@corvantile/desktop-adapter/service-registry.ts';
import type { RunnerRegistration } from '@corvantile/host-contract/runner-registration.ts';
import { useEffect, useState } from 'react';
import { create } from 'zustand';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useRenewal } from '@/lib/realtime/use-renewal.ts';
import { currentOrgSlug, useCurrentOrg } from '@/lib/session/auth-store.ts';
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';
import { type LocalRunnerStep, type PendingSteps, registerThisMachine } from './local-runner-steps.ts';
import { registeredElsewhere } from './registration-owner.ts';
import { createRunnerToken } from './runner-client.ts';

export type LocalRunnerStatus = LocalRunnerServiceStatus;

export type LocalRunnerPhase =
  | { kind: 'loading' }
  | { kind: 'idle'; status: LocalRunnerStatus }
  | { kind: 'installing'; step: LocalRunnerStep }
  | { kind: 'error'; status: LocalRunnerStatus; step: LocalRunnerStep; message: string };

export const STATUS_REFRESH_MS = 30_000;

/** How long the service may take to list a registered machine before its registration counts as orphaned. */
export const DEFAULT_GRACE_MS = 30_000;

interface LocalRunnerState {
  /** Null while this machine isn't registered. */
  registration: RunnerRegistration | null;
  phase: LocalRunnerPhase;
}

const useLocalRunnerStore = create<LocalRunnerState>()(() => ({
  registration: null,
  phase: { kind: 'loading' },
}));

/** Only one attempt at a time, and no refresh during it. */
let isWorking = false;
let pending: PendingSteps = { registration: false, service: false, restart: false };

// A failed attempt for one organisation must not continue for another.
registerOrgScopedReset(() => {
  pending = { ...pending, registration: false };
  useLocalRunnerStore.setState(({ phase }) =>
    phase.kind === 'error' ? { phase: { kind: 'idle', status: phase.status } } : {},
  );
});

async function readStatus(service: DesktopLocalRunnerService): Promise<Partial<LocalRunnerState>> {
  try {
    const [status, registration] = await Promise.all([service.service_status(), service.registration()]);
    return { registration, phase: { kind: 'idle', status } };
  } catch {
    console.warn('[LocalRunner] service_status failed; treating as not_installed');
    return { phase: { kind: 'idle', status: 'not_installed' } };
  }
}

function isRunning({ registration, phase }: Partial<LocalRunnerState>): boolean {
  return Boolean(registration) && phase?.kind === 'idle' && phase.status === 'running';
}

async function refresh(): Promise<void> {
  const service = getLocalRunnerService();
  if (!service || isWorking) return;
  const read = await readStatus(service);
  if (isWorking) return;
  // A failure stays on show until the next attempt, unless the user has finished the setup in a terminal.
  const { phase } = useLocalRunnerStore.getState();
  const isDone = isRunning(read) && !pending.registration && !pending.service && !pending.restart;
  useLocalRunnerStore.setState(phase.kind === 'error' && !isDone ? { ...read, phase } : read);
}

async function attempt(service: DesktopLocalRunnerService): Promise<void> {
  if (isWorking) return;
  isWorking = true;
  const show = (state: Partial<LocalRunnerState>) => useLocalRunnerStore.setState(state);
  const orgSlug = currentOrgSlug();
  const mintToken = async () => (await createRunnerToken(orgSlug, { name: 'Desktop' })).token;
  let step: LocalRunnerStep = 'install';
  try {
    await registerThisMachine(
      service,
      mintToken,
      (next) => {
        step = next;
        show({ phase: { kind: 'installing', step } });
      },
      pending,
    );
    show(await readStatus(service));
  } catch (error) {
    const [status, registration] = await Promise.all([
      service.service_status().catch((): LocalRunnerStatus => 'unknown'),
      service.registration().catch(() => null),
    ]);
    const message = errorMessageOr(error, 'unknown failure');
    show({ registration, phase: { kind: 'error', status, step, message } });
  } finally {
    isWorking = false;
  }
}

export interface LocalRunnerOnboarding extends LocalRunnerState {
  /** This platform has no local runners. */
  unsupported: boolean;
  isRegistered: boolean;
  /** Takes the missing steps; after a failure it continues from there. */
  onRegister: () => Promise<void>;
  /** Replaces any existing registration by one with the current organisation. Ask the user before. */
  onReRegister: () => Promise<void>;
  refresh: () => Promise<void>;
}

export function useLocalRunnerOnboarding(): LocalRunnerOnboarding {
  const [service] = useState<DesktopLocalRunnerService | undefined>(getLocalRunnerService);
  const state = useLocalRunnerStore();

  useEffect(() => {
    if (service) void refresh();
  }, [service]);
  // The user may have registered it in another window or in a terminal.
  useRenewal(refresh, service && { onReturn: true, everyMs: STATUS_REFRESH_MS });

  return {
    unsupported: !service,
    registration: state.registration,
    isRegistered: state.registration !== null,
    phase: service ? state.phase : { kind: 'idle', status: 'not_installed' },
    onRegister: async () => service && attempt(service),
    onReRegister: async () => {
      if (!service || isWorking) return;
      pending.registration = true;
      await attempt(service);
    },
    refresh,
  };
}

/** This machine's node id, if it is a runner of the current organisation. */
export function useLocalNodeId(): string | undefined {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const registration = useLocalRunnerStore((state) => state.registration);
  useEffect(() => {
    if (useLocalRunnerStore.getState().phase.kind === 'loading') void refresh();
  }, []);
  return registration && !registeredElsewhere(registration, orgSlug) ? registration.nodeId : undefined;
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
