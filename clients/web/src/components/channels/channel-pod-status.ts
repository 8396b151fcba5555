// How the state of a pod counts in a channel, and its colour there.
import { TONES, type Tone } from '@/theme/tones.ts';

const DESTROYED_POD_STATUSES = new Set(['terminated', 'completed', 'failed', 'error']);

/** Whatever hasn't ended, a paused pod too. */
export function isAlivePod(status: string | undefined): boolean {
  return !DESTROYED_POD_STATUSES.has(status ?? '');
}

const STATUS_TONES: Record<string, Tone | undefined> = {
  running: 'success',
  initializing: 'warning',
  error: 'destructive',
  failed: 'destructive',
};

export const podTone = (status: string | undefined) => TONES[STATUS_TONES[status ?? ''] ?? 'neutral'];
