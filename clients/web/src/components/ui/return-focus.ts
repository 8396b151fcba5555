// Where the focus goes when a dialog opens and closes: a closing dialog returns it to the element that had it before.
import { type FocusEvent, useEffect, useRef, useState } from 'react';
import { TEXT_FIELD } from '@/lib/focus/text-field.ts';
import { endWriting } from '@/lib/focus/writing.ts';
import { ancestorsOf, focusNearRemoved, keepingAncestor } from './use-kept-focus.ts';

const CURRENT = '[aria-current="true"]';

/** For `onOpenAutoFocus`: focuses the dialog itself, so that the next key doesn't press its first control. */
export function focusDialogItself(event: Event): void {
  event.preventDefault();
  if (event.target instanceof HTMLElement) event.target.focus();
}

/** For `onOpenAutoFocus`: focuses the first text field, or else the dialog itself. */
export function focusFirstField(event: Event): void {
  event.preventDefault();
  const panel = event.target as HTMLElement;
  (panel.querySelector<HTMLElement>(`:is(${TEXT_FIELD}):enabled`) ?? panel).focus();
}

export interface ReturnAtOnceProps {
  onCloseAutoFocus: (event: Event) => void;
}

/**
 * Returns the focus in the moment in which a menu or dialog closes. The primitives do it in a task of its own, and what the
 * user types before that would be lost. Place it within the content: only there, the content doesn't take the focus back.
 */
export function ReturnAtOnce({ onCloseAutoFocus }: ReturnAtOnceProps): null {
  const latest = useRef(onCloseAutoFocus);
  latest.current = onCloseAutoFocus;
  useEffect(() => () => latest.current(new Event('closed', { cancelable: true })), []);
  return null;
}

/** By menu: the field in which the user was writing before they opened it. */
const fieldsBehind = new WeakMap<Element, HTMLElement>();

/** A dialog that is opened from the menu returns the focus to that field, too. */
export function noteFieldBehind(menu: Element, field: HTMLElement): void {
  fieldsBehind.set(menu, field);
}

function focusedOrBehindMenu(): Element | null {
  const focused = document.activeElement;
  const menu = focused?.closest('[role="menu"]');
  return (menu && fieldsBehind.get(menu)) ?? focused;
}

/** Props for the content of a dialog. Call it in a component that exists only while the dialog is open. */
export function useReturnFocus() {
  const [opener] = useState(focusedOrBehindMenu);
  const [openedIn] = useState(() => opener?.closest(CURRENT));
  const [known] = useState(() => new Set(document.querySelectorAll('[aria-current]')));
  const [ancestors] = useState(() => ancestorsOf(opener));
  const returnTo = useRef(opener);
  return {
    onBlur({ relatedTarget }: FocusEvent) {
      // The dialog was opened from a menu. The menu has closed since, and is returning the focus to its own opener.
      if (relatedTarget && !inPage(returnTo.current)?.isConnected) returnTo.current = relatedTarget;
    },
    onCloseAutoFocus(event: Event) {
      event.preventDefault();
      const isTaken = document.activeElement !== document.body;
      // Another pane has become the current one: the next keys must not go to the pane in which the dialog was opened.
      const wasLeft = openedIn && !openedIn.matches(CURRENT);
      // A pane that the dialog has created takes the focus itself once it is ready; until then Enter must not open the
      // dialog again.
      const current = document.querySelector(CURRENT);
      const isNew = current !== null && !known.has(current);
      const target = inPage(returnTo.current);
      if (isTaken || wasLeft || isNew || !(target instanceof HTMLElement)) return;
      if (target.isConnected) focusOnceEnabled(target, ancestors);
      // The confirmed action has already removed the row with the button that opened the dialog.
      else focusNearRemoved(ancestors);
    },
  };
}

/** The element, or the one with the same id that replaced it when it moved to another place in the page. */
function inPage(element: Element | null): Element | null {
  return (element?.id && !element.isConnected && document.getElementById(element.id)) || element;
}

/**
 * While the confirmed action runs, the button that asked for it is disabled and can't have the focus. The action may also
 * remove the button, as a deletion does.
 */
function focusOnceEnabled(element: HTMLElement, ancestors: readonly HTMLElement[]): void {
  element.focus();
  // What the dialog has asked for may take it.
  endWriting();
  if (!element.matches(':disabled')) return;
  const changes = new MutationObserver(() => {
    if (element.isConnected && element.matches(':disabled')) return;
    changes.disconnect();
    if (document.activeElement !== document.body) return;
    if (element.isConnected) element.focus();
    else focusNearRemoved(ancestors);
  });
  changes.observe(element, { attributeFilter: ['disabled'] });
  const box = keepingAncestor(ancestors);
  if (box) changes.observe(box, { childList: true, subtree: true });
}
