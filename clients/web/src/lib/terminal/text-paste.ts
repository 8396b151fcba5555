// Pasted text may come from a stranger. Programs recognise a paste by the marks around it, and a control character in the
// text could end the paste early: what follows would run as if the user had typed it.

import type { TerminalConnection } from './terminal-connection.ts';

/** Of control characters only tabs and line ends stay. */
export function pastedText({ clipboardData }: ClipboardEvent): string {
  return (clipboardData?.getData('text/plain') ?? '').replace(/[^\P{Cc}\t\r\n]/gu, '');
}

/** After `setupImagePaste`, which may have taken what came. */
export function setupTextPaste(
  container: HTMLElement,
  connection: TerminalConnection,
  ends: DisposableStack,
): void {
  const onPaste = (event: ClipboardEvent) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    event.stopPropagation();
    const pasted = pastedText(event);
    if (pasted) connection.send({ pasted });
  };
  // Before the emulator pastes it as it is.
  container.addEventListener('paste', onPaste, true);
  ends.defer(() => container.removeEventListener('paste', onPaste, true));
}
