// How a runner's status and its machine are shown.

import type { RunnerHostInfo } from '@corvantile/state/runner/runner-records.ts';

export interface RunnerStatusInfo {
  label: string;
  /** Classes of the text and of the dot. */
  color: string;
  dotColor: string;
}

// Orange lies between the theme's own warning and error colours, so it fits every theme.
const ORANGE_TEXT = 'text-[color-mix(in_oklab,var(--warning),var(--destructive))]';
const ORANGE_DOT = 'bg-[color-mix(in_oklab,var(--warning),var(--destructive))]';

const RUNNER_STATUS: Readonly<Record<string, RunnerStatusInfo>> = {
  online: { label: 'Online', color: 'text-success', dotColor: 'bg-success' },
  offline: { label: 'Offline', color: 'text-muted-foreground', dotColor: 'bg-muted-foreground' },
  maintenance: { label: 'Maintenance', color: 'text-warning', dotColor: 'bg-warning' },
  busy: { label: 'Busy', color: ORANGE_TEXT, dotColor: ORANGE_DOT },
};

/** Nothing for a status that isn't known; callers show the text itself. */
export function getRunnerStatusInfo(status: string): RunnerStatusInfo | undefined {
  return Object.hasOwn(RUNNER_STATUS, status) ? RUNNER_STATUS[status] : undefined;
}

/** The machine in one line: system, processor, cores, memory. */
export function formatHostInfo(hostInfo: RunnerHostInfo | null | undefined): string {
  if (!hostInfo) return 'Unknown';
  const { os, arch, cpu_cores, memory } = hostInfo;
  const parts = [
    os,
    arch,
    cpu_cores && `${cpu_cores} cores`,
    memory && `${(memory / 1024 ** 3).toFixed(1)}GB RAM`,
  ].filter(Boolean);
  return parts.join(' / ') || 'Unknown';
}
