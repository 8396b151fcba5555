// How the state of a pod counts in a channel, and its colour there.

const DESTROYED_POD_STATUSES = new Set(['terminated', 'completed', 'failed', 'error']);

/** Whatever hasn't ended, a paused pod too. */
export function isAlivePod(status: string | undefined): boolean {
  return !DESTROYED_POD_STATUSES.has(status ?? '');
}

const COLORS: Record<string, string | undefined> = {
  running: 'bg-success',
  initializing: 'bg-warning',
  error: 'bg-destructive',
  failed: 'bg-destructive',
};

export const statusColorClass = (status: string | undefined) => COLORS[status ?? ''] ?? 'bg-muted-foreground';
