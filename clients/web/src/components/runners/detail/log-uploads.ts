// The states of a runner's log uploads: which are still under way, and how each is shown.
import type { CachedRunnerLog } from '@/lib/runners/runner-client.ts';
import type { Tone } from '@/theme/tones.ts';

/**
 * Maps the status text of a log upload to its tone, its label key and whether it is still in
 * progress. Both functions rely on this one table, as isUnderWay asks logStatus about the logs.
 */
const STATUSES: Readonly<Record<string, { tone: Tone; isActive: boolean }>> = {
  pending: { tone: 'warning', isActive: true },
  collecting: { tone: 'info', isActive: true },
  uploading: { tone: 'info', isActive: true },
  completed: { tone: 'success', isActive: false },
  failed: { tone: 'destructive', isActive: false },
};

/**
 * Object.hasOwn keeps inherited names such as 'toString' from passing as a status. An unknown
 * status counts as inactive, so it can't make a list look under way.
 */
export function logStatus(status: string) {
  const known = Object.hasOwn(STATUSES, status) ? STATUSES[status] : undefined;
  return known
    ? { ...known, labelKey: `runners.logs.status.${status}` }
    : { tone: 'neutral' as const, isActive: false, labelKey: 'runners.logs.status.unknown' };
}

/**
 * False for an empty list.
 */
export function isUnderWay(logs: readonly CachedRunnerLog[]): boolean {
  return logs.some(({ status }) => logStatus(status).isActive);
}
