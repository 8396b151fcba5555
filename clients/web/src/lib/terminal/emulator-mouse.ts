// The mouse in full-screen programs: selecting text and scrolling, which the emulator doesn't do well there.

import type { Terminal } from '@xterm/xterm';

/** As many as in a terminal's history. */
const LINES_A_NOTCH = 3;
/** What browsers count for one notch of a wheel; touchpads report parts of it. */
const NOTCH = 120;

export function setupEmulatorMouse(emulator: Terminal): void {
  scrollByLines(emulator);
  // On a Mac, Option selects text in a program that uses the mouse. Option with a click must then not type arrow keys.
  emulator.element?.addEventListener(
    'mousedown',
    () => {
      emulator.options.altClickMovesCursor = emulator.modes.mouseTrackingMode === 'none';
    },
    { capture: true },
  );
}

/** A pager or an editor without a mouse gets arrow keys for the wheel: one for each line, not one for each notch. */
function scrollByLines(emulator: Terminal): void {
  let unscrolled = 0;
  emulator.attachCustomWheelEventHandler((event) => {
    const { buffer, modes } = emulator;
    const isForKeys = buffer.active.type === 'alternate' && modes.mouseTrackingMode === 'none';
    const { wheelDeltaY = 0 } = event as WheelEvent & { wheelDeltaY?: number };
    if (!isForKeys || wheelDeltaY === 0 || event.shiftKey || event.ctrlKey) return true;
    event.preventDefault();
    const lines = (wheelDeltaY / NOTCH) * LINES_A_NOTCH;
    unscrolled = lines * unscrolled < 0 ? lines : unscrolled + lines;
    const whole = Math.trunc(unscrolled);
    unscrolled -= whole;
    const key = `\x1b${modes.applicationCursorKeysMode ? 'O' : '['}${whole > 0 ? 'A' : 'B'}`;
    if (whole !== 0) emulator.input(key.repeat(Math.abs(whole)));
    return false;
  });
}
