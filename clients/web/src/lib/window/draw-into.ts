// Draws the window's screens into the page, or takes over the sign-in form that stands there already. `first-paint.js`
// puts it there when nobody is signed in, so that people can type before the application's code is there.

import type { ReactNode } from 'react';
import { createRoot, hydrateRoot } from 'react-dom/client';

/** Marks buttons that were pressed before the application's code had loaded. */
const PRESSED = 'data-pressed';

export function drawInto(root: HTMLElement, screens: ReactNode): void {
  if (root.childElementCount === 0) {
    createRoot(root).render(screens);
    return;
  }
  // Its fields stay the same elements: with what was typed, filled in or chosen, and with the focus.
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
