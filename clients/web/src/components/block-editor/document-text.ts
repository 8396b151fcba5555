// Rich-text documents are stored as JSON text: the editor's list of blocks.

import type { PartialBlock } from '@blocknote/core';
import { shallowBlocks } from '@corvantile/state/messages/shallow-blocks.ts';

const WIDE_CELL = /"(?:col|row)span":(?!\s*1\s*[,}])/;
const MOST_SPANNED = 500;

/** A table cell may claim millions of columns, and the editor would draw each. */
function narrowCells(): (key: string, value: unknown) => unknown {
  let left = MOST_SPANNED;
  return (key, value) => {
    if (typeof value !== 'number' || (key !== 'colspan' && key !== 'rowspan')) return value;
    const span = Math.max(1, Math.min(value, left));
    left -= span - 1;
    return span;
  };
}

/** Parses the list of blocks. Undefined if the text is missing, no JSON, no list, or an empty list. */
export function parseInitialContent(text: string | null | undefined): PartialBlock[] | undefined {
  if (!text) return undefined;
  try {
    const blocks: unknown = JSON.parse(text, WIDE_CELL.test(text) ? narrowCells() : undefined);
    return Array.isArray(blocks) && blocks.length > 0 ? shallowBlocks(blocks) : undefined;
  } catch {
    return undefined;
  }
}

const textOfBlock = new WeakMap<object, string>();

/**
 * The JSON text of a document. The editor keeps the object of an unchanged block, so after a key press only one block has to be
 * serialized again.
 */
export function documentText(blocks: readonly object[]): string {
  const texts = blocks.map((block) => {
    const text = textOfBlock.get(block) ?? JSON.stringify(block);
    textOfBlock.set(block, text);
    return text;
  });
  return `[${texts.join(',')}]`;
}

/** Whether a text was written without the editor, such as Markdown by an agent. */
export function isForeignText(text: string | null | undefined): text is string {
  if (!text?.trim()) return false;
  try {
    const value: unknown = JSON.parse(text);
    return !Array.isArray(value) && value !== null;
  } catch {
    return true;
  }
}

/** The plain text of a document in one line, for search and previews. */
export function flattenDocumentAst(document: unknown): string {
  const pieces: string[] = [];
  // Without recursion, since a document of another user may be nested thousands of levels deep.
  const waiting: unknown[] = Array.isArray(document) ? [document] : [];
  while (waiting.length > 0) {
    const part = waiting.pop();
    if (Array.isArray(part)) {
      for (const node of part.toReversed()) if (!Array.isArray(node)) waiting.push(node);
    } else if (typeof part === 'object' && part !== null) {
      const { text, content, children } = part as Record<string, unknown>;
      if (typeof text === 'string') pieces.push(text);
      for (const inner of [children, content]) if (Array.isArray(inner)) waiting.push(inner);
    }
  }
  return pieces.join('').trim();
}

const MARKS: Readonly<Record<string, string>> = {
  bulletListItem: '- ',
  numberedListItem: '1. ',
  checkListItem: '[ ] ',
  quote: '> ',
};

/** The document as plain text with Markdown marks, one line for each block. For prompts and for copying. */
export function documentAsPlainText(text: string | null | undefined): string {
  if (isForeignText(text)) return text.trim();
  const lines = (blocks: unknown, indent: string): string[] => {
    if (!Array.isArray(blocks)) return [];
    return blocks.flatMap((block) => {
      const { type, content, children, props } = Object(block);
      const mark = type === 'heading' ? `${'#'.repeat(props?.level ?? 1)} ` : (MARKS[type] ?? '');
      const rows = content?.rows?.map(({ cells }: { cells: unknown[] }) =>
        cells
          .map((cell) => flattenDocumentAst([typeof cell === 'string' ? { text: cell } : cell]))
          .join(' | '),
      );
      const words = typeof content === 'string' ? content : flattenDocumentAst(content);
      return [...(rows ?? [indent + mark + words]), ...lines(children, `${indent}  `)];
    });
  };
  return lines(parseInitialContent(text), '').join('\n').trim();
}
