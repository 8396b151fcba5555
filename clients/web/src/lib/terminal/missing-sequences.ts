// What programs ask of a terminal and the emulator doesn't do by itself: a screen in reverse, underlines that come back
// with the cursor, a cursor's place within the part of the screen that scrolls, erasing up to the very last cell.

import type { ITerminalAddon, Terminal } from '@xterm/xterm';
import { readingPartsOf } from './emulator-parts.ts';
import { REVERSE_TERMINAL_THEME, TERMINAL_THEME } from './terminal-theme.ts';

const REVERSE_SCREEN = 5;
const CURSOR_POSITION = 6;
const UP_TO_CURSOR = 1;

export class MissingSequencesAddon implements ITerminalAddon {
  readonly #ends = new DisposableStack();

  activate(emulator: Terminal): void {
    // A handler that gives false leaves the sequence to the emulator as well.
    const { parser } = emulator;
    const onSequence = (registration: { dispose(): void }) => this.#ends.defer(() => registration.dispose());

    // Changing the colours draws the whole screen anew, so it waits until the emulator has read what it was given.
    let isReverse = false;
    let isChanging = false;
    const changeColours = () => {
      isChanging = false;
      const theme = isReverse ? REVERSE_TERMINAL_THEME : TERMINAL_THEME;
      if (emulator.options.theme !== theme) emulator.options.theme = theme;
    };
    const setReverse = (wanted: boolean) => (parameters: (number | number[])[]) => {
      if (!parameters.includes(REVERSE_SCREEN)) return false;
      isReverse = wanted;
      if (!isChanging) queueMicrotask(changeColours);
      isChanging = true;
      return false;
    };
    const reset = () => setReverse(false)([REVERSE_SCREEN]);
    onSequence(parser.registerCsiHandler({ prefix: '?', final: 'h' }, setReverse(true)));
    onSequence(parser.registerCsiHandler({ prefix: '?', final: 'l' }, setReverse(false)));
    onSequence(parser.registerEscHandler({ final: 'c' }, reset));

    const input = readingPartsOf(emulator);
    if (!input) return;
    let saved = input.getAttrData().extended.clone();
    const save = () => {
      saved = input.getAttrData().extended.clone();
      return false;
    };
    const restore = () => {
      input.getAttrData().extended = saved.clone();
      return false;
    };
    onSequence(parser.registerEscHandler({ final: '7' }, save));
    onSequence(parser.registerEscHandler({ final: '8' }, restore));
    onSequence(parser.registerCsiHandler({ final: 's' }, save));
    onSequence(parser.registerCsiHandler({ final: 'u' }, restore));

    onSequence(
      parser.registerCsiHandler({ final: 'n' }, ([asked]) => {
        if (asked !== CURSOR_POSITION || !emulator.modes.originMode) return false;
        const { x, y, scrollTop } = input._activeBuffer;
        emulator.input(`\x1b[${y - scrollTop + 1};${x + 1}R`, false);
        return true;
      }),
    );

    // With the cursor in the last column the emulator looks for a row below. At the end of the screen there is none,
    // and it would never read on.
    const erase = (isSelective: boolean) => (parameters: (number | number[])[]) => {
      const { _activeBuffer: buffer } = input;
      if (parameters[0] !== UP_TO_CURSOR || buffer.x < emulator.cols - 1) return false;
      const upToCursor = { params: [UP_TO_CURSOR] };
      input.eraseInLine(upToCursor, isSelective);
      buffer.x = 0;
      input.eraseInDisplay(upToCursor, isSelective);
      buffer.x = emulator.cols - 1;
      return true;
    };
    onSequence(parser.registerCsiHandler({ final: 'J' }, erase(false)));
    onSequence(parser.registerCsiHandler({ prefix: '?', final: 'J' }, erase(true)));
  }

  dispose(): void {
    this.#ends.dispose();
  }
}
