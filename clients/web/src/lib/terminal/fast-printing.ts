// Writes plain runs of characters into the emulator's rows at once. The emulator itself prints one character after the other
// and checks each for every special case, which is the largest part of the cost of a flood.
//
// The emulator keeps doing everything else: characters that join their neighbours, line ends, links, underlines of their
// own colour, insert mode.

import type { Terminal } from '@xterm/xterm';
import { type ReadingParts, type Row, readingPartsOf } from './emulator-parts.ts';
import { RUNNER_UNICODE_VERSION } from './runner-unicode.ts';

const CELL = 3;
const WIDTH_SHIFT = 22;
/** An empty cell of one column. */
const EMPTY = 1 << WIDTH_SHIFT;
/** In the background: the cell has a link or an underline of its own kind. */
const HAS_EXTENDED = 1 << 28;

// What the emulator knows about a character: whether it joins the one before (1 bit), its width (2 bits), its kind.
const JOINS = 1;
const KIND_SHIFT = 3;
const KIND_MASK = 15;
const PLAIN = 1 << 1;

// Kinds of characters, as the emulator's provider numbers them. Those that stand alone never join one another.
const OTHER = 0;
const HANGUL_SYLLABLES = [8, 9];
const PICTOGRAPH = 11;
const STAND_ALONE = new Set([OTHER, ...HANGUL_SYLLABLES, PICTOGRAPH]);
/** After a prefix, the beginning of a syllable or a joiner even those do. */
const JOINS_THE_NEXT = (1 << 1) | (1 << 5) | (1 << 10);

/**
 * By code point: 0 before it was first printed, `NEEDS_CARE`, or what the emulator knows about the character once it is
 * printed.
 */
const shapes = new Uint8Array(0x110000);
const NEEDS_CARE = 0xff;

function shapeOf(codePoint: number, unicode: ReadingParts['_unicodeService']): number {
  return shapes[codePoint] || findShape(codePoint, unicode);
}

function findShape(codePoint: number, unicode: ReadingParts['_unicodeService']): number {
  const properties = unicode.charProperties(codePoint, PLAIN);
  const kind = (properties >> KIND_SHIFT) & KIND_MASK;
  const isAlone = !(properties & JOINS) && STAND_ALONE.has(kind);
  const shape = isAlone ? (kind << KIND_SHIFT) | (properties & (3 << 1)) : NEEDS_CARE;
  shapes[codePoint] = shape;
  return shape;
}

/** Returns whether the emulator's internals are as expected; if not, the emulator stays as it is. */
export function printRunsAtOnce(emulator: Terminal): boolean {
  const input = readingPartsOf(emulator);
  if (!input || emulator.unicode.activeVersion !== RUNNER_UNICODE_VERSION || !areRowsAsKnown(input))
    return false;
  const { _bufferService: size, _charsetService: charsets, _coreService: core } = input;
  const { _optionsService: options, _unicodeService: unicode, _parser: parser } = input;

  parser.setPrintHandler((data, start, end) => {
    const attributes = input._curAttrData;
    const { fg, bg } = attributes;
    if (
      bg & HAS_EXTENDED ||
      attributes.extended.urlId ||
      charsets.charset ||
      core.modes.insertMode ||
      !core.decPrivateModes.wraparound ||
      options.rawOptions.screenReaderMode
    ) {
      return input.print(data, start, end);
    }
    const { cols } = size;
    let next = start;
    while (next < end) {
      if (!((JOINS_THE_NEXT >> ((parser.precedingJoinState >> KIND_SHIFT) & KIND_MASK)) & 1)) {
        const buffer = input._activeBuffer;
        const cells = (buffer.lines.get(buffer.ybase + buffer.y) as Row)._data;
        const begun = next;
        let { x } = buffer;
        let at = x * CELL;
        let last = 0;
        // The output may begin in the middle of a wide character.
        const before = at - CELL;
        const isWideBefore = next === start && x > 0 && (cells[before] as number) >> WIDTH_SHIFT === 2;
        for (; next < end; next++) {
          const codePoint = data[next] as number;
          const shape = shapeOf(codePoint, unicode);
          if (shape === NEEDS_CARE) break;
          const width = (shape >> 1) & 3;
          if (x + width > cols) break;
          cells[at] = codePoint | (width << WIDTH_SHIFT);
          cells[at + 1] = fg;
          cells[at + 2] = bg;
          at += CELL;
          if (width === 2) {
            cells[at] = 0;
            cells[at + 1] = fg;
            cells[at + 2] = bg;
            at += CELL;
          }
          x += width;
          last = shape;
        }
        if (next > begun) {
          if (isWideBefore) {
            cells[before] = EMPTY;
            cells[before + 1] = fg;
            cells[before + 2] = bg;
          }
          // Or it may end there.
          if (x < cols && cells[at] === 0) {
            cells[at] = EMPTY;
            cells[at + 1] = fg;
            cells[at + 2] = bg;
          }
          buffer.x = x;
          parser.precedingJoinState = last;
          input._dirtyRowTracker.markDirty(buffer.y);
          if (next === end) return;
        }
      }
      // With the character after it, which it may join.
      const careful = next++;
      while (next < end && shapeOf(data[next - 1] as number, unicode) === NEEDS_CARE) next++;
      input.print(data, careful, next);
    }
  });
  return true;
}

/** A character that the emulator writes into a row lies as it would be written here. */
function areRowsAsKnown({ _activeBuffer: buffer, _curAttrData: { extended } }: ReadingParts): boolean {
  const row = buffer.lines.get(0)?.clone();
  const [codePoint, width] = [0x1f680, 2];
  row?.setCellFromCodepoint(1, codePoint, width, { fg: 7, bg: 11, extended });
  return String(row?._data?.subarray(CELL, 2 * CELL)) === String([codePoint | (width << WIDTH_SHIFT), 7, 11]);
}
