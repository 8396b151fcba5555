// The colour of a due date, by its urgency.

const SOON_MS = 3 * 24 * 60 * 60_000;

export function dueDateColor(dueDate: string, status: string, now = Date.now()): string {
  const left = Date.parse(dueDate) - now;
  if (left < 0 && status !== 'done') return 'text-destructive';
  return left >= 0 && left <= SOON_MS ? 'text-warning' : 'text-muted-foreground';
}
