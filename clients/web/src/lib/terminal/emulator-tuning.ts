// Makes floods of output cheaper: the emulator does for every line what is needed once a frame, and draws more often than
// is visible.

import type { Terminal } from '@xterm/xterm';
import { type DrawingParts, drawingPartsOf, type Row } from './emulator-parts.ts';

/** Returns the function that writes output; the emulator has read it when the call returns. */
export function tuneEmulator(emulator: Terminal): (output: Uint8Array) => void {
  const parts = drawingPartsOf(emulator);
  if (!parts) return (output) => emulator.write(output);
  reuseLines(parts.buffer.lines.get(0) as Row);
  moveScrollBarOnceAFrame(parts);
  drawSelectionWhenThereIsOne(parts);
  const { announce, dispose } = drawFloodsSparingly(parts);
  // Addons end with their emulator.
  emulator.loadAddon({ activate() {}, dispose });
  return (output) => {
    announce(output.length);
    // Synchronously, as the emulator does for the echo of a key: the caller measures how long it takes.
    parts._writeBuffer.handleUserInput();
    emulator.write(output);
  };
}

const linesAreReused = new WeakSet<object>();

/**
 * With every new row two objects would be made that stay as long as the row does. In twenty busy terminals that adds up to
 * garbage collections that take as long as two frames.
 */
function reuseLines(anyLine: Row): void {
  const ofAllLines = Object.getPrototypeOf(anyLine) as Row;
  if (linesAreReused.has(ofAllLines)) return;
  linesAreReused.add(ofAllLines);
  const { copyFrom } = ofAllLines;
  ofAllLines.copyFrom = function (this: Row, blank) {
    if (this.length === blank.length && isPlain(this) && isPlain(blank)) {
      this._data.set(blank._data);
      this.isWrapped = blank.isWrapped;
    } else copyFrom.call(this, blank);
  };
}

/** Nothing but cells: neither combined characters nor underlines of their own colour or links. */
function isPlain({ _combined, _extendedAttrs }: Row): boolean {
  for (const _ in _combined) return false;
  for (const _ in _extendedAttrs) return false;
  return true;
}

/** It would follow every single line, which takes longer than the line itself. */
function moveScrollBarOnceAFrame({ _viewport: viewport, _renderService: rendering }: DrawingParts): void {
  const queueSync = viewport.queueSync.bind(viewport);
  viewport.queueSync = (line) => {
    if (line !== undefined || viewport._queuedAnimationFrame === undefined) queueSync(line);
  };
  const sync = viewport._sync.bind(viewport);
  const scrollLines = viewport.scrollLines.bind(viewport);
  const scrollToLine = viewport.scrollToLine.bind(viewport);
  let isBehind = false;
  const catchUp = () => {
    if (isBehind) sync();
    isBehind = false;
  };
  viewport._sync = () => {
    if (!isBehind) rendering.addRefreshCallback(catchUp);
    isBehind = true;
  };
  // They start from where the scroll bar stands.
  viewport.scrollLines = (lines) => {
    catchUp();
    scrollLines(lines);
  };
  viewport.scrollToLine = (...to) => {
    catchUp();
    scrollToLine(...to);
  };
}

/** Whenever the text scrolls, every row would be drawn a second time for a selection that is not there. */
function drawSelectionWhenThereIsOne({ _selectionService: selection }: DrawingParts): void {
  const refresh = selection.refresh.bind(selection);
  let wasThere = false;
  selection.refresh = (isLinuxMouseSelection) => {
    const isThere = selection.selectionStart !== undefined;
    if (isThere || wasThere) refresh(isLinuxMouseSelection);
    wasThere = isThere;
  };
}

/** More than this within the pause can't be read. */
const READABLE_BYTES = 64 * 1024;
const PAUSE_MS = 50;

/**
 * Draws a flood a few times a second, since each drawing takes as long as reading a lot of output. Call `announce`
 * with the amount before each write; `dispose` cancels a delayed drawing.
 */
function drawFloodsSparingly(core: DrawingParts): { announce(bytes: number): void; dispose(): void } {
  const refresh = core.refresh.bind(core);
  const moveInput = core._syncTextArea.bind(core);
  let countedUntil = 0;
  let bytesNow = 0;
  let bytesBefore = 0;
  let drawnAt = 0;
  let firstRow = Number.POSITIVE_INFINITY;
  let lastRow = -1;
  let isComing = false;
  let coming: ReturnType<typeof setTimeout> | undefined;

  const draw = () => {
    isComing = false;
    drawnAt = performance.now();
    moveInput();
    refresh(firstRow, lastRow);
    firstRow = Number.POSITIVE_INFINITY;
    lastRow = -1;
  };
  core.refresh = (first, last) => {
    firstRow = Math.min(firstRow, first);
    lastRow = Math.max(lastRow, last);
    if (isComing) return;
    const isReadable = Math.max(bytesNow, bytesBefore) <= READABLE_BYTES;
    const pause = isReadable ? 0 : drawnAt + PAUSE_MS - performance.now();
    if (pause <= 0) return draw();
    isComing = true;
    coming = setTimeout(draw, pause);
  };
  // The hidden input element follows the cursor: text that is being composed appears at the cursor that is on show.
  core._syncTextArea = () => {
    if (!isComing) moveInput();
  };

  return {
    announce(bytes) {
      const now = performance.now();
      if (now >= countedUntil) {
        bytesBefore = now < countedUntil + PAUSE_MS ? bytesNow : 0;
        bytesNow = 0;
        countedUntil = now + PAUSE_MS;
      }
      bytesNow += bytes;
    },
    dispose: () => clearTimeout(coming),
  };
}
