// The control agent's last thought as one short line.
import { cutText } from '@/lib/i18n/cut-text.ts';

export const NO_REASONING = 'Waiting for Control Agent...';

export function truncateReasoning(text: string | undefined, maxLength = 60): string {
  if (!text) return NO_REASONING;
  return text.length > maxLength ? `${cutText(text, maxLength)}...` : text;
}
