// Builds a pod's terminal into a pane: emulator, connection, keyboard, clipboard. Loaded with the first terminal.

import type { FitAddon } from '@xterm/addon-fit';
import type { SearchAddon } from '@xterm/addon-search';
import type { Terminal } from '@xterm/xterm';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import { setupEmulatorKeys } from './emulator-keys.ts';
import { setupImagePaste } from './image-paste.ts';
import { ProgramAnswers } from './program-answers.ts';
import { safeFit } from './safe-fit.ts';
import { SizeSync } from './size-sync.ts';
import { setupConnection, type TerminalConnection } from './terminal-connection.ts';
import { createEmulator } from './terminal-emulator.ts';
import { terminalRegistry } from './terminal-registry.ts';
import { TerminalWriteScheduler } from './terminal-write-scheduler.ts';
import { setupTextPaste } from './text-paste.ts';
import { setupMobileTextareaSync } from './touch-keyboard-place.ts';

export interface PodTerminal {
  readonly emulator: Terminal;
  readonly fitAddon: FitAddon;
  readonly searchAddon: SearchAddon;
  readonly scheduler: TerminalWriteScheduler;
  readonly sizeSync: SizeSync;
  /** After a connection that has failed. */
  reconnect(): void;
  dispose(): void;
}

export function setupTerminal(
  container: HTMLElement,
  podKey: string,
  fontSize: number,
  onError: () => void,
): PodTerminal {
  const ends = new DisposableStack();
  const { emulator, fitAddon, searchAddon, hasPrintedSize, write } = createEmulator(container, fontSize);
  ends.defer(() => emulator.dispose());
  safeFit(fitAddon);
  const answers = new ProgramAnswers(podKey, ends);
  const scheduler = new TerminalWriteScheduler(answers.reading(write));
  ends.defer(() => scheduler.dispose());
  emulator.onData(() => scheduler.typed());
  terminalRegistry.register(podKey, emulator);
  ends.defer(() => terminalRegistry.unregister(podKey));
  const sizeSync = new SizeSync(podKey);
  ends.defer(() => sizeSync.cancel());

  const connected = {
    onOutput: (chunk: Uint8Array) => scheduler.schedule(chunk),
    hasRead: () => scheduler.hasRead(),
    paste: (text: string) => emulator.paste(text),
    marksPastes: () => emulator.modes.bracketedPasteMode,
    onError,
  };
  const connection = setupConnection(podKey, connected, ends);
  setupMobileTextareaSync(emulator, ends);
  setupImagePaste(container, connection, ends);
  setupTextPaste(container, connection, ends);
  setupEmulatorKeys(emulator);
  setupDataHandlers(podKey, emulator, connection, answers);
  emulator.onResize(({ cols, rows }) => {
    if (hasPrintedSize()) return;
    // The emulator draws its last selection again in the new size, even one that is long gone.
    if (!emulator.hasSelection()) emulator.select(0, 0, 0);
    emulator.clearSelection();
    relayPool.sendResize(podKey, cols, rows);
  });
  const { reconnect } = connection;
  return { emulator, fitAddon, searchAddon, scheduler, sizeSync, reconnect, dispose: () => ends.dispose() };
}

/** How the emulator reports the focus, and the mouse in its new form. No key is sent like this. */
const REPORTS = ['\x1b[I', '\x1b[O', '\x1b[<'];

/** The emulator ends these with itself. */
function setupDataHandlers(
  podKey: string,
  emulator: Terminal,
  connection: TerminalConnection,
  answers: ProgramAnswers,
): void {
  /** Where the focus and the mouse are counts only now: nobody has typed it, and it waits for no connection. */
  const report = (data: string | Uint8Array) => {
    if (relayPool.isConnected(podKey)) connection.send(data);
  };
  // The emulator keeps a text that is being composed to itself, and gives it when the next one may have begun already.
  emulator.onData((data) => {
    if (!answers.claim()) return;
    if (REPORTS.some((beginning) => data.startsWith(beginning))) report(data);
    else connection.send(data);
  });
  // Mouse reports in the old form: every character stands for a byte.
  emulator.onBinary((data) => report(Uint8Array.from(data, (byte) => byte.charCodeAt(0))));
}
