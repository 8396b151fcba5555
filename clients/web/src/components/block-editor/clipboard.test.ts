// @vitest-environment jsdom
import { BlockNoteEditor, type PartialBlock } from '@blocknote/core';
import { expect, it, vi } from 'vitest';
import { clipboardProps, pasteHandler } from './clipboard.ts';
import { writeBelowFile } from './selected-file.ts';

// The simulated page has no clipboard.
vi.stubGlobal('ClipboardEvent', Event);

/**
 * Holds one text per MIME type, with the members of a DataTransfer that these tests need.
 */
class Clipboard extends Map<string, string> {
  get types() {
    return [...this.keys()];
  }
  /**
   * A missing type gives an empty string, as in a browser, where the map alone would give
   * undefined.
   */
  getData = (type: string) => this.get(type) ?? '';
  setData = (type: string, text: string) => void this.set(type, text);
  clearData = () => this.clear();
}

/**
 * Mounts an editor with the clipboard handlers under test. The caller has to unmount it at the
 * end.
 */
function open(initialContent: PartialBlock[]) {
  const editor = BlockNoteEditor.create({
    initialContent,
    pasteHandler,
    _tiptapOptions: {
      editorProps: { ...clipboardProps, handleKeyDown: writeBelowFile },
      enablePasteRules: ['link'],
    },
  });
  editor.mount(document.body.appendChild(document.createElement('div')));
  const send = (type: string, clipboardData: Clipboard) => {
    // The data is attached by hand because a plain Event has no `clipboardData`.
    const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), { clipboardData });
    editor.prosemirrorView.dom.dispatchEvent(event);
    // Returned so that a test can read what a copy wrote, or hand it straight to a paste.
    return clipboardData;
  };
  return { editor, send };
}

/**
 * One string per top-level block, with the type in front unless it is a paragraph. The content
 * must be a list of inline parts, so this doesn't work for tables.
 */
const textsOf = (editor: BlockNoteEditor) =>
  editor.document.map(({ type, content }) => {
    const words = (content as { text?: string }[]).map(({ text }) => text).join('');
    return type === 'paragraph' ? words : `${type}: ${words}`;
  });

/**
 * Markdown or HTML parsing would change these lines: underscores, asterisks, backticks, a tag,
 * backslashes, indentation and an empty line.
 */
const code = [
  'def __init__(self):',
  '\tarea = 2*3*4  # **no** `mark`',
  '',
  '    List<String> x = C:\\_x\\*.txt',
];
/**
 * Its only text is "a", so a paste that used the HTML instead of the plain text would fail the
 * comparison.
 */
const coloured =
  '<meta charset="utf-8"><div style="white-space: pre"><div><span style="color: red">a</span></div></div>';

// The expected blocks show which format has to win. Code stays one paragraph per line, even with
// HTML beside it, while real headings and preformatted blocks come from the HTML. A single cell
// becomes plain text, without a table or an empty line after it.
it.each([
  ['from a terminal', [['text/plain', code.join('\n')]], code],
  [
    'from a code editor',
    [
      ['vscode-editor-data', '{"mode":"py"}'],
      ['text/plain', code.join('\r\n')],
    ],
    code,
  ],
  [
    'from code in a web page',
    [
      ['text/plain', code.join('\n')],
      ['text/html', coloured],
    ],
    code,
  ],
  [
    'with preformatted lines',
    [
      ['text/plain', 'Why\n  a\n\tb'],
      ['text/html', '<p>Why</p><pre>  a\n\tb</pre>'],
    ],
    ['Why', 'codeBlock:   a\n\tb'],
  ],
  [
    'with formatting',
    [
      ['text/plain', 'Why\nIt 2*3*4'],
      ['text/html', '<h2>Why</h2><p>It <b>2*3*4</b></p>'],
    ],
    ['heading: Why', 'It 2*3*4'],
  ],
  [
    'from one cell of a spreadsheet',
    [
      ['text/plain', '12.5\r\n'],
      ['text/html', '<table><tr><td>12.5</td></tr></table>'],
    ],
    ['12.5'],
  ],
])('keeps every character of a text %s', (_where, data, expected) => {
  const { editor, send } = open([{ type: 'paragraph' }]);
  send('paste', new Clipboard(data as [string, string][]));
  expect(textsOf(editor)).toEqual(expected);
  editor.unmount();
});

it('pastes cells into a table, and leaves them when the user types on', () => {
  const row = { cells: ['', ''] };
  const { editor, send } = open([{ type: 'table', content: { type: 'tableContent', rows: [row] } }]);
  send('paste', new Clipboard([['text/html', '<table><tr><td>a</td><td>b</td></tr></table>']]));
  // Typing must neither replace the pasted cells nor start in the first one: "c" lands behind "b".
  editor.insertInlineContent('c');
  expect([...editor.prosemirrorView.dom.querySelectorAll('td')].map((cell) => cell.textContent)).toEqual([
    'a',
    'bc',
  ]);
  editor.unmount();
});

it('pastes cells below the line that the user has written', () => {
  const { editor, send } = open([{ type: 'paragraph', content: 'Tides:' }]);
  editor.setTextCursorPosition(editor.document[0]!, 'end');
  send('paste', new Clipboard([['text/html', '<table><tr><td>a</td><td>b</td></tr></table>']]));
  // Arrays must match in length, so an extra empty line would fail, as would a table nested under
  // the paragraph. The `{}` accepts the second cell whatever it holds.
  expect(editor.document).toMatchObject([
    { content: [{ text: 'Tides:' }], children: [] },
    { type: 'table', content: { rows: [{ cells: [{ content: [{ text: 'a' }] }, {}] }] } },
  ]);
  editor.unmount();
});

it('pastes into a line, and copies as plain text what has no formatting', () => {
  const { editor, send } = open([{ type: 'bulletListItem', content: 'run  now' }]);
  const select = (from: number, to: number) => editor._tiptapEditor.commands.setTextSelection({ from, to });
  // The text starts at position 3, inside three nested nodes, so 7 is behind "run " and between
  // the two spaces. The pasted text has 8 characters, which makes 7 to 15 the range to copy.
  select(7, 7);
  send('paste', new Clipboard([['text/plain', 'a_b_ <c>']]));
  expect(textsOf(editor)).toEqual(['bulletListItem: run a_b_ <c> now']);
  select(7, 15);
  expect(send('copy', new Clipboard()).getData('text/plain')).toBe('a_b_ <c>');
  editor.replaceBlocks(
    editor.document,
    code.map((content) => ({ content })),
  );
  editor._tiptapEditor.commands.selectAll();
  // Paragraphs without formatting are joined by single line breaks, and nothing is escaped. With a
  // heading among them, the copy below is Markdown, with its "#" and an empty line between blocks.
  expect(send('copy', new Clipboard()).getData('text/plain')).toBe(code.join('\n'));
  editor.replaceBlocks(editor.document, [{ type: 'heading', content: 'Why' }, { content: 'text' }]);
  editor._tiptapEditor.commands.selectAll();
  expect(send('copy', new Clipboard()).getData('text/plain')).toBe('# Why\n\ntext');
  editor.unmount();
});

it('copies a table that stands alone, with the line breaks in its cells', () => {
  const content = {
    type: 'tableContent' as const,
    headerRows: 1,
    rows: [{ cells: ['a', 'b'] }, { cells: ['1', '2\n3\n4'] }],
  };
  const { editor, send } = open([{ type: 'table', content }]);
  const cells = editor._tiptapEditor.$node('table')!;
  // As Ctrl+A does.
  editor._tiptapEditor.commands.setTextSelection({ from: cells.from + 2, to: cells.to - 4 });
  // A line break inside a cell would end the Markdown row, so it is written as `<br>`. The pattern
  // leaves the padding open, but allows nothing before or after the table.
  expect(send('copy', new Clipboard()).getData('text/plain')).toMatch(
    /^\| a +\| b +\|\n.*\n\| 1 +\| 2<br>3<br>4 +\|$/,
  );
  editor.unmount();
});

it('keeps a selected picture when the user pastes or types on', () => {
  const { editor, send } = open([{ type: 'image' }]);
  const picture = editor.document[0]!;
  // Checks that the picture is still first and unchanged, then returns the blocks below it. Each
  // step adds its block directly under the picture, so the newest is at index 0.
  const belowPicture = () => {
    const [first, ...lines] = editor.document;
    expect(first).toEqual(picture);
    return lines;
  };
  editor.setTextCursorPosition(picture);
  send('paste', new Clipboard([['text/plain', 'The login']]));
  expect(belowPicture()[0]).toMatchObject({ content: [{ text: 'The login' }] });

  editor.setTextCursorPosition(picture);
  // A simulated key press inserts no text itself. It lets `writeBelowFile` move the caret off the
  // picture, which the insertion would otherwise replace.
  editor.prosemirrorView.dom.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  editor.insertInlineContent('a');
  expect(belowPicture()[0]).toMatchObject({ content: [{ text: 'a' }] });

  editor.setTextCursorPosition(picture);
  // Copies the selected picture and pastes it while it is still selected: the copy has to go
  // below, not in its place.
  send('paste', send('copy', new Clipboard()));
  expect(belowPicture()[0]).toMatchObject({ type: 'image' });
  editor.unmount();
});
