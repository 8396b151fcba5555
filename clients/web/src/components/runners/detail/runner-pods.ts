// What can be done with a runner's pod after its end.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';

export const PAGE_SIZE = 20;

export function lastPageOffset(total: number): number {
  return Math.floor((total - 1) / PAGE_SIZE) * PAGE_SIZE;
}

/** Its program has ended or is suspended. */
export function isInactive({ status }: CachedPod): boolean {
  return status !== 'running' && status !== 'initializing';
}

/** A new pod can continue in its folder, but only one. */
export function canResume(pod: CachedPod, sandbox: CachedSandboxStatus | undefined): boolean {
  return isInactive(pod) && sandbox?.can_resume === true && !pod.resumed_by_pod_key;
}

/** The text of the sandbox column, as a key of `runners.detail`; undefined when the state isn't known. */
export function sandboxState(
  pod: CachedPod,
  sandbox: CachedSandboxStatus | undefined,
): 'active' | 'canResume' | 'exists' | 'notExists' | undefined {
  if (pod.status === 'running') return 'active';
  if (!isInactive(pod) || !sandbox) return undefined;
  if (!sandbox.exists) return 'notExists';
  return sandbox.can_resume ? 'canResume' : 'exists';
}
