// @vitest-environment jsdom
import { BlockNoteEditor } from '@blocknote/core';
import { expect, it } from 'vitest';
import { documentText, flattenDocumentAst } from './document-text.ts';
import { mergeDocumentTexts, setForeignTextReader } from './document-versions.ts';
import { readableBlocks } from './readable-blocks.ts';
import { replaceDocument } from './replace-document.ts';

const paragraph = (text: string) => ({ type: 'paragraph' as const, content: text });

const nested = (levels: number): object =>
  levels === 0 ? paragraph('end') : { ...paragraph('a'), children: [nested(levels - 1)] };

it.each([
  ['Markdown that an agent wrote', '## Why\n\nIt **breaks**', ['heading Why', 'paragraph It breaks']],
  ['a number', '42', ['paragraph 42']],
  ['half of a document', '[{"type":"para', ['paragraph [{"type":"para']],
  [
    'a block of another version between known ones',
    JSON.stringify([
      paragraph('before'),
      { type: 'poll', content: [{ type: 'text', text: 'Tea?', styles: {} }] },
      { type: 'paragraph', content: [{ type: 'text', text: 'after', styles: { glow: true } }] },
    ]),
    ['paragraph before', 'paragraph Tea?', 'paragraph after'],
  ],
  [
    'what an agent wrote in short',
    JSON.stringify([{ type: 'poll', content: 'Tea?' }, 'loose']),
    ['paragraph Tea?', 'paragraph loose'],
  ],
  [
    'quotes in quotes by the thousand',
    `${'>'.repeat(24_000)} a\n- b`,
    [`paragraph ${'>'.repeat(24_000)} a`, 'paragraph - b'],
  ],
  ['blocks in blocks by the thousand', JSON.stringify([nested(2000)]), [`paragraph ${'a'.repeat(2000)}end`]],
  ['nothing', '', undefined],
  ['an empty document', '[]', undefined],
])('shows the words of %s', (_what, text, expected) => {
  const blocks = readableBlocks(BlockNoteEditor.create(), text);
  const shown = blocks && BlockNoteEditor.create({ initialContent: blocks }).document;
  expect(shown?.map((block) => `${block.type} ${flattenDocumentAst([block])}`)).toEqual(expected);
});

it('takes in another person’s version without touching the blocks that say the same', () => {
  const editor = BlockNoteEditor.create({ initialContent: ['a', 'b', 'c'].map(paragraph) });
  const before = editor.document;
  const [a, b, c] = before;
  replaceDocument(editor, [a!, { id: b!.id, ...paragraph('B') }, paragraph('new'), c!]);
  expect(flattenDocumentAst(editor.document)).toBe('aBnewc');
  // A block is the same object as long as its part of the document is.
  expect(editor.document.map((block) => before.includes(block))).toEqual([true, false, false, true]);
});

it('keeps the caret in the words between which it stands', () => {
  const editor = BlockNoteEditor.create({ initialContent: ['tide tables', 'b'].map(paragraph) });
  editor.mount(document.createElement('div'));
  const [tides, b] = editor.document;
  editor.setTextCursorPosition(tides!, 'end');
  replaceDocument(editor, [paragraph('new'), { id: tides!.id, ...paragraph('all tide tables') }, b!]);
  const { $anchor } = editor.prosemirrorState.selection;
  expect([$anchor.parent.textContent, $anchor.parentOffset]).toEqual(['all tide tables', 15]);
  // It looks at its page once more in a moment, when there may be none.
  editor.unmount();
});

it('joins what two people and an agent write at once in a text that began as Markdown', () => {
  setForeignTextReader((text) => readableBlocks(BlockNoteEditor.create(), text) ?? []);
  const markdown = '# Goal\n\nFirst.\n\n- one\n  - inner\n\nLast.';
  const written = (index: number, content: string) => {
    const editor = BlockNoteEditor.create({
      initialContent: readableBlocks(BlockNoteEditor.create(), markdown)!,
    });
    editor.updateBlock(editor.document[index]!, { content });
    return documentText(editor.document);
  };
  const wordsOf = (text: string) => (JSON.parse(text) as object[]).map((part) => flattenDocumentAst([part]));
  const together = mergeDocumentTexts(markdown, written(1, 'First, mine.'), written(3, 'Last, theirs.'));
  expect(wordsOf(together)).toEqual(['Goal', 'First, mine.', 'oneinner', 'Last, theirs.']);
  const rewritten = markdown.replace('# Goal', '# Aim');
  const kept = mergeDocumentTexts(markdown, written(1, 'First, mine.'), rewritten);
  expect(wordsOf(kept)).toEqual(['Aim', 'First, mine.', 'oneinner', 'Last.']);
});
