// Turns a message as typed (Markdown with mentions) into the blocks that clients show.
import {
  elementsIn,
  type MarkdownElement,
  type MarkdownNode,
  parseMarkdown,
  textOf,
} from '@corvantile/host-contract/markdown.ts';

export interface MentionTarget {
  entityType: string;
  entityKey: string;
}

/**
 * Flags are either `true` or absent, never `false`, so an unstyled run can be recognised by a
 * style object without keys.
 */
interface Style {
  bold?: true;
  italic?: true;
  strike?: true;
  code?: true;
}

export type InlineElement =
  | { type: 'text'; text: string; style?: Style }
  | { type: 'mention'; entity_type: string; entity_key: string; display: string; style?: Style }
  | { type: 'link'; text: string; url: string }
  | { type: 'linebreak' };

/**
 * A quote keeps its content in `children` and leaves `elements` empty. In a list, each entry of
 * `items` is itself an array of blocks, because one item can hold a paragraph followed by a nested
 * list.
 */
export type ContentBlock =
  | {
      type: 'paragraph' | 'heading' | 'quote';
      level?: number;
      elements: InlineElement[];
      children?: ContentBlock[];
    }
  | { type: 'code_block'; text: string }
  | { type: 'list'; ordered: boolean; start?: number; items: ContentBlock[][] }
  | { type: 'table'; rows: { header: boolean; cells: { align?: string; elements: InlineElement[] }[] }[] };

/** Most messages are a plain sentence, which needs no parser. */
const PLAIN = /^(?!www)\p{L}[\p{L}\p{N} ,.;:!?'()]*$/iu;

/** `mentions` maps a name as it stands after its "@" to the user or pod that it means. */
export function contentOf(source: string, mentions: Record<string, MentionTarget>): ContentBlock[] {
  // "Ship it at 5, ok?" takes this shortcut. A leading digit, an "@", a line break or any Markdown
  // sign such as "*" fails the pattern and goes to the parser, as does an empty source.
  if (PLAIN.test(source)) return [{ type: 'paragraph', elements: [{ type: 'text', text: source }] }];
  const named = Object.keys(mentions).sort((one, other) => other.length - one.length);
  const nodes = parseMarkdown(source);
  // Without a parse result the whole source becomes one paragraph, which still gets its mentions
  // and line breaks from `text`.
  return nodes ? blocks(nodes) : [{ type: 'paragraph', elements: text(source, {}) }];

  // Strings that stand directly between blocks are dropped, and so is a node for which `block`
  // gives undefined.
  function blocks(nodes: readonly MarkdownNode[]): ContentBlock[] {
    return nodes.flatMap((node) => (typeof node === 'string' ? [] : (block(node) ?? [])));
  }

  function block({ tag, children, start }: MarkdownElement): ContentBlock | undefined {
    switch (tag) {
      case 'p':
        return { type: 'paragraph', elements: inline(children) };
      case 'pre':
        return { type: 'code_block', text: textOf(children) };
      case 'blockquote':
        return { type: 'quote', elements: [], children: blocks(children) };
      case 'ul':
      case 'ol':
        // The comparison with undefined keeps a list that starts at 0, which a plain truth test
        // would lose.
        return {
          type: 'list',
          ordered: tag === 'ol',
          ...(start !== undefined && { start }),
          items: elementsIn(children).map(item),
        };
      case 'table':
        return { type: 'table', rows: elementsIn(children).flatMap(rows) };
      case 'hr':
        return undefined;
      default:
        // What remains is taken for a heading, whose level is read off the tag: "h2" gives 2.
        return { type: 'heading', level: Number(tag.slice(1)), elements: inline(children) };
    }
  }

  function item({ children, checked }: MarkdownElement): ContentBlock[] {
    const [first, ...rest] = blocks(children);
    // Only a leading paragraph can carry the check mark. Other items keep their blocks unchanged,
    // and an empty item gives an empty array.
    if (checked === undefined || first?.type !== 'paragraph') return first ? [first, ...rest] : [];
    const mark = { type: 'text' as const, text: checked ? '☑ ' : '☐ ' };
    return [{ ...first, elements: [mark, ...first.elements] }, ...rest];
  }

  // Called once per table section; `flatMap` in `block` joins the sections into one list, so
  // `header` is what still tells them apart.
  function rows({ tag, children }: MarkdownElement) {
    return elementsIn(children).map((row) => ({
      header: tag === 'thead',
      cells: elementsIn(row.children).map(({ align, children }) => ({
        ...(align && { align }),
        elements: inline(children),
      })),
    }));
  }

  function inline(nodes: readonly MarkdownNode[], style: Style = {}): InlineElement[] {
    return nodes.flatMap((node): InlineElement[] => {
      if (typeof node === 'string') return text(node, style);
      const { tag, children, address = '' } = node;
      switch (tag) {
        case 'strong':
          return inline(children, { ...style, bold: true });
        case 'em':
          return inline(children, { ...style, italic: true });
        case 's':
          return inline(children, { ...style, strike: true });
        case 'code':
          return [{ type: 'text', text: textOf(children), style: { ...style, code: true } }];
        case 'br':
          return [{ type: 'linebreak' }];
        case 'a':
        case 'img':
          return [{ type: 'link', text: textOf(children) || address, url: address }];
        default:
          return [];
      }
    });
  }

  /** Text with its mentions and its line breaks, which are kept as typed. */
  function text(value: string, style: Style): InlineElement[] {
    const styled = Object.keys(style).length ? { style } : {};
    const elements: InlineElement[] = [];
    let from = 0;
    // Emits the pending text from `from` up to `to`. The check avoids empty elements, for example
    // between two adjacent mentions.
    const flush = (to: number) => {
      if (to > from) elements.push({ type: 'text', text: value.slice(from, to), ...styled });
    };
    for (let at = 0; at < value.length; at++) {
      if (value[at] === '\n') {
        flush(at);
        elements.push({ type: 'linebreak' });
        from = at + 1;
      } else if (value[at] === '@') {
        const display = named.find((name) => value.startsWith(name, at + 1));
        const target = display && mentions[display];
        // An "@" without a known name stays in the pending text, since `from` doesn't move.
        if (!target) continue;
        flush(at);
        elements.push({
          type: 'mention',
          entity_type: target.entityType,
          entity_key: target.entityKey,
          display,
          ...styled,
        });
        from = at + 1 + display.length;
        at = from - 1;
      }
    }
    flush(value.length);
    return elements;
  }
}
