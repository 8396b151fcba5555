// Renders the window's screens into the page, or hydrates the static sign-in form. `first-paint.js` shows that form to
// signed-out users, so that they can type before the application's code has loaded.

import type { ReactNode } from 'react';
import { createRoot, hydrateRoot } from 'react-dom/client';

/** `first-paint.js` marks buttons that are pressed before the application's code has loaded. */
const PRESSED = 'data-pressed';

export function drawInto(root: HTMLElement, screens: ReactNode): void {
  if (root.childElementCount === 0) {
    createRoot(root).render(screens);
    return;
  }
  // Hydration keeps the form's elements, with their values and the focus.
  hydrateRoot(root, screens, {
    onRecoverableError: (failure) => console.error('the sign-in form was drawn anew:', failure),
  });
}

/** Repeats the clicks on a form that came before its code had loaded. Call it when the form works. */
export function catchUpOnPresses(form: HTMLFormElement): void {
  const root = form.ownerDocument.getElementById('root');
  if (!root) return;
  root.setAttribute('data-alive', '');
  const pressed = root.querySelector<HTMLElement>(`[${PRESSED}]`);
  pressed?.removeAttribute(PRESSED);
  if (pressed instanceof HTMLFormElement) pressed.requestSubmit();
  else pressed?.click();
}
