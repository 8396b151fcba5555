// Where the keys of a pane go: to its content, which is a terminal or a prompt, or to the buttons of its header. A terminal
// keeps Tab for its shell, so one key of our own leads out of it, and back in from anywhere.
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

/** With Shift, Ctrl and a letter reach no program in a terminal. */
export const HEADER_KEY = 'mod+shift+h';

/** What people type into. A pane has one at most. */
const CONTENT = '.xterm-helper-textarea, [data-prompt]';
const HEADER_BUTTON = '[data-pane-header] button:not(:disabled)';

const paneOf = (element: Element | null) => element?.closest('[data-pane]') ?? null;
const activePane = () => document.querySelector('[data-pane][aria-current="true"]');

function focusFirst(within: ParentNode | null, what: string): boolean {
  const found = within?.querySelector<HTMLElement>(what);
  found?.focus({ preventScroll: true });
  return found !== null && found !== undefined;
}

/** Lets people type on after they have pressed a button: in the pane that it belongs to, or else in the active one. */
export function focusPaneContent(button: Element | null = null): void {
  focusFirst(paneOf(button) ?? activePane(), CONTENT);
}

/** For a pod that was asked for a while ago: whoever works in another pane by now goes on there. */
export function openPaneBeside(podKey: string): void {
  const { activePane, addPane, setActivePane } = useWorkspaceStore.getState();
  const isAtWork = paneOf(document.activeElement) !== null;
  addPane(podKey);
  if (isAtWork) setActivePane(activePane);
}

/** From the content to the header, and from anywhere else to the content. */
function followHeaderKey(event: KeyboardEvent): void {
  const isMac = window.desktopApi?.platform === 'darwin';
  const hasModifiers = event.shiftKey && !event.altKey && event.metaKey === isMac && event.ctrlKey === !isMac;
  if (event.key.toLowerCase() !== 'h' || !hasModifiers) return;
  const focused = document.activeElement;
  if (focused?.closest('[role="dialog"]')) return;
  event.preventDefault();
  event.stopPropagation();
  const pane = paneOf(focused) ?? activePane();
  if (!focused?.matches(CONTENT) && focusFirst(pane, CONTENT)) return;
  // In a narrow window the header stands above the pane.
  if (!focusFirst(pane, HEADER_BUTTON)) focusFirst(document, HEADER_BUTTON);
}

/** For the active pane alone. */
export function useHeaderKey(isActive: boolean): void {
  useEffect(() => {
    if (!isActive) return;
    window.addEventListener('keydown', followHeaderKey, { capture: true });
    return () => window.removeEventListener('keydown', followHeaderKey, { capture: true });
  }, [isActive]);
}

/** Another object whenever a person chooses the pane to type into; nothing while another pane has the keys. */
export function useKeyboard(paneId: string): object | undefined {
  return useWorkspaceStore(({ keyboard }) => (keyboard?.paneId === paneId ? keyboard : undefined));
}

/**
 * For a part of a pane that may go while somebody uses it, by their own answer or by another person's: what they type
 * next goes to the pane's content.
 */
export function usePassFocusOn<Part extends HTMLElement>(): RefObject<Part | null> {
  const part = useRef<Part>(null);
  useLayoutEffect(() => {
    const element = part.current;
    return () => {
      if (element?.contains(document.activeElement)) focusPaneContent(element);
    };
  }, []);
  return part;
}
