// The focus within a pane: on its content, which is a terminal or a prompt, or on the buttons of its header. Tab belongs to
// the shell in a terminal, so a shortcut moves the focus from there to the header, and from anywhere back to the content.
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { isWriting, loseText } from '@/lib/focus/writing.ts';
import { isMac } from '@/lib/window/is-mac.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

/** Terminals send no key of this form to programs. */
export const HEADER_KEY = 'mod+shift+h';

/** The input of a pane's content. A pane has one at most. */
const CONTENT = '.xterm-helper-textarea, [data-prompt]';
const HEADER_BUTTON = '[data-pane-header] button:not(:disabled)';

const paneOf = (element: Element | null) => element?.closest('[data-pane]') ?? null;
const activePane = () => document.querySelector('[data-pane][aria-current="true"]');

function focusFirst(within: ParentNode | null, what: string): boolean {
  const found = within?.querySelector<HTMLElement>(what);
  found?.focus({ preventScroll: true });
  return found !== null && found !== undefined;
}

/** Moves the focus from a pressed button to the content of its pane, or else to that of the active pane. */
export function focusPaneContent(button: Element | null = null): void {
  focusFirst(paneOf(button) ?? activePane(), CONTENT);
}

/** Opens a pod that was requested a while ago. Where the user writes by now keeps the focus, unless it is a dialog. */
export function openPaneKeepingFocus(podKey: string): void {
  const { activePane, addPane, setActivePane } = useWorkspaceStore.getState();
  const focused = document.activeElement;
  const keepsFocus = isWriting() && !focused?.closest('[role="dialog"]');
  addPane(podKey);
  if (!keepsFocus) return;
  if (paneOf(focused)) setActivePane(activePane);
  else useWorkspaceStore.setState({ focusRequest: null });
}

/** From the content to the header, and from anywhere else to the content. */
function followHeaderKey(event: KeyboardEvent): void {
  const hasModifiers =
    event.shiftKey && !event.altKey && event.metaKey === isMac() && event.ctrlKey === !isMac();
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

/** A new object each time the user chooses this pane to type into; undefined while another pane has the focus. */
export function useFocusRequest(paneId: string): object | undefined {
  return useWorkspaceStore(({ focusRequest }) =>
    focusRequest?.paneId === paneId ? focusRequest : undefined,
  );
}

/**
 * For a part of a pane that may disappear while it has the focus, through the user's own answer or that of a colleague:
 * the focus then moves to the pane's content.
 */
export function usePassFocusOn<Part extends HTMLElement>(): RefObject<Part | null> {
  const part = useRef<Part>(null);
  useLayoutEffect(() => {
    const element = part.current;
    return () => {
      if (!element?.contains(document.activeElement)) return;
      loseText();
      focusPaneContent(element);
    };
  }, []);
  return part;
}
