// The keys by which people copy and paste in terminals of their system. What is no such key goes to the pod.

import type { Terminal } from '@xterm/xterm';

/** What a key press asks for instead of being typed. */
export type ClipboardAction = 'copy' | 'paste';

type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'shiftKey' | 'altKey' | 'metaKey'>;

/** Macs have keys of their own for it, which never reach a program. */
export function clipboardActionOf(
  press: KeyPress,
  platform: string,
  hasSelection: boolean,
): ClipboardAction | undefined {
  const { ctrlKey, shiftKey, altKey, metaKey } = press;
  if (platform === 'darwin' || altKey || metaKey) return undefined;
  const key = press.key.toLowerCase();
  if (key === 'insert') {
    if (ctrlKey && !shiftKey) return 'copy';
    return shiftKey && !ctrlKey ? 'paste' : undefined;
  }
  if (!ctrlKey) return undefined;
  if (shiftKey || platform === 'win32') {
    if (key === 'v') return 'paste';
    // Without a selection Ctrl+C interrupts, there as everywhere.
    if (key === 'c' && (shiftKey || hasSelection)) return 'copy';
  }
  return undefined;
}

export function setupClipboardKeys(emulator: Terminal): void {
  const platform = window.desktopApi?.platform ?? 'linux';
  emulator.attachCustomKeyEventHandler((event) => {
    const action = clipboardActionOf(event, platform, emulator.hasSelection());
    if (action === 'copy') {
      // The browser has another use for some of these keys.
      event.preventDefault();
      if (event.type === 'keydown') copySelection(emulator);
    }
    // The browser pastes by itself, and the emulator takes it from there.
    return action === undefined;
  });
}

function copySelection(emulator: Terminal): void {
  if (!emulator.hasSelection()) return;
  navigator.clipboard.writeText(emulator.getSelection()).then(
    () => emulator.clearSelection(),
    (failure: unknown) => console.warn('copying from the terminal failed:', failure),
  );
}
