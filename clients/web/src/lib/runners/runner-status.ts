// Texts and colours for a runner's status and its machine.

import type { CachedRunner, RunnerHostInfo } from '@corvantile/state/runner/runner-records.ts';
import { TONES, type ToneLook } from '@/theme/tones.ts';

export interface RunnerStatusInfo extends ToneLook {
  label: string;
}

const RUNNER_STATUS: Readonly<Record<string, RunnerStatusInfo>> = {
  online: { label: 'Online', ...TONES.success },
  offline: { label: 'Offline', ...TONES.neutral },
  maintenance: { label: 'Maintenance', ...TONES.warning },
  busy: { label: 'Busy', ...TONES.attention },
};

/** Undefined for an unknown status; callers show its text. */
export function getRunnerStatusInfo(status: string): RunnerStatusInfo | undefined {
  return Object.hasOwn(RUNNER_STATUS, status) ? RUNNER_STATUS[status] : undefined;
}

/** The name of a runner: its node id, or its number if it has none. */
export function runnerName({ node_id, id }: Pick<CachedRunner, 'node_id' | 'id'>): string {
  return node_id || `#${id}`;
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
