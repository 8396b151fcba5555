// Reads Markdown (CommonMark with tables, tasks and addresses that become links), for the windows and the service alike.
// However a text is made, the parser takes a time in proportion to its length. HTML and footnotes are shown as typed.

import MarkdownIt, { type Token } from 'markdown-it';
import cjkFriendly from 'markdown-it-cjk-friendly';
import { keepPlainText } from './markdown-plain-text.ts';

/** A text, or an element as in HTML. */
export type MarkdownNode = string | MarkdownElement;

export interface MarkdownElement {
  tag: MarkdownTag;
  children: MarkdownNode[];
  /** Of a link or picture. */
  address?: string;
  /** The number of the first item. */
  start?: number;
  /** Whether a task is done. Undefined for other items. */
  checked?: boolean;
  /** Of a cell. */
  align?: 'left' | 'center' | 'right';
  /** Of a code block. */
  language?: string;
  /** A paragraph of a list without empty lines. */
  isTight?: boolean;
}

type Heading = `h${1 | 2 | 3 | 4 | 5 | 6}`;
type Block = 'p' | 'blockquote' | 'pre' | 'hr' | 'ul' | 'ol' | 'li';
type Table = 'table' | 'thead' | 'tbody' | 'tr' | 'th' | 'td';
type Inline = 'strong' | 'em' | 's' | 'code' | 'a' | 'img' | 'br';
export type MarkdownTag = Heading | Block | Table | Inline;

/** Of quotes and lists. The parser leaves out what lies deeper. */
const MOST_LEVELS = 100;

/** The plugin finds the end of bold Chinese, Japanese and Korean words, which have no spaces around them. */
const parser = new MarkdownIt({ linkify: true, maxNesting: MOST_LEVELS }).use(cjkFriendly).use(keepPlainText);

// Addresses stay as they were typed. Which of them may be opened is up to the caller.
parser.validateLink = () => true;
parser.normalizeLink = (address) => address;
parser.normalizeLinkText = (text) => text;

parser.linkify
  .set({ urlAuth: true })
  .add('ftp:', null)
  .add('//', null)
  .add('www.', {
    validate: (text, at, linkify) => {
      const address = `//www.${text.slice(at, at + 2000)}`;
      return Math.max(0, linkify.testSchemaAt(address, 'http:', 0) - '//www.'.length);
    },
    normalize: (link) => {
      link.url = `http://${link.url}`;
    },
  });

/**
 * Undefined if the text has more parts than that, or quotes and lists in one another by the hundred. Such a text is better
 * shown as it was typed.
 */
export function parseMarkdown(
  text: string,
  mostParts = Number.POSITIVE_INFINITY,
): MarkdownNode[] | undefined {
  // Formatting without a word, such as "---" or "+", would be an empty message.
  if (text.trim() && !/[\p{L}\p{N}]/u.test(text)) return [{ tag: 'p', children: [text] }];
  return treeOf(parser.parse(text, {}), mostParts);
}

/** Tables have no other line breaks. */
const BREAK_IN_CELL = /<br\s*\/?>/i;

export const elementsIn = (nodes: readonly MarkdownNode[]): MarkdownElement[] =>
  nodes.filter((node) => typeof node !== 'string');

/** The text without its formatting. */
export const textOf = (nodes: readonly MarkdownNode[]): string =>
  nodes.map((node) => (typeof node === 'string' ? node : textOf(node.children))).join('');

function treeOf(tokens: readonly Token[], mostParts = Number.POSITIVE_INFINITY): MarkdownNode[] | undefined {
  const tree = new Tree(mostParts);
  return tree.add(tokens) ? tree.nodes : undefined;
}

class Tree {
  readonly nodes: MarkdownNode[] = [];
  /** The elements in which the next node stands, the innermost last. */
  readonly #open: MarkdownElement[] = [];
  #left: number;

  constructor(mostParts: number) {
    this.#left = mostParts;
  }

  /** False if it is too much. */
  add(tokens: readonly Token[]): boolean {
    for (const token of tokens) {
      if (token.nesting < 0) {
        this.#open.pop();
        continue;
      }
      this.#left -= 1;
      if (this.#left < 0 || (token.block && token.level >= MOST_LEVELS - 1)) return false;
      if (token.type === 'inline') {
        if (!this.add(token.children ?? [])) return false;
      } else if (token.type === 'text') this.#addLines(token.content);
      else if (token.type === 'softbreak') this.#addText('\n');
      else this.#addElement(token);
    }
    return this.#left >= 0;
  }

  get #siblings(): MarkdownNode[] {
    return this.#open.at(-1)?.children ?? this.nodes;
  }

  #addLines(text: string): void {
    const isInCell = BREAK_IN_CELL.test(text) && this.#open.some(({ tag }) => tag === 'td' || tag === 'th');
    const [first, ...others] = isInCell ? text.split(BREAK_IN_CELL) : [text];
    this.#addText(first!);
    this.#left -= others.length;
    for (const line of others) {
      this.#siblings.push({ tag: 'br', children: [] });
      this.#addText(line);
    }
  }

  #addText(text: string): void {
    const siblings = this.#siblings;
    const before = siblings.at(-1);
    if (typeof before === 'string') siblings[siblings.length - 1] = before + text;
    else if (text) siblings.push(before ? text : this.#withoutCheckbox(text));
  }

  #withoutCheckbox(text: string): string {
    const item = this.#open.at(-2);
    const [mark, state] = /^\[([ x])\]\s/i.exec(text) ?? [];
    if (!mark || item?.tag !== 'li' || item.children.length > 1) return text;
    item.checked = state !== ' ';
    return text.slice(mark.length);
  }

  /** Lists count on from their first number. "2. yes" and "5. no" are therefore two, and the answers keep their numbers. */
  #keepNumber(number: number): void {
    const list = this.#open.at(-1);
    if (list?.tag !== 'ol' || number <= (list.start ?? 1) + list.children.length) return;
    this.#open.pop();
    const next: MarkdownElement = { tag: 'ol', start: number, children: [] };
    this.#siblings.push(next);
    this.#open.push(next);
  }

  #addElement(token: Token): void {
    if (token.type === 'list_item_open') this.#keepNumber(Number(token.info));
    // Emphasis in emphasis has no limit: from here on it is no longer marked.
    const isDeep = this.#open.length > 2 * MOST_LEVELS;
    const element = isDeep ? this.#open.at(-1)! : elementOf(token);
    if (!isDeep) this.#siblings.push(element);
    if (token.nesting > 0) this.#open.push(element);
  }
}

function elementOf({ type, tag, content, info, hidden, attrs, children }: Token): MarkdownElement {
  const { href, src, start, style } = Object.fromEntries(attrs ?? []);
  const isCodeBlock = type === 'fence' || type === 'code_block';
  const firstLine = isCodeBlock ? info.trim() : '';
  // "```js" and "```js title=…" name the language, while "```npm test" begins with the code.
  const isCode = /^\S+\s+(?!\{|\w+=)/.test(firstLine);
  const code = isCode ? `${firstLine}\n${content}` : content;
  const text = children ? textOf(treeOf(children) ?? []) : code.replace(/\n$/, '');
  return {
    tag: (isCodeBlock ? 'pre' : tag) as MarkdownTag,
    children: text ? [text] : [],
    ...((href ?? src) !== undefined && { address: String(href ?? src) }),
    ...(start !== undefined && { start: Number(start) }),
    ...(style && { align: String(style).replace('text-align:', '') as 'left' }),
    ...(firstLine && !isCode && { language: firstLine.split(/\s/, 1)[0]! }),
    ...(hidden && { isTight: true }),
  };
}
