// The text in which a rich-text document is stored and handed around: the JSON of the editor's list of blocks.

import type { PartialBlock } from '@blocknote/core';
import { shallowBlocks } from '@corvantile/state/messages/shallow-blocks.ts';

/** The list of blocks, or nothing when the text holds none: missing, no JSON, no list, or an empty one. */
export function parseInitialContent(text: string | null | undefined): PartialBlock[] | undefined {
  if (!text) return undefined;
  try {
    const blocks: unknown = JSON.parse(text);
    return Array.isArray(blocks) && blocks.length > 0 ? shallowBlocks(blocks) : undefined;
  } catch {
    return undefined;
  }
}

const textOfBlock = new WeakMap<object, string>();

/**
 * The text of a document. The editor keeps the object of a block that did not change, so a key in a long document costs
 * one block, not all.
 */
export function documentText(blocks: readonly object[]): string {
  const texts = blocks.map((block) => {
    const text = textOfBlock.get(block) ?? JSON.stringify(block);
    textOfBlock.set(block, text);
    return text;
  });
  return `[${texts.join(',')}]`;
}

/** Text that people or agents wrote without the editor, such as Markdown: to be shown as it reads, not dropped. */
export function isForeignText(text: string | null | undefined): text is string {
  if (!text?.trim()) return false;
  try {
    const value: unknown = JSON.parse(text);
    return !Array.isArray(value) && value !== null;
  } catch {
    return true;
  }
}

/** The document's words, one after the other, for search and previews. */
export function flattenDocumentAst(document: unknown): string {
  const pieces: string[] = [];
  // Not by recursion: anybody may have nested it by the thousand.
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

/** The document as one would type it without the editor, a line for each block: for prompts, and to copy. */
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
