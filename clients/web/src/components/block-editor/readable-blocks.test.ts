// @vitest-environment jsdom
import { BlockNoteEditor } from '@blocknote/core';
import { expect, it } from 'vitest';
import { documentText, flattenDocumentAst, parseInitialContent } from './document-text.ts';
import { isSameText, mergeDocumentTexts, setForeignTextReader } from './document-versions.ts';
import { documentOf, readableBlocks } from './readable-blocks.ts';
import { replaceDocument } from './replace-document.ts';

/**
 * Checks the way of a document from stored text into the editor and back. readableBlocks turns
 * texts of many kinds into blocks that an editor can open, replaceDocument brings another user's
 * version into an open editor, and mergeDocumentTexts joins versions that were changed apart.
 * Results are mostly reduced to their words with flattenDocumentAst before they are compared. The
 * tests of undo and of the caret mount their editor on a detached element and unmount it at the
 * end.
 */
const paragraph = (text: string) => ({ type: 'paragraph' as const, content: text });

/**
 * Each level is a block "a" whose only child is the next level, so nested(2) reads "aaend" when
 * flattened.
 */
const nested = (levels: number): object =>
  levels === 0 ? paragraph('end') : { ...paragraph('a'), children: [nested(levels - 1)] };

it.each([
  ['Markdown that an agent wrote', '## Why\n\nIt **breaks**', ['heading Why', 'paragraph It breaks']],
  [
    'placeholders, types and tags',
    'GET /users/<id>/orders gives<br>Map<String, `List<T>`>\n\n<details> <!-- a --> [see](<https://a.example/x y>) a < b',
    [
      'paragraph GET /users/<id>/orders gives<br>Map<String, List<T>>',
      'paragraph <details> <!-- a --> see a < b',
    ],
  ],
  [
    'pictures beside text, and none in code',
    'Look:\n![a](https://a.example/1.png) ![b](https://a.example/2.png)\nor ![c](https://a.example/3.png "C")\n\n[![d](x)](https://a.example) `![e](f)`\n```\n![g](h)\n```',
    ['paragraph Look:', 'image ', 'image ', 'paragraph or c', 'paragraph d ![e](f)', 'codeBlock ![g](h)'],
  ],
  [
    'answers by number',
    '2. yes\n5. no\n6. yes',
    ['numberedListItem yes', 'paragraph 5. no', 'numberedListItem yes'],
  ],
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
    'an incomplete document of an agent',
    JSON.stringify([{ type: 'poll', content: 'Tea?' }, 'loose']),
    ['paragraph Tea?', 'paragraph loose'],
  ],
  [
    'thousands of nested quotes',
    `${'>'.repeat(24_000)} a\n- b`,
    [`paragraph ${'>'.repeat(24_000)} a`, 'paragraph - b'],
  ],
  ['thousands of nested blocks', JSON.stringify([nested(2000)]), [`paragraph ${'a'.repeat(2000)}end`]],
  ['nothing', '', undefined],
  ['an empty document', '[]', undefined],
])('shows the words of %s', (_what, text, expected) => {
  const blocks = readableBlocks(BlockNoteEditor.create(), text);
  // A second editor opens the blocks, which shows that they fit its schema and not only that they
  // were produced. Undefined skips this step and is compared as it is.
  const shown = blocks && BlockNoteEditor.create({ initialContent: blocks }).document;
  // Only top-level blocks are listed, with the words of their children joined on. An image has its
  // URL and name in its props, which are not flattened, hence "image " with nothing behind the
  // space.
  expect(shown?.map((block) => `${block.type} ${flattenDocumentAst([block])}`)).toEqual(expected);
});

it('limits the columns that the cells of a table claim, and keeps merged ones', () => {
  const spansOf = (...spans: number[]) => {
    const cells = spans.map((colspan) => ({ type: 'tableCell', props: { colspan } }));
    // The spans have to pass through JSON text, since they are narrowed while it is parsed.
    const [block] = parseInitialContent(JSON.stringify([{ type: 'table', content: { rows: [{ cells }] } }]))!;
    return (block!.content as unknown as { rows: [{ cells: typeof cells }] }).rows[0].cells.map(
      ({ props }) => props.colspan,
    );
  };
  expect(spansOf(1, 3, 2)).toEqual([1, 3, 2]);
  // The allowance of 500 is shared by all cells in their order. 400 uses 399 of it and leaves 101,
  // the second cell gets these 101 and leaves 1, and so the third is cut from 99 to 1.
  expect(spansOf(400, 1e9, 99)).toEqual([400, 101, 1]);
});

it('shows another user’s version without replacing equal blocks', () => {
  const editor = BlockNoteEditor.create({ initialContent: ['a', 'b', 'c'].map(paragraph) });
  const before = editor.document;
  const [a, b, c] = before;
  // The first and last blocks go back as the same objects, the second keeps its id but has other
  // words, and the one without an id is new.
  replaceDocument(editor, [a!, { id: b!.id, ...paragraph('B') }, paragraph('new'), c!]);
  expect(flattenDocumentAst(editor.document)).toBe('aBnewc');
  // The editor keeps the object of a block that was not replaced.
  expect(editor.document.map((block) => before.includes(block))).toEqual([true, false, false, true]);
});

it('leaves words of another user in place when the user undoes what they stand in', () => {
  const editor = BlockNoteEditor.create({ initialContent: [{ id: 'a', ...paragraph('Tides: ') }] });
  editor.mount(document.createElement('div'));
  editor.setTextCursorPosition('a', 'end');
  editor.insertInlineContent('six and noon');
  editor.insertBlocks([{ id: 'b' }], 'a', 'after');
  // The other user has written into both things that the undo steps below would take back: "nine"
  // between the words just typed, and a text in the block that was inserted empty.
  const theirs = [
    { id: 'a', ...paragraph('Tides: six, nine and noon') },
    { id: 'b', ...paragraph('Low on Sunday') },
  ];
  replaceDocument(editor, theirs);
  editor.undo();
  editor.undo();
  // Undo must remove neither the words of the other user nor the block that holds them, so both
  // blocks still read as in their version.
  expect(editor.document.slice(0, 2)).toMatchObject(
    theirs.map(({ content }) => ({ content: [{ text: content }] })),
  );
  editor.unmount();
});

/**
 * The fixed id makes the tables before and after two versions of one block.
 */
const table = (...rows: string[][]) => ({
  id: 't',
  type: 'table' as const,
  content: { type: 'tableContent' as const, rows: rows.map((cells) => ({ cells })) },
});

it.each([
  [
    'when words come in before it',
    [
      { id: 'a', ...paragraph('tide| tables') },
      { id: 'b', ...paragraph('b') },
    ],
    [paragraph('new'), { id: 'a', ...paragraph('all tide tables') }, { id: 'b', ...paragraph('b') }],
    'all tide| tables',
  ],
  [
    'when others press Enter above them, which gives their line another id',
    [{ id: 'a', ...paragraph('|tide tables') }],
    [
      { id: 'a', ...paragraph('') },
      { id: 'x', ...paragraph('tide tables today') },
    ],
    '|tide tables today',
  ],
  ['in an empty cell of a table', [table(['a', 'b'], ['c', '|'])], [table(['a', 'new'], ['c', ''])], '|'],
  [
    'in a table that has a row more since',
    [table(['a', 'b'], ['c', 'dee|p'])],
    [table(['a', 'b'], ['', ''], ['c', 'deep'])],
    'dee|p',
  ],
  [
    'and the selection around the same words when others write beside them',
    [{ id: 'a', ...paragraph('the |tide| tables') }],
    [{ id: 'a', ...paragraph('the new tide and moon tables') }],
    'the new |tide| and moon tables',
  ],
])('keeps the caret in the words between which it stands %s', (_when, before, after, expected) => {
  const editor = BlockNoteEditor.create({ initialContent: before });
  editor.mount(document.createElement('div'));
  const { view } = editor._tiptapEditor;
  const ends: number[] = [];
  view.state.doc.descendants(({ text = '' }, position) => {
    // One mark stands for a caret, two for the ends of a selection. Each position is reduced by
    // the number of marks before it, which will be gone by then: in "the |tide| tables" the marks
    // at 4 and 9 give offsets 4 and 8, right around "tide".
    for (const { index } of text.matchAll(/\|/g)) ends.push(position + index - ends.length);
  });
  // The marks must go from first to last, because each position counts on the earlier ones being
  // deleted.
  for (const end of ends) view.dispatch(view.state.tr.delete(end, end + 1));
  // With a single mark both ends are the same position, which gives a caret.
  editor._tiptapEditor.commands.setTextSelection({ from: ends[0]!, to: ends.at(-1)! });
  replaceDocument(editor, after);
  const { $from, $to, empty } = editor.prosemirrorState.selection;
  const text = $from.parent.textContent;
  const selected = text.slice($from.parentOffset, $to.parentOffset);
  // Writes the marks back into the text around the selection, so that the result can be compared
  // with the notation of the cases. This needs both ends in the same text block.
  const marked = empty ? '|' : `|${selected}|`;
  expect(text.slice(0, $from.parentOffset) + marked + text.slice($to.parentOffset)).toBe(expected);
  // The editor accesses the page again a moment later, when the test environment may be gone.
  editor.unmount();
});

it('merges simultaneous changes of two users and an agent in a text that was Markdown', () => {
  // Without a reader, Markdown counts as a document with no parts, and the merge would return the
  // user's own text as soon as the other version is Markdown.
  setForeignTextReader(documentOf);
  const markdown = '# Goal\n\nFirst.\n\n- one\n  - inner\n\nLast.';
  // Opens the Markdown in a fresh editor, as each user would, and rewrites one top-level block.
  // The indexes are 0 for the heading, 1 for "First.", 2 for the list item with its nested one,
  // and 3 for "Last.".
  const written = (index: number, content: string) => {
    const editor = BlockNoteEditor.create({
      initialContent: readableBlocks(BlockNoteEditor.create(), markdown)!,
    });
    editor.updateBlock(editor.document[index]!, { content });
    return documentText(editor.document);
  };
  // Writing the same words again changes only the format, from Markdown to JSON, and that is no
  // difference in content.
  expect(isSameText(markdown, written(1, 'First.'))).toBe(true);
  const wordsOf = (text: string) => (JSON.parse(text) as object[]).map((part) => flattenDocumentAst([part]));
  const together = mergeDocumentTexts(markdown, written(1, 'First, mine.'), written(3, 'Last, theirs.'));
  expect(wordsOf(together)).toEqual(['Goal', 'First, mine.', 'oneinner', 'Last, theirs.']);
  // Here the other version is itself Markdown with a new heading. The merge has to take that
  // heading and still keep the paragraph that the user changed.
  const rewritten = markdown.replace('# Goal', '# Aim');
  const kept = mergeDocumentTexts(markdown, written(1, 'First, mine.'), rewritten);
  expect(wordsOf(kept)).toEqual(['Aim', 'First, mine.', 'oneinner', 'Last.']);
});
