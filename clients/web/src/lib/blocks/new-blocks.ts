// The initial content of new blocks, for the menus that add them.

import type { JsonObject } from '@corvantile/state/messages/json-text.ts';

/**
 * One option of a menu, together with the type and content of the block it stands for. Several
 * options can share a `type`: the three headings differ only in `level`, so `id` is what tells
 * options apart.
 */
export interface BlockKind {
  /** Identifies the option in its menu. */
  id: string;
  label: string;
  hint: string;
  type: string;
  data: JsonObject;
  text: string | null;
}

/**
 * The first four entries are all strings, so the compiler won't notice a label and a hint that are
 * swapped. The text is not part of a row, since `kind` sets it for a whole group.
 */
type Row = [id: string, label: string, hint: string, type: string, data?: JsonObject];

/**
 * Takes the text first, so that `kind('')` can be passed straight to `map`. A row without data
 * gets a new empty object of its own.
 */
const kind =
  (text: string | null) =>
  ([id, label, hint, type, data = {}]: Row): BlockKind => ({ id, label, hint, type, data, text });

/**
 * These rows come first in BLOCK_KINDS and get '' as their text. Moving a row to INSERTED would
 * change that to null as well as its place in the menu. The field for the words varies: a task has
 * `title`, a toggle has `summary`.
 */
const WRITTEN: readonly Row[] = [
  ['paragraph', 'Paragraph', 'Plain text', 'paragraph', { text: '' }],
  ['heading-1', 'Heading 1', 'Large section title', 'heading', { level: 1, text: '' }],
  ['heading-2', 'Heading 2', 'Medium section title', 'heading', { level: 2, text: '' }],
  ['heading-3', 'Heading 3', 'Small section title', 'heading', { level: 3, text: '' }],
  ['bulleted', 'Bulleted list', 'Unordered list item', 'bulleted_list_item', { text: '' }],
  ['numbered', 'Numbered list', 'Ordered list item', 'numbered_list_item', { text: '' }],
  ['task', 'Task', 'To-do item', 'task', { title: '', status: 'todo' }],
  ['toggle', 'Toggle', 'Collapsible group', 'toggle', { summary: '', collapsed: false }],
  ['quote', 'Quote', 'Citation or block quote', 'quote', { text: '' }],
  ['callout', 'Callout', 'Note / warning / tip', 'callout', { text: '', emoji: '💡' }],
];

/**
 * These rows come last and have null as their text. SLASH_KINDS copies entries only at the top
 * level, so nested data such as the `rows` of the table is the same object in both lists and must
 * not be changed in place.
 */
const INSERTED: readonly Row[] = [
  ['image', 'Image', 'Upload an image', 'image'],
  ['file', 'File', 'Attach a file', 'file'],
  ['video', 'Video', 'Upload or embed', 'video'],
  ['audio', 'Audio', 'Upload an audio clip', 'audio'],
  ['embed', 'Embed', 'YouTube / Figma / Loom', 'embed'],
  ['bookmark', 'Bookmark', 'Web link preview', 'bookmark'],
  ['equation', 'Equation', 'LaTeX expression', 'equation', { latex: '', display: 'block' }],
  ['mention', 'Mention', '@-reference a user', 'mention', { user_id: 0, display: '' }],
  ['synced', 'Synced block', 'Mirror another block', 'synced_block', { source_id: '' }],
  [
    'table-block',
    'Table (static)',
    'Grid of cells',
    'table',
    {
      rows: [
        ['', ''],
        ['', ''],
      ],
      header_row: true,
    },
  ],
  ['list', 'List container', 'Group of items', 'list', { name: '' }],
];

/**
 * SLASH_KINDS filters by this id, so renaming it only here would bring the columns into the "/"
 * menu.
 */
const COLUMNS: Row = ['columns-2', '2 columns', 'Side-by-side layout', 'column_list'];

/** In the order of the page's "Add block" menu. */
export const BLOCK_KINDS: readonly BlockKind[] = [
  ...WRITTEN.map(kind('')),
  kind(null)(['code', 'Code', 'Fenced code block', 'code', { code: '', language: 'plain' }]),
  kind('')(['document', 'Document', 'Rich-text document (BlockNote)', 'document', { blocknote_ast: [] }]),
  kind(null)(['divider', 'Divider', 'Horizontal rule', 'divider']),
  kind(null)(COLUMNS),
  ...INSERTED.map(kind(null)),
];

/** Labels that differ in the "/" menu. */
const SLASH_WORDS: Readonly<Record<string, Partial<BlockKind>>> = {
  code: { label: 'Code block', hint: 'Fenced code with language' },
  image: { hint: 'Upload or link' },
};

/** Columns need the full width of a page, so the "/" menu doesn't offer them. */
export const SLASH_KINDS: readonly BlockKind[] = BLOCK_KINDS.filter(({ id }) => id !== 'columns-2').map(
  (entry) => ({ ...entry, ...SLASH_WORDS[entry.id] }),
);
