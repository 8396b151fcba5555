// Whoever types while nothing takes text means the message field.
import type { KeyboardEvent } from 'react';
import { takesText } from '@/components/ui/takes-text.ts';

/** For the box around a channel: `focusField` is called in time for the field to get the very key. */
export function typeOn(event: KeyboardEvent<HTMLElement>, focusField: () => void): void {
  const { target, currentTarget, key } = event;
  const isInside = target instanceof HTMLElement && currentTarget.contains(target);
  const isText = key.length === 1 && key !== ' ' && !event.ctrlKey && !event.metaKey && !event.altKey;
  if (isInside && isText && !event.defaultPrevented && !takesText(target)) focusField();
}

/** Whoever picks the channel that is open already wants to write there. */
export function focusOpenChannel(): void {
  document.querySelector<HTMLElement>('textarea[data-message-field]')?.focus();
}
