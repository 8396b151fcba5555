// Loops and their runs as they are kept.
import type { Loop, LoopRun } from '@corvantile/schema/loop';
import { notFound } from '../frame/problem.ts';
import type { Store } from '../frame/store.ts';

export interface LoopRecord extends Loop {
  orgId: bigint;
  createdById: bigint;
  lastRunNumber: number;
  /** The run's pod whose folder and conversation the following runs go on with. */
  homePodKey?: string | undefined;
}

export interface LoopRunRecord extends LoopRun {
  orgId: bigint;
}

export const loops = (store: Store) => store.collection<LoopRecord>('loops');
export const loopRuns = (store: Store) => store.collection<LoopRunRecord>('loop_runs');

export function loopNamed(store: Store, orgId: bigint, slug: string): LoopRecord {
  const loop = loops(store).find((candidate) => candidate.slug === slug && candidate.orgId === orgId);
  if (!loop) throw notFound(`Loop "${slug}"`);
  return loop;
}

export function isUnderWay({ status }: LoopRun): boolean {
  return status === 'pending' || status === 'running';
}

/** Runs under way, the oldest first. */
export function activeRuns(store: Store, loopId: bigint): LoopRunRecord[] {
  return loopRuns(store).filter((run) => run.loopId === loopId && isUnderWay(run));
}

/** Empty for a loop that runs only on demand; an older version of the service kept blanks as they were sent. */
export function scheduleOf({ cronExpression }: Loop): string {
  return cronExpression.trim();
}

/** The loop as clients get it, with its runs of this moment. */
export function loopMessage(store: Store, loop: LoopRecord): Loop {
  return {
    ...loop,
    cronExpression: scheduleOf(loop),
    activeRunCount: BigInt(activeRuns(store, loop.id).length),
  };
}
