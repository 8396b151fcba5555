// Whether a pod of a channel is alive, and the colour of its status.
import { TONES, type Tone } from '@/theme/tones.ts';

const DESTROYED_POD_STATUSES = new Set(['terminated', 'completed', 'failed', 'error']);

/** Every pod that hasn't ended, including a paused one. */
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
