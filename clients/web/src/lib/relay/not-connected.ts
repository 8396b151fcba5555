// Tells people that a terminal did not get what they put into it.

import { toast } from 'sonner';
import { storeText } from '@/lib/i18n/texts-for-stores.ts';

export function sayNotConnected(): void {
  toast.error('Terminal not connected', { id: 'terminal-not-connected' });
}

/** Once for a whole paste or a word: every key of it may be refused. The terminal may be connected again by now. */
export function sayInputLost(): void {
  toast.error(storeText('terminalInput.lost'), { id: 'terminal-input-lost' });
}
