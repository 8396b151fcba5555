// Filters the runners of the side panel, and adds up their totals.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { searchFor } from '@/lib/i18n/text-search.ts';

/**
 * The constant tuple also gives the type below, so a value added here widens both.
 */
export const STATUS_FILTER_VALUES = ['all', 'online', 'offline'] as const;

export type StatusFilter = (typeof STATUS_FILTER_VALUES)[number];

/**
 * Both conditions must hold: a runner with another status, such as 'busy', is listed only under
 * 'all'.
 */
export function listedRunners(
  runners: readonly CachedRunner[],
  search: string,
  status: StatusFilter,
): CachedRunner[] {
  const matches = searchFor(search);
  return runners.filter(
    (runner) => (status === 'all' || runner.status === status) && matches(runner.node_id, runner.description),
  );
}

/**
 * Only `online` looks at the status: pods and capacity count offline and disabled runners too. An
 * empty list gives three zeros.
 */
export function runnerFigures(runners: readonly CachedRunner[]) {
  const sum = (count: (runner: CachedRunner) => number) =>
    runners.reduce((total, runner) => total + count(runner), 0);
  return {
    online: runners.filter(({ status }) => status === 'online').length,
    pods: sum((runner) => runner.current_pods),
    capacity: sum((runner) => runner.max_concurrent_pods),
  };
}
