// Pasted text may come from a stranger. Programs recognise a paste by the marks around it, and a control character in the
// text could end the paste early: what follows would run as if the user had typed it.

import type { Terminal } from '@xterm/xterm';

/** Only tabs and line ends stay. */
export function withoutControls(text: string): string {
  return text.replace(/[^\P{Cc}\t\r\n]/gu, '');
}

/** After `setupImagePaste`, which may have taken what came. */
export function setupTextPaste(container: HTMLElement, emulator: Terminal, ends: DisposableStack): void {
  const onPaste = (event: ClipboardEvent) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    event.stopPropagation();
    const text = withoutControls(event.clipboardData?.getData('text/plain') ?? '');
    if (text) emulator.paste(text);
  };
  // Before the emulator pastes it as it is.
  container.addEventListener('paste', onPaste, true);
  ends.defer(() => container.removeEventListener('paste', onPaste, true));
}
