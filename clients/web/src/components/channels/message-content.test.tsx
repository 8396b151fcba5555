// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { tabLook } from '@/components/ui/wrapped-text.tsx';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { AttachmentCard } from './AttachmentCard.tsx';
import { fileNameOf, isImageAddress } from './attachment-address.ts';
import {
  beginningOf,
  type ContentBlock,
  extractMentionMap,
  extractText,
  type InlineElement,
  type StructuredMessageContent,
  structuredContent,
} from './message-content.ts';
import { StructuredContent } from './StructuredContent.tsx';

beforeEach(async () => {
  await openScriptedWindow();
});
afterEach(cleanup);

const paragraph = (...elements: InlineElement[]): ContentBlock => ({ type: 'paragraph', elements });
const text = (words: string, more: Partial<InlineElement> = {}) => ({ type: 'text', text: words, ...more });
/**
 * The parameter is `unknown` and cast, so that a test can also pass content that breaks the
 * declared types.
 */
const draw = (content: unknown) =>
  render(<StructuredContent content={content as StructuredMessageContent} />).container;

// Each row gives a block and its exact HTML. In the row with the long word, 99 letters and the two
// UTF-16 units of the emoji make 101, so a cut after 100 would split the emoji and the first break
// comes after it. The 2950 letters behind it give 29 pieces of 100 and one of 50.
test.each<[string, ContentBlock, string]>([
  ['a flag of the style wins', paragraph(text('a', { bold: true, style: { bold: false } })), '<p>a</p>'],
  ['a direct flag counts without a style', paragraph(text('a', { bold: true })), '<p><strong>a</strong></p>'],
  [
    'deep headings stop at the third level',
    { type: 'heading', level: 5, elements: [text('a')] },
    '<h3>a</h3>',
  ],
  [
    'a quote holds its children, a paragraph stands before them',
    {
      type: 'quote',
      elements: [text('a')],
      children: [{ ...paragraph(text('b')), children: [paragraph(text('c'))] }],
    },
    '<blockquote>a<p>b</p><p>c</p></blockquote>',
  ],
  [
    'header rows come first',
    {
      type: 'table',
      rows: [{ cells: [{ elements: [text('1')] }] }, { header: true, cells: [{ elements: [text('n')] }] }],
    },
    '<table><thead><tr><th>n</th></tr></thead><tbody><tr><td>1</td></tr></tbody></table>',
  ],
  [
    'an address that may not be opened stays text',
    paragraph({ type: 'link', text: 'here', url: 'javascript:alert(1)' }),
    '<p>here</p>',
  ],
  ['an address that is no text', paragraph({ type: 'link', text: 'here', url: {} as string }), '<p>here</p>'],
  [
    'an answer to the second question keeps its number',
    { type: 'list', ordered: true, start: 2, items: [[paragraph(text('yes'))]] },
    '<ol start="2"><li><p>yes</p></li></ol>',
  ],
  ['columns from a spreadsheet', paragraph(text('a\t\tb')), `<p>a<span class="${tabLook}">\t\t</span>b</p>`],
  [
    'a very long word can break, but not within an emoji',
    paragraph(text(`see ${'a'.repeat(99)}😀${'b'.repeat(2950)}`)),
    `<p>see ${'a'.repeat(99)}😀${`<wbr>${'b'.repeat(100)}`.repeat(29)}<wbr>${'b'.repeat(50)}</p>`,
  ],
  ['what looks like markup is text', paragraph(text('<img src=x>')), '<p>&lt;img src=x&gt;</p>'],
  ['what is not known is left out', { type: 'poll', elements: [text('a')] }, ''],
  [
    'a broken document shows what it can',
    { type: 'list', items: [null, 3] } as unknown as ContentBlock,
    '<ul></ul>',
  ],
])('%s', (_what, block, html) => {
  // The first element is the wrapper around the blocks. It has to exist even for an unknown block:
  // without it the result would be undefined, not the expected empty string.
  expect(draw({ blocks: [block] }).firstElementChild?.innerHTML).toBe(html);
});

test('a later version shows a notice, unless there is nothing to show', () => {
  // Both renderings stay in the document until `cleanup`, and `screen` searches them together. The
  // first one has to be empty, or its text could satisfy the search for the notice.
  expect(draw({ schema_version: 2, blocks: [] }).textContent).toBe('');
  draw({ schema_version: 2, blocks: [paragraph(text('secret'))] });
  expect(screen.getByText(/newer format/)).toBeTruthy();
  expect(screen.queryByText('secret')).toBeNull();
});

test('finds the mentions at any depth, and the text of a block', () => {
  const mention = (display: string, entity_type: string, entity_key: string) => ({
    type: 'mention',
    display,
    entity_type,
    entity_key,
  });
  const content: StructuredMessageContent = {
    blocks: [
      paragraph(text('Hi '), mention('ada', 'user', '7')),
      { type: 'list', items: [[paragraph(mention('map', 'pod', 'a1'))]] },
      { type: 'table', rows: [{ cells: [{ elements: [mention('all', 'channel', '1')] }] }] },
    ],
  };
  expect(extractMentionMap(content)).toEqual({
    ada: { entity_type: 'user', entity_key: '7' },
    map: { entity_type: 'pod', entity_key: 'a1' },
  });
  // The text of a mention is its name without the "@", and the space after `Hi` survives because
  // only the joined text is trimmed. Index 9 lies past the last block and gives an empty string.
  expect([extractText(content, 0), extractText(content, 9)]).toEqual(['Hi ada', '']);
});

test('thousands of nested lists are rendered with all their text', () => {
  let block = paragraph({ type: 'mention', display: 'ada', entity_type: 'user', entity_key: '7' });
  // Builds from the inside out: 5000 is wrapped first and 1 last, so the numbers rise when the
  // text is read from the outermost list inwards.
  for (let level = 5000; level > 0; level--) {
    block = { type: 'list', items: [[paragraph(text(`${level} `)), block]] };
  }
  // `structuredContent` has to come first, because it passes the blocks through `shallowBlocks`.
  // `extractMentionMap` calls itself for each nested list, so the raw block would take it
  // thousands of levels deep.
  const content = structuredContent({ blocks: [block] });
  expect(extractMentionMap(content)).toEqual({ ada: { entity_type: 'user', entity_key: '7' } });
  const drawn = draw(content);
  expect(drawn.textContent).toMatch(/^1 2 3 .* 4999 5000 @ada$/);
  // Fewer than 200 lists for 5000 levels shows that the depth was reduced, while the text above is
  // still complete.
  expect(drawn.querySelectorAll('ul').length).toBeLessThan(200);
});

// The ending counts in any case and without the query or fragment. An address without a path is
// its own name.
test.each([
  ['https://files.example/a/Seat.PNG?size=2', true, 'Seat.PNG'],
  ['https://files.example/report.pdf#page=2', false, 'report.pdf'],
  ['https://files.example/folder/', false, 'folder'],
  ['https://files.example', false, 'https://files.example'],
])('%s is an image: %s, and called %s', (address, isImage, name) => {
  expect([isImageAddress(address), fileNameOf(address)]).toEqual([isImage, name]);
});

test('a picture loads by itself only from the service', async () => {
  // `beforeEach` doesn't keep its host, so the window is opened again to set the service's address
  // on it.
  const host = await openScriptedWindow();
  Object.assign(host.api, { apiUrl: 'https://service.example/' });
  // `String` serves as the translator and returns each key as its own text. This `draw` hides the
  // outer one within the test.
  const draw = (url: string) =>
    render(<AttachmentCard url={url} t={Object.assign(String, { rich: String, has: () => true }) as never} />)
      .container;
  expect(draw('https://service.example/files/1/seat.png').querySelector('img')).toBeTruthy();
  // Both addresses end in `.png`, so the file type alone must not load a picture. The foreign one
  // becomes a link with the file's name.
  const foreign = draw('https://elsewhere.example/seat.png?text=secret');
  expect([foreign.querySelector('img'), foreign.querySelector('a')?.textContent]).toEqual([null, 'seat.png']);
});

test('the beginning of a long text is cut wherever its length lies, and holds no more', () => {
  // A line uses up 7 of the length: one for the text element, five for its characters and one for
  // the line break.
  const line = [text('12345'), { type: 'linebreak' }];
  const long: StructuredMessageContent = {
    attachment_key: 'https://files.example/a',
    blocks: [
      { type: 'list', items: [[paragraph(text('one'))], [paragraph(text('two'))]] },
      paragraph(...Array.from({ length: 1000 }, () => line).flat()),
      { type: 'code_block', text: 'end' },
    ],
  };
  const html = (length: number) => draw(beginningOf(long, length)).querySelector('.rich-text')?.innerHTML;
  // The list, its first item, the paragraph and the element take 4 and `one` takes 3, which leaves
  // 5. The second item, its paragraph and its element take 3 more, so two characters of `two`
  // remain.
  expect(html(12)).toBe('<ul><li><p>one</p></li><li><p>tw</p></li></ul>');
  // The whole list uses 13 of 32 and the next paragraph 1. Two full lines take 14, and the third
  // text element takes 1 and leaves 3 characters.
  expect(html(32)).toBe('<ul><li><p>one</p></li><li><p>two</p></li></ul><p>12345<br>12345<br>123</p>');
  // All blocks together need about 7000, so nothing is cut here.
  expect(html(100_000)).toBe(draw(long).querySelector('.rich-text')?.innerHTML);
  expect(beginningOf(long, 12).attachment_key).toBe(long.attachment_key);
});
