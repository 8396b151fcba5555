// The relation of this machine to the current organisation.
import type { RunnerRegistration } from '@corvantile/host-contract/runner-registration.ts';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { registeredElsewhere } from '@/lib/runners/registration-owner.ts';

export type MachineStanding =
  | { kind: 'none' }
  | { kind: 'runner'; runner: CachedRunner }
  /** A runner of another organisation or service. */
  | { kind: 'elsewhere'; owner: string }
  /** Registered here, but not listed by the service: not yet, or no longer. */
  | { kind: 'syncing' }
  | { kind: 'orphaned' };

export function machineStanding(
  registration: RunnerRegistration | null,
  orgSlug: string,
  runners: readonly CachedRunner[],
  graceIsOver: boolean,
): MachineStanding {
  if (!registration) return { kind: 'none' };
  const owner = registeredElsewhere(registration, orgSlug);
  if (owner) return { kind: 'elsewhere', owner };
  const runner = runners.find(({ node_id }) => node_id === registration.nodeId);
  if (runner) return { kind: 'runner', runner };
  return { kind: graceIsOver && runners.length > 0 ? 'orphaned' : 'syncing' };
}
