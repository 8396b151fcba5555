// Tells the user that a terminal did not receive their input.

import { toast } from 'sonner';
import { storeText } from '@/lib/i18n/texts-for-stores.ts';

export function showNotConnected(): void {
  toast.error('Terminal not connected', { id: 'terminal-not-connected' });
}

/** A single toast for a whole paste or word, of which each key may fail. The terminal may be connected again by now. */
export function showInputLost(): void {
  toast.error(storeText('terminalInput.lost'), { id: 'terminal-input-lost' });
}
