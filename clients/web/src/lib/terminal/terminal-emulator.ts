// The terminal emulator as every pod's terminal has it. Loaded with the first terminal.

import '@xterm/xterm/css/xterm.css';
import './scroll-bar.css';
import { FitAddon } from '@xterm/addon-fit';
import { SearchAddon } from '@xterm/addon-search';
import { WebLinksAddon } from '@xterm/addon-web-links';
import { Terminal } from '@xterm/xterm';
import { openOutside, outsideAddress } from '@/lib/window/outside-address.ts';
import { accelerateDrawing } from './accelerated-drawing.ts';
import { CursorBlinkAddon } from './cursor-blink.ts';
import { setupEmulatorMouse } from './emulator-mouse.ts';
import { tuneEmulator } from './emulator-tuning.ts';
import { printRunsAtOnce } from './fast-printing.ts';
import { limitMarks } from './limited-marks.ts';
import { limitRepeats } from './limited-repeats.ts';
import { MissingSequencesAddon } from './missing-sequences.ts';
import { readInPrintedSizes } from './replayed-sizes.ts';
import { RunnerUnicodeGraphemesAddon } from './runner-unicode.ts';
import { TERMINAL_THEME } from './terminal-theme.ts';

const SCROLLBACK_LINES = 10_000;

export interface PodEmulator {
  readonly emulator: Terminal;
  readonly fitAddon: FitAddon;
  readonly searchAddon: SearchAddon;
  /** Whether it reads output in the size in which it was printed, and not in that of its pane. */
  hasPrintedSize(): boolean;
  /** Shows output; the emulator has read it when this returns. */
  write(output: Uint8Array): void;
}

/** What a program prints may hold any address; only web pages open. */
function openLink(_event: MouseEvent, address: string): void {
  if (/^https?:/i.test(outsideAddress(address) ?? '')) openOutside(address);
}

export function createEmulator(container: HTMLElement, fontSize: number): PodEmulator {
  const emulator = new Terminal({
    cursorBlink: true,
    cursorStyle: 'block',
    fontFamily: 'Menlo, Monaco, "Courier New", monospace',
    fontSize,
    lineHeight: 1.2,
    scrollback: SCROLLBACK_LINES,
    theme: TERMINAL_THEME,
    linkHandler: { activate: openLink },
    macOptionClickForcesSelection: true,
    allowProposedApi: true,
  });
  const fitAddon = new FitAddon();
  const searchAddon = new SearchAddon();
  emulator.loadAddon(new RunnerUnicodeGraphemesAddon());
  emulator.loadAddon(new MissingSequencesAddon());
  emulator.loadAddon(fitAddon);
  emulator.loadAddon(new WebLinksAddon(openLink));
  emulator.loadAddon(searchAddon);
  emulator.open(container);
  // Shells need Tab, so keyboard users who tab through the window could not get out of the terminal again.
  if (emulator.textarea) emulator.textarea.tabIndex = -1;
  setupEmulatorMouse(emulator);
  emulator.loadAddon(new CursorBlinkAddon());
  accelerateDrawing(emulator);
  printRunsAtOnce(emulator);
  limitRepeats(emulator);
  limitMarks(emulator);
  const hasPrintedSize = readInPrintedSizes(emulator);
  return { emulator, fitAddon, searchAddon, hasPrintedSize, write: tuneEmulator(emulator) };
}
