// What a pod of a runner is good for after its end.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';

export const PAGE_SIZE = 20;

export function lastPageOffset(total: number): number {
  return Math.floor((total - 1) / PAGE_SIZE) * PAGE_SIZE;
}

/** Its program has ended, or rests. */
export function isInactive({ status }: CachedPod): boolean {
  return status !== 'running' && status !== 'initializing';
}

/** A new pod can go on in its folder, which only one may do. */
export function canResume(pod: CachedPod, sandbox: CachedSandboxStatus | undefined): boolean {
  return isInactive(pod) && sandbox?.can_resume === true && !pod.resumed_by_pod_key;
}

/** What stands in the sandbox column: a text of `runners.detail`, or nothing when it isn't known. */
export function sandboxState(
  pod: CachedPod,
  sandbox: CachedSandboxStatus | undefined,
): 'active' | 'canResume' | 'exists' | 'notExists' | undefined {
  if (pod.status === 'running') return 'active';
  if (!isInactive(pod) || !sandbox) return undefined;
  if (!sandbox.exists) return 'notExists';
  return sandbox.can_resume ? 'canResume' : 'exists';
}
