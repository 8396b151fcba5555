// The day on which an invitation expires.

/** In the system's format, not in that of the application's language. */
export function formatExpiryDate(time: string): string {
  return new Date(time).toLocaleDateString(undefined, { year: 'numeric', month: 'short', day: 'numeric' });
}
