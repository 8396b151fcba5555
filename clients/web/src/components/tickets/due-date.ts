// The due date of a ticket: a day in the calendar of the user, wherever that is, or a point in time.

const SOON_DAYS = 3;

/** Without a time it is a day. */
const isDay = (dueDate: string) => /^\d{4}-\d\d-\d\d$/.test(dueDate);

/** A day begins at the user's midnight; the browser alone would take midnight in Greenwich. */
const timeOf = (dueDate: string) => new Date(isDay(dueDate) ? `${dueDate}T00:00` : dueDate);

export function formatDueDate(dueDate: string): string {
  return timeOf(dueDate).toLocaleDateString();
}

/** Its color, by urgency. What is due today is not overdue before tomorrow. */
export function dueDateColor(dueDate: string, status: string, now = new Date()): string {
  const due = timeOf(dueDate);
  const earliest = new Date(now);
  if (isDay(dueDate)) earliest.setHours(0, 0, 0, 0);
  const soon = new Date(earliest);
  soon.setDate(soon.getDate() + SOON_DAYS);
  if (due < earliest && status !== 'done') return 'text-destructive';
  return due >= earliest && due <= soon ? 'text-warning' : 'text-muted-foreground';
}
