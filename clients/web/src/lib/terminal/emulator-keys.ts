// Keys that the emulator handles differently from the system's terminals: those for copying and pasting, and a few that it
// encodes otherwise. Every other key is sent to the pod as the emulator encodes it.

import type { Terminal } from '@xterm/xterm';

/** The command of a key press that is not typed. */
export type ClipboardAction = 'copy' | 'paste';

type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'shiftKey' | 'altKey' | 'metaKey'>;

/** Macs have keys of their own for it, which never reach a program. */
function clipboardActionOf(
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

/** What the system's terminals send to programs, where the emulator sends something else. */
export function ownEncodingOf(press: KeyPress, platform: string): string | undefined {
  const { key, ctrlKey, shiftKey, altKey, metaKey } = press;
  if (metaKey) return undefined;
  // Undo in many programs, a comment in others.
  if (key === '/' && ctrlKey && !altKey) return '\x1f';
  // By words. The shells of a Mac know no other keys for it.
  if (platform !== 'darwin' || !altKey || ctrlKey || shiftKey) return undefined;
  if (key === 'ArrowLeft') return '\x1bb';
  return key === 'ArrowRight' ? '\x1bf' : undefined;
}

export function setupEmulatorKeys(emulator: Terminal): void {
  const platform = window.desktopApi?.platform ?? 'linux';
  emulator.attachCustomKeyEventHandler((event) => {
    const encoding = ownEncodingOf(event, platform);
    const action = clipboardActionOf(event, platform, emulator.hasSelection());
    if (encoding === undefined && action === undefined) return true;
    // The browser has other uses for some of these keys. It pastes by itself, and the emulator receives the paste event.
    if (action !== 'paste') event.preventDefault();
    if (event.type === 'keydown') {
      if (encoding !== undefined) emulator.input(encoding);
      else if (action === 'copy') copySelection(emulator);
    }
    return false;
  });
}

function copySelection(emulator: Terminal): void {
  if (!emulator.hasSelection()) return;
  navigator.clipboard.writeText(emulator.getSelection()).then(
    () => emulator.clearSelection(),
    (failure: unknown) => console.warn('copying from the terminal failed:', failure),
  );
}
