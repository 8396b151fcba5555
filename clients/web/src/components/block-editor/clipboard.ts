// What the editor takes from the clipboard and puts there. Text without formatting keeps every character: code from a terminal
// is no Markdown, and a copied command has no line end that would run it in a shell.

import type { BlockNoteEditor } from '@blocknote/core';
import { Fragment, type Mark, Slice } from '@tiptap/pm/model';
import { type EditorState, NodeSelection, TextSelection } from '@tiptap/pm/state';
import { cellAround, inSameTable } from '@tiptap/pm/tables';
import type { EditorProps, EditorView } from '@tiptap/pm/view';
import { startLineAt } from './line-below.ts';
import { leaveSelectedCells } from './next-cell.ts';
import { readMarkdown } from './read-markdown.ts';
import { leaveSelectedFile } from './selected-file.ts';

interface Paste {
  event: ClipboardEvent;
  editor: Pick<BlockNoteEditor, 'pasteText' | 'pasteHTML' | 'blocksToFullHTML' | 'prosemirrorView'>;
  defaultPasteHandler: (how: {
    plainTextAsMarkdown: boolean;
    prioritizeMarkdownOverHTML: boolean;
  }) => boolean | undefined;
}

export function pasteHandler({ event, editor, defaultPasteHandler }: Paste): boolean | undefined {
  const data = event.clipboardData;
  leaveSelectedFile(editor.prosemirrorView);
  const html = data?.getData('text/html') ?? '';
  if (data && (isCode(data) || WIDE_CELL.test(html))) return editor.pasteText(data.getData('text/plain'));
  const isOwn = data?.types.includes('blocknote/html');
  if (data && !isOwn && isSingleCell(data)) return editor.pasteText(data.getData('text/plain').trim());
  const isInCode = editor.prosemirrorView.state.selection.$from.parent.type.spec.code;
  const markdown = !isOwn && !isInCode && data?.getData('text/markdown');
  if (markdown) {
    const blocks = readMarkdown(markdown);
    if (!blocks) return editor.pasteText(markdown);
    editor.pasteHTML(editor.blocksToFullHTML(blocks), true);
    return true;
  }
  if (html.includes('<pre') && !isOwn) {
    editor.pasteHTML(withCodeBlocks(html));
    return true;
  }
  const isPasted = defaultPasteHandler({ plainTextAsMarkdown: false, prioritizeMarkdownOverHTML: false });
  // It selects the cells that were pasted into a table.
  leaveSelectedCells(editor.prosemirrorView);
  return isPasted;
}

/** Whether it is one cell of a spreadsheet, which belongs into the line of the caret and not into a table of its own. */
function isSingleCell(data: DataTransfer): boolean {
  const cells = data.getData('text/html').match(/<t[dh]\b/gi);
  return cells?.length === 1 && /^.+$/.test(data.getData('text/plain').trim());
}

/** The editor keeps the white space of `<pre>` only where it has a `<code>`. */
function withCodeBlocks(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const block of body.querySelectorAll('pre:not(:has(code))')) {
    const code = document.createElement('code');
    code.append(...block.childNodes);
    block.append(code);
  }
  return body.innerHTML;
}

/** Its table would unfold to more cells than the editor can draw. */
const WIDE_CELL = /(?:col|row)span\s*=\s*["']?\d{4}/i;

const OTHER_TAG = /<(?!!|\/?(?:html|head|body|meta|div|span|br)\b)/i;
const KEPT_SPACES = /white-space(?:-collapse)?:\s*(?:pre|break-spaces)/i;

/**
 * Whether the text comes from a code editor or a terminal, also one in a web page. Their HTML only colours the text, and reading
 * it would lose line ends and indentation.
 */
function isCode(data: DataTransfer): boolean {
  if (data.types.includes('vscode-editor-data')) return true;
  const html = data.getData('text/html');
  return data.types.includes('text/plain') && KEPT_SPACES.test(html) && !OTHER_TAG.test(html);
}

/** More lines than this become one paragraph: as blocks of their own they would keep all windows busy for seconds. */
const MOST_PARAGRAPHS = 300;

/** Makes a paragraph of each line. The editor's own parser drops empty lines. */
const clipboardTextParser: EditorProps['clipboardTextParser'] = (text, context) => {
  const { blockGroup, blockContainer, paragraph, hardBreak } = context.doc.type.schema.nodes;
  const lines = text
    .split(/\r\n?|\n/)
    .map((line) => (line ? [context.doc.type.schema.text(line, context.marks())] : []));
  const isLong = lines.length > MOST_PARAGRAPHS;
  const paragraphs = isLong
    ? [lines.flatMap((line, at) => (at > 0 ? [hardBreak!.create(), ...line] : line))]
    : lines;
  const blocks = paragraphs.map((words) => blockContainer!.create(null, paragraph!.create(null, words)));
  return Slice.maxOpen(Fragment.from(blockGroup!.create(null, blocks)));
};

function startsWithTable({ content }: Slice): boolean {
  let first = content.firstChild;
  while (first?.type.isInGroup('bnBlock') || first?.type.name === 'blockGroup') first = first.firstChild;
  return first?.type.name === 'table';
}

/** The editor looks for addresses in what is pasted, which takes seconds for a very long word. */
const LONG_WORD = /\S{2000}/;

const handlePaste: EditorProps['handlePaste'] = (view, _event, slice) => {
  const { $from, empty } = view.state.selection;
  const isBehindText = empty && $from.parent.type.name === 'paragraph' && $from.parentOffset > 0;
  // The table would belong to that line, and be moved and deleted with it.
  if (isBehindText && startsWithTable(slice)) startLineAt(view, $from.after(-1));
  if (!LONG_WORD.test(slice.content.textBetween(0, slice.content.size, ' '))) return false;
  view.dispatch(view.state.tr.replaceSelection(slice).scrollIntoView());
  return true;
};

/** Ctrl+A selects the text of a table that stands alone, of which the editor would copy nothing, in place of its block. */
function selectLoneTable({ state, dispatch }: EditorView): void {
  const { selection, doc, tr } = state;
  const [first, last] = [cellAround(selection.$from), cellAround(selection.$to)];
  if (!(selection instanceof TextSelection) || !first || !last) return;
  if (first.pos !== last.pos && inSameTable(first, last))
    dispatch(tr.setSelection(NodeSelection.create(doc, first.before(-2))));
}

/** In the editor's Markdown, a line break in a cell would end the table. */
const withBreaksInCells = (markdown: string): string =>
  markdown.replace(/^\|(?:.*\\\n)+.*$/gm, (row) =>
    row.endsWith('|') ? row.replaceAll('\\\n', '<br>') : row,
  );

/** Replaces the plain text that the editor puts into the clipboard right after this event handler. */
function copyAsText(view: EditorView, event: ClipboardEvent): false {
  selectLoneTable(view);
  const text = plainSelection(view.state);
  const replace = ({ clipboardData }: ClipboardEvent) =>
    clipboardData?.setData(
      'text/plain',
      text ?? withBreaksInCells(clipboardData.getData('text/plain').trimEnd()),
    );
  document.addEventListener(event.type as 'copy' | 'cut', replace, { once: true });
  return false;
}

const UNFORMATTED = ['blockGroup', 'blockContainer', 'paragraph'];

/** Undefined if the selected lines have formatting, which is copied as Markdown. */
function plainSelection({ doc, selection: { $from, $to, from, to } }: EditorState): string | undefined {
  let isPlain = true;
  const isInLine = $from.sameParent($to) && $from.parent.isTextblock;
  if (!isInLine) {
    doc.nodesBetween(from, to, (node) => {
      isPlain &&= node.isInline || UNFORMATTED.includes(node.type.name);
      isPlain &&= !node.marks.some((mark) => isFormatting(mark, node.text));
    });
  }
  return isPlain ? doc.textBetween(from, to, '\n', '\n') : undefined;
}

/** Markdown has no colours, and leaves an address as it is. */
const isFormatting = ({ type, attrs }: Mark, text: string | undefined) =>
  type.name === 'link' ? attrs.href !== text : !type.name.endsWith('Color');

export const clipboardProps: EditorProps = {
  clipboardTextParser,
  handlePaste,
  handleDOMEvents: { copy: copyAsText, cut: copyAsText },
};
