// Where the focus goes when a dialog opens and closes. One that closes gives it back to where it was, so that the next key
// lands where it did before.
import { type FocusEvent, useRef, useState } from 'react';
import { focusInsteadOfGone, holdersOf, keepingBox } from './use-kept-focus.ts';

const CURRENT = '[aria-current="true"]';

/** For `onOpenAutoFocus`: the dialog itself, where its first control must not get the next key. */
export function focusDialogItself(event: Event): void {
  event.preventDefault();
  if (event.target instanceof HTMLElement) event.target.focus();
}

/** Props for the content of a dialog. Call it in a component that exists only while the dialog is open. */
export function useReturnFocus() {
  const [opener] = useState(() => document.activeElement);
  const [place] = useState(() => opener?.closest(CURRENT));
  const [known] = useState(() => new Set(document.querySelectorAll('[aria-current]')));
  const [holders] = useState(() => holdersOf(opener));
  const returnTo = useRef(opener);
  return {
    onBlur({ relatedTarget }: FocusEvent) {
      // The opener was an entry of a menu, which has closed since and hands the focus back to its own opener now.
      if (relatedTarget && !standing(returnTo.current)?.isConnected) returnTo.current = relatedTarget;
    },
    onCloseAutoFocus(event: Event) {
      event.preventDefault();
      const isTaken = document.activeElement !== document.body;
      // Keys meant for a pane that was opened from here must not reach the former one.
      const wasLeft = place && !place.matches(CURRENT);
      // What the dialog has made takes the focus as soon as it can; until then no key must press the opener again.
      const current = document.querySelector(CURRENT);
      const isNew = current !== null && !known.has(current);
      const target = standing(returnTo.current);
      if (isTaken || wasLeft || isNew || !(target instanceof HTMLElement)) return;
      if (target.isConnected) focusOnceEnabled(target, holders);
      // What was confirmed has taken the row away already, with the button that asked.
      else focusInsteadOfGone(holders);
    },
  };
}

/** What moved to another place meanwhile was drawn anew there, under the same id. */
function standing(element: Element | null): Element | null {
  return (element?.id && !element.isConnected && document.getElementById(element.id)) || element;
}

/**
 * What was confirmed in the dialog is under way by then, and its button takes no focus until that has ended. It may end with
 * the button's own page, as a deletion does.
 */
function focusOnceEnabled(element: HTMLElement, holders: readonly HTMLElement[]): void {
  element.focus();
  if (!element.matches(':disabled')) return;
  const changes = new MutationObserver(() => {
    if (element.isConnected && element.matches(':disabled')) return;
    changes.disconnect();
    if (document.activeElement !== document.body) return;
    if (element.isConnected) element.focus();
    else focusInsteadOfGone(holders);
  });
  changes.observe(element, { attributeFilter: ['disabled'] });
  const box = keepingBox(holders);
  if (box) changes.observe(box, { childList: true, subtree: true });
}
