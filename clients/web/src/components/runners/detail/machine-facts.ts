// The facts that a runner reports about its machine. Any of them may be missing or of an unexpected type.
import type { RunnerHostInfo } from '@corvantile/state/runner/runner-records.ts';

const GIB = 1024 ** 3;
const UNKNOWN = '-';

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);
const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/** Empty when the machine doesn't report it. */
export const hostSystem = ({ os }: RunnerHostInfo) => textOf(os);

export function machineFacts(host: RunnerHostInfo) {
  const { cpu_cores, arch, memory } = host;
  const cores = isNumber(cpu_cores) && cpu_cores > 0 ? `${cpu_cores} cores` : '';
  const processor = textOf(arch);
  return {
    cpu: cores && processor ? `${cores} (${processor})` : cores || processor || UNKNOWN,
    memory: isNumber(memory) && memory > 0 ? `${(memory / GIB).toFixed(1)} GB` : UNKNOWN,
    os: hostSystem(host) || UNKNOWN,
  };
}

/** Abbreviated month, day and year, then the time on a twelve-hour clock; a dash for a time that can't be read. */
export function formatMoment(time: string | undefined): string {
  const date = new Date(time ?? '');
  if (Number.isNaN(date.getTime())) return UNKNOWN;
  return date.toLocaleString('en-US', { dateStyle: 'medium', timeStyle: 'medium' });
}
