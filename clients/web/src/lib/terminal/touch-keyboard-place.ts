// On touch screens the keyboard and its suggestions appear where the emulator's hidden input element is: at the cursor.

import type { Terminal } from '@xterm/xterm';
import { isTouchPrimaryInput } from './touch-input.ts';

/** Width of a cell by its font size, as far as a keyboard's place needs it. */
const CELL_WIDTH = 0.6;

export function setupMobileTextareaSync(emulator: Terminal, ends: DisposableStack): void {
  const { textarea } = emulator;
  if (!textarea || !isTouchPrimaryInput()) return;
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
