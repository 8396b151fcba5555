// Tells people that a terminal did not get what they put into it.

import { toast } from 'sonner';

/** Once for a whole paste or a word: every key of it may be refused. */
export function sayNotConnected(): void {
  toast.error('Terminal not connected', { id: 'terminal-not-connected' });
}
