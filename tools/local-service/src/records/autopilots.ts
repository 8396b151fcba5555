// Autopilot controllers and their iterations as they are kept.
import type { AutopilotController, AutopilotIteration } from '@corvantile/schema/autopilot';
import type { Store } from '../frame/store.ts';

export interface AutopilotRecord extends AutopilotController {
  orgId: bigint;
  createdById: bigint;
  iterationTimeoutSec: number;
  noProgressThreshold: number;
  approvalTimeoutMin: number;
  /** Counts every change of who steers; work that was planned under an earlier number is dropped. */
  turn: number;
  /**
   * What became of the task: the pod works on it, a restart of the service has lost sight of it, or it is done. Absent while
   * it is still to be sent, for the first time or again.
   */
  taskState?: 'sent' | 'lost' | 'done' | undefined;
  /** Ends the pod with the task, as a loop's run wants it. */
  endsPod?: boolean;
}

export interface AutopilotIterationRecord extends AutopilotIteration {
  controllerId: bigint;
}

export const autopilots = (store: Store) => store.collection<AutopilotRecord>('autopilots');
export const autopilotIterations = (store: Store) =>
  store.collection<AutopilotIterationRecord>('autopilot_iterations');

const ACTIVE_PHASES = new Set(['initializing', 'running', 'paused', 'user_takeover', 'waiting_approval']);

export function isActive({ phase }: AutopilotController): boolean {
  return ACTIVE_PHASES.has(phase);
}
