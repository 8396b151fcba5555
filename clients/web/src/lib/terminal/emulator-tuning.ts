// The emulator does things for every line that are needed once a frame, and draws more often than anybody can see. It
// offers no way to ask for less, so its inner parts are reached for; where a later version has others, it works as it
// does by itself. A test tells when that has happened.

import type { Terminal } from '@xterm/xterm';

/** A row of the text, kept over and over for new rows once there are as many as may be. */
interface Line {
  readonly length: number;
  isWrapped: boolean;
  readonly _data: Uint32Array;
  readonly _combined: object;
  readonly _extendedAttrs: object;
  copyFrom(line: Line): void;
}

interface InnerParts {
  refresh(firstRow: number, lastRow: number): void;
  _syncTextArea(): void;
  readonly _writeBuffer: { handleUserInput(): void };
  readonly buffer: { readonly lines: { get(index: number): Line | undefined } };
  readonly _viewport: {
    readonly _queuedAnimationFrame: number | undefined;
    queueSync(line?: number): void;
    _sync(): void;
    scrollLines(lines: number): void;
    scrollToLine(line: number, disableSmoothScroll?: boolean): void;
  };
  readonly _renderService: { addRefreshCallback(callback: () => void): unknown };
  readonly _selectionService: {
    readonly selectionStart: unknown;
    refresh(isLinuxMouseSelection?: boolean): void;
  };
}

/** Nothing when one of them is missing. */
export function innerPartsOf(emulator: Terminal): InnerParts | undefined {
  const core = (emulator as unknown as { _core?: Partial<InnerParts> })._core;
  const functions = [
    core?.refresh,
    core?._syncTextArea,
    core?._writeBuffer?.handleUserInput,
    core?.buffer?.lines.get(0)?.copyFrom,
    core?._viewport?.queueSync,
    core?._viewport?._sync,
    core?._viewport?.scrollLines,
    core?._viewport?.scrollToLine,
    core?._renderService?.addRefreshCallback,
    core?._selectionService?.refresh,
  ];
  return functions.every((part) => typeof part === 'function') ? (core as InnerParts) : undefined;
}

/** Gives what writes output: the emulator has read it when the call returns. */
export function tuneEmulator(emulator: Terminal): (output: Uint8Array) => void {
  const parts = innerPartsOf(emulator);
  if (!parts) return (output) => emulator.write(output);
  reuseLines(parts.buffer.lines.get(0) as Line);
  moveScrollBarOnceAFrame(parts);
  drawSelectionWhenThereIsOne(parts);
  const { announce, dispose } = drawFloodsSparingly(parts);
  // Addons end with their emulator.
  emulator.loadAddon({ activate() {}, dispose });
  return (output) => {
    announce(output.length);
    // As it does with the answer to a key: only so does whoever writes know what it costs.
    parts._writeBuffer.handleUserInput();
    emulator.write(output);
  };
}

const linesAreReused = new WeakSet<object>();

/**
 * With every new row two objects would be made that stay as long as the row does. In twenty busy terminals that adds up to
 * garbage collections that take as long as two frames.
 */
function reuseLines(anyLine: Line): void {
  const ofAllLines = Object.getPrototypeOf(anyLine) as Line;
  if (linesAreReused.has(ofAllLines)) return;
  linesAreReused.add(ofAllLines);
  const { copyFrom } = ofAllLines;
  ofAllLines.copyFrom = function (this: Line, blank) {
    if (this.length === blank.length && isPlain(this) && isPlain(blank)) {
      this._data.set(blank._data);
      this.isWrapped = blank.isWrapped;
    } else copyFrom.call(this, blank);
  };
}

/** Nothing but cells: neither combined characters nor underlines of their own colour or links. */
function isPlain({ _combined, _extendedAttrs }: Line): boolean {
  for (const _ in _combined) return false;
  for (const _ in _extendedAttrs) return false;
  return true;
}

/** It would follow every single line, which takes longer than the line itself. */
function moveScrollBarOnceAFrame({ _viewport: viewport, _renderService: rendering }: InnerParts): void {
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
function drawSelectionWhenThereIsOne({ _selectionService: selection }: InnerParts): void {
  const refresh = selection.refresh.bind(selection);
  let wasThere = false;
  selection.refresh = (isLinuxMouseSelection) => {
    const isThere = selection.selectionStart !== undefined;
    if (isThere || wasThere) refresh(isLinuxMouseSelection);
    wasThere = isThere;
  };
}

/** More than this within the pause is more than anybody can read. */
const READABLE_BYTES = 64 * 1024;
const PAUSE_MS = 50;

/**
 * Draws a flood a few times a second, since each drawing takes as long as reading a lot of output. `announce` is
 * to be told how much is about to be written; after `dispose` no drawing comes any more that was put off.
 */
function drawFloodsSparingly(core: InnerParts): { announce(bytes: number): void; dispose(): void } {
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
  // The hidden input element follows the cursor; whoever composes text sees it where the cursor was drawn.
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
