// Converts documents to blocks that the editor can show. It rejects a whole document if a single block has an unknown type, for
// example from another version or from a program that creates tickets.

import { type BlockNoteEditor, blockToNode, type PartialBlock } from '@blocknote/core';
import { isDeepMarkdown, MOST_CELLS_TO_EDIT } from '@corvantile/host-contract/deep-markdown.ts';
import { withIds } from '@corvantile/state/blocks/merge-documents.ts';
import { flattenDocumentAst, isForeignText, parseInitialContent } from './document-text.ts';
import { readMarkdown } from './read-markdown.ts';

type Schema = Pick<BlockNoteEditor, 'pmSchema' | 'schema' | 'tryParseMarkdownToBlocks'>;

/** The blocks to show for a stored text. Undefined if it is empty. */
export function readableBlocks(editor: Schema, text: string | null | undefined): PartialBlock[] | undefined {
  if (isForeignText(text)) {
    const blocks = isDeepMarkdown(text, MOST_CELLS_TO_EDIT) ? linesOf(text) : readMarkdown(editor, text);
    return withIds(withoutIds(blocks)) as PartialBlock[];
  }
  return parseInitialContent(text)?.map((block) => (isKnown(editor, block) ? block : asParagraph(block)));
}

const linesOf = (text: string): PartialBlock[] =>
  text.split(/\r\n?|\n/).map((line) => ({ type: 'paragraph', content: line }));

/** The editor creates new ids each time it converts Markdown. With those, merging the edits of two users would duplicate the text. */
function withoutIds(blocks: readonly PartialBlock[]): PartialBlock[] {
  return blocks.map(({ id: _id, ...block }) => ({ ...block, children: withoutIds(block.children ?? []) }));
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
