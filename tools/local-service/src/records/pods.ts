// Pods as they are kept: the message that clients get, and what only the service needs to know of them.
import type { Pod } from '@corvantile/schema/pod';
import type { Runner } from '@corvantile/schema/runner_api';
import type { Store } from '../frame/store.ts';
import { type RunnerRecord, runners } from './runners.ts';

export interface PodRecord extends Pod {
  orgId: bigint;
  createdById: bigint;
  runnerId: bigint;
  cols: number;
  rows: number;
  /** Names of its creator's environment bundles, the later overriding the earlier. */
  envBundles?: string[];
  /** Settings of the agent session, from the agentfile. */
  permissionMode?: string | undefined;
  model?: string | undefined;
  /** The pod whose conversation with the agent it goes on with; without one it has its own. */
  conversationOf?: string | undefined;
  /** Where its repository is cloned from; without one the pod holds a sample. */
  origin?: { address: string } | undefined;
  /** Given to its program at every start, for demonstration pods that look busy. */
  routine?: string | undefined;
}

export const pods = (store: Store) => store.collection<PodRecord>('pods');

export function podByKey(store: Store, orgId: bigint, podKey: string): PodRecord | undefined {
  return pods(store).find((pod) => pod.podKey === podKey && pod.orgId === orgId);
}

/** Whether a pod has a program that one can connect to. */
export function isLive(pod: Pod): boolean {
  return pod.status === 'running' || pod.status === 'initializing';
}

/** The conversation that a pod leaves to another one; none while a pod is still in it. */
export function conversationLeftBy(store: Store, pod: PodRecord): string | undefined {
  const keyOf = ({ podKey, conversationOf = podKey }: PodRecord) => conversationOf;
  const isTaken = pods(store).find((other) => isLive(other) && keyOf(other) === keyOf(pod));
  return isTaken ? undefined : keyOf(pod);
}

/** The pod as clients get it, with its runner's state of this moment. */
export function podMessage(store: Store, pod: PodRecord): Pod {
  const runner = runners(store).get(pod.runnerId);
  if (!runner || !pod.runner) return pod;
  return { ...pod, runner: { ...pod.runner, nodeId: runner.nodeId, status: runner.status } };
}

export function livePodsOn(store: Store, runnerId: bigint): number {
  return pods(store).filter((pod) => pod.runnerId === runnerId && isLive(pod)).length;
}

/** The runner as clients get it, as it is at this moment: one that is online has just been heard. */
export function runnerMessage(store: Store, runner: RunnerRecord): Runner {
  const lastHeartbeat = runner.status === 'online' ? new Date().toISOString() : runner.lastHeartbeat;
  return { ...runner, lastHeartbeat, currentPods: livePodsOn(store, runner.id) };
}
