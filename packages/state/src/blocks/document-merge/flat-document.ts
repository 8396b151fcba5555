// A document as one flat text: where a line begins stands a character of its own, then come its words. So pressing
// Enter, joining lines and nesting them add or remove a single character, and change no word.

import { isJsonObject } from '../../messages/json-text.ts';
import { sameRecord } from '../../records/same-record.ts';
import { type DocumentPart, type Fields, type Parts, partsBelow } from './document-part.ts';

/** Where a line begins. */
export const LINE_START = '\0';
/** Stands for something other than text: a table, say, or something between words. */
const NO_TEXT = '\ufffc';

/** How a piece of text is marked, and the link in which it stands. */
export type Look = Fields;

export interface Piece {
  text: string;
  look: Look;
}

/** A part without what is nested in it. */
export interface Line {
  /** Identifies the line while versions are compared. */
  id: string;
  part: DocumentPart;
  /** The line in which it is nested. */
  parent: Line | undefined;
  pieces: readonly Piece[];
}

/** For a table, a picture and the like, which are merged as a whole. */
const WHOLE: readonly Piece[] = [{ text: NO_TEXT, look: { isWhole: true } }];

export const holdsText = ({ content }: DocumentPart) => Array.isArray(content) || typeof content === 'string';

export function linesOf(parts: Parts): Line[] {
  const lines: Line[] = [];
  const add = (part: DocumentPart, parent: Line | undefined) => {
    const line = {
      id: String(part.id),
      part,
      parent,
      pieces: holdsText(part) ? piecesOf(part.content) : WHOLE,
    };
    lines.push(line);
    for (const child of partsBelow(part)) add(child, line);
  };
  for (const part of parts) add(part, undefined);
  return lines;
}

/** The look of text that was stored as a plain string. */
export const PLAIN: Look = { type: 'text', styles: {} };

const clean = (text: string) => (text.includes(LINE_START) ? text.replaceAll(LINE_START, '\ufffd') : text);

function piecesOf(content: unknown, link?: Fields): Piece[] {
  if (typeof content === 'string')
    return content ? [{ text: clean(content), look: link ? { ...PLAIN, link } : PLAIN }] : [];
  if (!Array.isArray(content)) return [];
  return content.flatMap((piece: unknown) => {
    if (typeof piece === 'string') return piecesOf(piece, link);
    if (!isJsonObject(piece)) return [];
    const { text, content: inner, ...look } = piece;
    if (typeof text === 'string')
      return text ? [{ text: clean(text), look: link ? { ...look, link } : look }] : [];
    if (piece.type === 'link') return piecesOf(inner, look);
    return [{ text: NO_TEXT, look: { piece, ...(link && { link }) } }];
  });
}

/** The content of a line from its pieces. */
export function contentOf(pieces: readonly Piece[]): Fields[] {
  const content: Fields[] = [];
  let lastLink: unknown;
  for (const { text, look } of pieces) {
    const { link, piece, type, ...marks } = look;
    // In the order in which the editor writes it: texts that are the same are not sent again.
    const inline = isJsonObject(piece) ? piece : { ...(type !== undefined && { type }), text, ...marks };
    if (!isJsonObject(link)) content.push(inline);
    else if (sameRecord(link, lastLink)) (content.at(-1)!.content as Fields[]).push(inline);
    else content.push({ ...link, content: [inline] });
    lastLink = link;
  }
  return content;
}

/** A stretch of the flat text: a line's beginning, or text that looks the same. */
export interface Run {
  from: number;
  to: number;
  line: Line;
  look?: Look;
}

export interface FlatText {
  text: string;
  /** Where each line begins, in order. */
  starts: readonly { id: string; at: number }[];
}

export interface FlatDocument extends FlatText {
  runs: readonly Run[];
}

export function flatDocument(lines: readonly Line[]): FlatDocument {
  const runs: Run[] = [];
  const starts: { id: string; at: number }[] = [];
  const texts: string[] = [];
  let at = 0;
  for (const line of lines) {
    starts.push({ id: line.id, at });
    runs.push({ from: at, to: at + 1, line });
    texts.push(LINE_START);
    at += 1;
    for (const { text, look } of line.pieces) {
      runs.push({ from: at, to: at + text.length, line, look });
      texts.push(text);
      at += text.length;
    }
  }
  return { text: texts.join(''), starts, runs };
}

/** The run to which a character belongs. */
export function runAt({ runs }: FlatDocument, at: number): Run {
  let [low, high] = [0, runs.length - 1];
  while (low < high) {
    const middle = (low + high + 1) >> 1;
    if (runs[middle]!.from <= at) low = middle;
    else high = middle - 1;
  }
  return runs[low]!;
}
