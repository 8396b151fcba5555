// The look of loops and runs in each state, and the statistics that are shown.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import type { Tone } from '@/theme/tones.ts';

export type LoopLook = 'running' | 'enabled' | 'idle';

/** A disabled loop may still have active runs. */
export function loopLook({ active_run_count, status }: CachedLoop): LoopLook {
  if (active_run_count > 0) return 'running';
  return status === 'enabled' ? 'enabled' : 'idle';
}

/** In percent; undefined before the first run. */
export function successRate({ successful_runs, total_runs }: CachedLoop): number | undefined {
  return total_runs > 0 ? Math.round((successful_runs / total_runs) * 100) : undefined;
}

export function canRunNow({ status, active_run_count, max_concurrent_runs }: CachedLoop): boolean {
  return status === 'enabled' && active_run_count < max_concurrent_runs;
}

const RUN_TONES: Readonly<Record<string, Tone>> = {
  completed: 'success',
  running: 'info',
  pending: 'warning',
  timeout: 'warning',
  failed: 'destructive',
};

export const runTone = (status: string): Tone => RUN_TONES[status] ?? 'neutral';

/** The text's key in the catalog. */
export const runStatusKey = (status: string) =>
  `loops.status${status.charAt(0).toUpperCase()}${status.slice(1)}`;

const TRIGGER_KEYS: Readonly<Record<string, string>> = {
  cron: 'loops.triggerTypeCron',
  api: 'loops.triggerTypeApi',
};

export const triggerKey = (type: string | undefined) => TRIGGER_KEYS[type ?? ''] ?? 'loops.triggerTypeManual';

export const isUnderWay = (status: string) => status === 'running' || status === 'pending';

const PROMPT_GLIMPSE = 42;

export function promptGlimpse(prompt: string): string {
  return prompt.split(/\r?\n/, 1)[0]!.slice(0, PROMPT_GLIMPSE);
}
