// Text that is composed with an input method: nothing reaches the pod before it is done, and on touch screens keyboard
// and suggestions appear at the cursor.

import type { Terminal } from '@xterm/xterm';
import { isTouchPrimaryInput } from './touch-input.ts';

/** True between the start and the end of a composition. */
export interface Composition {
  isComposing: boolean;
}

/** Width of a cell by its font size, as far as a keyboard's place needs it. */
const CELL_WIDTH = 0.6;

export function setupIME(emulator: Terminal, ends: DisposableStack): Composition {
  const { textarea } = emulator;
  if (!textarea) return { isComposing: false };
  if (isTouchPrimaryInput()) setupMobileTextareaSync(textarea, emulator, ends);
  return setupCompositionTracking(textarea, ends);
}

export function setupCompositionTracking(textarea: HTMLTextAreaElement, ends: DisposableStack): Composition {
  const composition = { isComposing: false };
  const begin = () => {
    composition.isComposing = true;
  };
  const end = () => {
    composition.isComposing = false;
  };
  textarea.addEventListener('compositionstart', begin);
  textarea.addEventListener('compositionend', end);
  ends.defer(() => {
    textarea.removeEventListener('compositionstart', begin);
    textarea.removeEventListener('compositionend', end);
  });
  return composition;
}

export function setupMobileTextareaSync(
  textarea: HTMLTextAreaElement,
  emulator: Terminal,
  ends: DisposableStack,
): void {
  const moveToCursor = () => {
    const { fontSize = 0, lineHeight = 1.2 } = emulator.options;
    const { cursorX, cursorY, baseY, viewportY } = emulator.buffer.active;
    const row = baseY + cursorY - viewportY;
    textarea.style.left = `${cursorX * fontSize * CELL_WIDTH}px`;
    textarea.style.top = `${Math.max(0, row * fontSize * lineHeight)}px`;
  };
  const cursor = emulator.onCursorMove(moveToCursor);
  const firstFrame = requestAnimationFrame(moveToCursor);
  ends.defer(() => {
    cursor.dispose();
    cancelAnimationFrame(firstFrame);
  });
}
