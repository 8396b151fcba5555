// Converts Markdown of agents and other programs to blocks of the editor. No word is lost: the first key that a user types
// saves the blocks. (The editor's own parser drops HTML tags, and pictures beside a text.)

import type { PartialBlock, StyledText } from '@blocknote/core';
import {
  elementsIn,
  type MarkdownElement,
  type MarkdownNode,
  parseMarkdown,
  textOf,
} from '@corvantile/host-contract/markdown.ts';

type Text = StyledText<{
  [style in 'bold' | 'italic' | 'strike' | 'code']: { type: style; propSchema: 'boolean' };
}>;
type Words = (Text | { type: 'link'; href: string; content: Text[] })[];

/** The editor draws so many in about a third of a second. */
const MOST_PARTS = 10_000;

/** Undefined if the text has too many parts for the editor. */
export const readMarkdown = (text: string): PartialBlock[] | undefined =>
  parseMarkdown(text, MOST_PARTS)?.flatMap(blocksOf);

function blocksOf(node: MarkdownNode, index: number, nodes: readonly MarkdownNode[]): PartialBlock[] {
  if (typeof node === 'string') return [];
  const { tag, children, start, language = 'text' } = node;
  switch (tag) {
    case 'p':
      return paragraphsOf(children);
    case 'pre':
      return [{ type: 'codeBlock', props: { language }, content: textOf(children) }];
    case 'hr':
      return [{ type: 'divider' }];
    case 'blockquote':
      return [withContent({ type: 'quote' }, children)];
    case 'ul':
      return elementsIn(children).map((item) => itemOf(item, { type: 'bulletListItem' }));
    case 'ol':
      return numberedItems(elementsIn(children), start, isNumberedList(nodes[index - 1]));
    case 'table':
      return [tableOf(elementsIn(children).flatMap((part) => elementsIn(part.children)))];
    default:
      return [{ type: 'heading', props: { level: Number(tag.slice(1)) as 1 }, content: wordsOf(children) }];
  }
}

const isNumberedList = (node: MarkdownNode | undefined) => typeof node === 'object' && node.tag === 'ol';

/** The editor counts on from a list before. The first item behind it is therefore a paragraph, which keeps its number. */
function numberedItems(items: readonly MarkdownElement[], start = 1, isBehindList = false): PartialBlock[] {
  const firstItem = isBehindList ? 1 : 0;
  return items.map((item, index) => {
    const number = start + index;
    if (index < firstItem) return withNumber(number, itemOf(item, { type: 'paragraph' }));
    const props = index === firstItem && number > 1 && { props: { start: number } };
    return itemOf(item, { type: 'numberedListItem', ...props });
  });
}

function withNumber(number: number, block: PartialBlock): PartialBlock {
  const words = (block.content ?? []) as Words;
  return { ...block, content: [{ type: 'text', text: `${number}. `, styles: {} }, ...words] } as PartialBlock;
}

const itemOf = ({ checked, children }: MarkdownElement, item: PartialBlock): PartialBlock =>
  withContent(checked === undefined ? item : { type: 'checkListItem', props: { checked } }, children);

/** An item or a quote has one text of its own. What follows stands below it. */
function withContent(block: PartialBlock, nodes: readonly MarkdownNode[]): PartialBlock {
  const below = nodes.flatMap(blocksOf);
  const content = below[0]?.type === 'paragraph' ? below.shift()!.content : undefined;
  return { ...block, ...(content && { content }), children: below } as PartialBlock;
}

const tableOf = (rows: readonly MarkdownElement[]): PartialBlock => ({
  type: 'table',
  content: {
    type: 'tableContent',
    headerRows: 1,
    rows: rows.map((row) => ({ cells: elementsIn(row.children).map((cell) => wordsOf(cell.children)) })),
  },
});

const isPicture = (node: MarkdownNode) => typeof node !== 'string' && node.tag === 'img';
const isBlank = (node: MarkdownNode) => typeof node === 'string' && !node.trim();

/** Pictures in a line of their own become blocks. */
function paragraphsOf(nodes: readonly MarkdownNode[]): PartialBlock[] {
  if (!nodes.some(isPicture)) return [{ type: 'paragraph', content: wordsOf(nodes) }];
  const blocks: PartialBlock[] = [];
  let lines: MarkdownNode[] = [];
  const endParagraph = () => {
    if (lines.length > 0) blocks.push({ type: 'paragraph', content: wordsOf(lines) });
    lines = [];
  };
  for (const line of linesOf(nodes)) {
    const pictures = elementsIn(line).filter(isPicture);
    if (pictures.length > 0 && line.every((node) => isPicture(node) || isBlank(node))) {
      endParagraph();
      for (const { address: url = '', children } of pictures)
        blocks.push({ type: 'image', props: { url, name: textOf(children) } });
    } else {
      lines.push(...(lines.length > 0 ? ['\n'] : []), ...line);
    }
  }
  endParagraph();
  return blocks;
}

function linesOf(nodes: readonly MarkdownNode[]): MarkdownNode[][] {
  const lines: MarkdownNode[][] = [[]];
  for (const node of nodes) {
    const [first, ...others] = typeof node === 'string' ? node.split('\n') : [node];
    lines.at(-1)!.push(first!);
    for (const other of others) lines.push([other]);
  }
  return lines;
}

function wordsOf(nodes: readonly MarkdownNode[], styles: Text['styles'] = {}): Words {
  return nodes.flatMap((node): Words => {
    const plain = (text: string): Text => ({ type: 'text', text, styles });
    if (typeof node === 'string') return [plain(node)];
    const { tag, children, address = '' } = node;
    switch (tag) {
      case 'strong':
        return wordsOf(children, { ...styles, bold: true });
      case 'em':
        return wordsOf(children, { ...styles, italic: true });
      case 's':
        return wordsOf(children, { ...styles, strike: true });
      case 'code':
        return [{ ...plain(textOf(children)), styles: { ...styles, code: true } }];
      case 'br':
        return [plain('\n')];
      case 'img':
        return [{ type: 'link', href: address, content: [plain(textOf(children) || address)] }];
      case 'a': {
        // A picture in a link becomes its text.
        const content = wordsOf(children, styles).flatMap((part) =>
          part.type === 'link' ? part.content : part,
        );
        return [{ type: 'link', href: address, content: content.length > 0 ? content : [plain(address)] }];
      }
      default:
        return [];
    }
  });
}
