// Moves the focus to the message field when the user types or pastes while no text field has the focus.
import type { KeyboardEvent } from 'react';
import { takesText } from '@/components/ui/takes-text.ts';
import { beginsText, pastes } from '@/lib/focus/typed-keys.ts';

/** For the element around a channel. `focusField` is called before the key is typed, so the field gets it. */
export function focusOnTyping(event: KeyboardEvent<HTMLElement>, focusField: () => void): void {
  const { target, currentTarget } = event;
  const isInside = target instanceof HTMLElement && currentTarget.contains(target);
  const isText = beginsText(event) || pastes(event);
  if (isInside && isText && !event.defaultPrevented && !takesText(target)) focusField();
}

/** For a click on the channel that is already open, and after its rail was closed. */
export function focusOpenChannel(): void {
  document.querySelector<HTMLElement>('textarea[data-message-field]')?.focus();
}
