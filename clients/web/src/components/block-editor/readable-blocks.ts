// Converts documents to blocks that the editor can show. It rejects a whole document if a single block has an unknown type, for
// example from another version or from a program that creates tickets.

import { BlockNoteEditor, blockToNode, nodeToBlock, type PartialBlock } from '@blocknote/core';
import { withIds } from '@corvantile/state/blocks/merge-documents.ts';
import { isTangled } from '@/lib/text-layout/text-boxes.ts';
import { flattenDocumentAst, isForeignText, parseInitialContent } from './document-text.ts';
import { readMarkdown } from './read-markdown.ts';

type Schema = Pick<BlockNoteEditor, 'pmSchema' | 'schema'>;

const MOST_PARAGRAPHS = 1000;

/** The blocks to show for a stored text. Undefined if it is empty. */
export function readableBlocks(editor: Schema, text: string | null | undefined): PartialBlock[] | undefined {
  if (isForeignText(text)) {
    const blocks = isTangled(text) ? undefined : readMarkdown(text);
    return withIds(blocks ?? asTyped(text)) as PartialBlock[];
  }
  return parseInitialContent(text)?.map((block) => (isKnown(editor, block) ? block : asParagraph(block)));
}

/** The blocks as an editor has them, with the properties that it adds: only so can versions be compared. */
export function documentOf(text: string): BlockNoteEditor['document'] {
  const { pmSchema, schema } = BlockNoteEditor.create();
  const blocks = readableBlocks({ pmSchema, schema }, text) ?? [];
  return blocks.map((block) => nodeToBlock(blockToNode(block, pmSchema, schema.styleSchema), pmSchema));
}

function asTyped(text: string): PartialBlock[] {
  const lines = text.split(/\r\n?|\n/);
  if (lines.length > MOST_PARAGRAPHS) return [{ type: 'codeBlock', content: lines.join('\n') }];
  return lines.map((line) => ({ type: 'paragraph', content: line }));
}

function isKnown({ pmSchema, schema }: Schema, block: PartialBlock): boolean {
  if (typeof block !== 'object' || block === null) return false;
  try {
    blockToNode(block, pmSchema, schema.styleSchema).check();
    return true;
  } catch {
    return false;
  }
}

/** Shows an unknown block as a paragraph with its text. */
function asParagraph(block: unknown): PartialBlock {
  const { id, content = block } = Object(block);
  const words = typeof content === 'string' ? content : flattenDocumentAst([block]);
  return { ...(typeof id === 'string' && { id }), type: 'paragraph', content: words };
}
