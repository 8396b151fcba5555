// The emulator's internals, for what its public interface doesn't offer. Another version may have different ones: then
// these functions return undefined, and their callers leave the emulator as it is. A test fails when that has happened.

import type { Terminal } from '@xterm/xterm';

/** A row of the text, kept over and over for new rows once there are as many as may be. */
export interface Row {
  readonly length: number;
  isWrapped: boolean;
  /** Three numbers a cell: what it shows, its foreground, its background. */
  readonly _data: Uint32Array;
  readonly _combined: object;
  readonly _extendedAttrs: object;
  clone(): Row;
  copyFrom(row: Row): void;
  getString(column: number): string;
  setCellFromCodepoint(column: number, codePoint: number, width: number, attributes: Attributes): void;
  /** For one that joins the character in that cell. */
  addCodepointToCell(column: number, codePoint: number, width: number): void;
}

export interface Attributes {
  readonly fg: number;
  readonly bg: number;
  /** Kind and colour of underlines, and links. */
  extended: { readonly urlId: number; clone(): Attributes['extended'] };
}

type Erase = (parameters: { params: number[] }, isSelective: boolean) => void;

/** What reads output. */
export interface ReadingParts {
  print(data: Uint32Array, start: number, end: number): void;
  getAttrData(): Attributes;
  readonly eraseInLine: Erase;
  readonly eraseInDisplay: Erase;
  readonly _activeBuffer: {
    x: number;
    readonly y: number;
    readonly ybase: number;
    readonly scrollTop: number;
    readonly lines: { get(index: number): Row | undefined };
  };
  readonly _curAttrData: Attributes;
  readonly _dirtyRowTracker: { markDirty(row: number): void };
  readonly _bufferService: { readonly cols: number };
  readonly _charsetService: { readonly charset?: object; setgCharset(level: number, charset?: object): void };
  readonly _coreService: {
    readonly decPrivateModes: { readonly wraparound: boolean };
    readonly modes: { readonly insertMode: boolean };
  };
  readonly _optionsService: { readonly rawOptions: { readonly screenReaderMode?: boolean } };
  readonly _unicodeService: { charProperties(codePoint: number, preceding: number): number };
  readonly _parser: {
    precedingJoinState: number;
    setPrintHandler(print: (data: Uint32Array, start: number, end: number) => void): void;
    /** Unlike the handlers of the public interface, these may change the numbers that the emulator reads afterwards. */
    registerCsiHandler(
      sequence: { final: string },
      handler: (numbers: { params: Int32Array }) => boolean,
    ): void;
  };
}

/** What draws the screen and scrolls it. */
export interface DrawingParts {
  refresh(firstRow: number, lastRow: number): void;
  _syncTextArea(): void;
  readonly _writeBuffer: { handleUserInput(): void };
  readonly buffer: { readonly lines: { get(index: number): Row | undefined } };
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

const coreOf = (emulator: Terminal) =>
  (emulator as unknown as { _core?: Partial<DrawingParts> & { _inputHandler?: Partial<ReadingParts> } })
    ._core;
const areAll = (type: 'function' | 'number' | 'boolean', parts: unknown[]) =>
  parts.every((part) => typeof part === type);

export function readingPartsOf(emulator: Terminal): ReadingParts | undefined {
  const input = coreOf(emulator)?._inputHandler;
  const buffer = input?._activeBuffer;
  const attributes = input?._curAttrData;
  const row = buffer?.lines?.get?.(0);
  const isKnown =
    areAll('function', [
      input?.print,
      input?.getAttrData,
      input?.eraseInLine,
      input?.eraseInDisplay,
      input?._dirtyRowTracker?.markDirty,
      input?._unicodeService?.charProperties,
      input?._parser?.setPrintHandler,
      input?._parser?.registerCsiHandler,
      input?._charsetService?.setgCharset,
      attributes?.extended?.clone,
      row?.clone,
      row?.getString,
      row?.setCellFromCodepoint,
      row?.addCodepointToCell,
    ]) &&
    areAll('number', [
      buffer?.x,
      buffer?.y,
      buffer?.ybase,
      buffer?.scrollTop,
      attributes?.fg,
      attributes?.bg,
      attributes?.extended?.urlId,
      input?._bufferService?.cols,
      input?._parser?.precedingJoinState,
    ]) &&
    areAll('boolean', [
      input?._coreService?.decPrivateModes?.wraparound,
      input?._coreService?.modes?.insertMode,
    ]) &&
    'screenReaderMode' in (input?._optionsService?.rawOptions ?? {});
  return isKnown ? (input as ReadingParts) : undefined;
}

/** They are there once the emulator is open. */
export function drawingPartsOf(emulator: Terminal): DrawingParts | undefined {
  const core = coreOf(emulator);
  const isKnown = areAll('function', [
    core?.refresh,
    core?._syncTextArea,
    core?._writeBuffer?.handleUserInput,
    core?.buffer?.lines?.get?.(0)?.copyFrom,
    core?._viewport?.queueSync,
    core?._viewport?._sync,
    core?._viewport?.scrollLines,
    core?._viewport?.scrollToLine,
    core?._renderService?.addRefreshCallback,
    core?._selectionService?.refresh,
  ]);
  return isKnown && 'selectionStart' in (core?._selectionService ?? {}) ? (core as DrawingParts) : undefined;
}
