// Turns a message as typed (Markdown with mentions) into the blocks that clients show.
import { isDeepMarkdown } from '@corvantile/host-contract/deep-markdown.ts';
import type { BlockContent, List, PhrasingContent, Root, RootContent, Table } from 'mdast';
import { fromMarkdown } from 'mdast-util-from-markdown';
import { gfmFromMarkdown } from 'mdast-util-gfm';
import { gfm } from 'micromark-extension-gfm';

export interface MentionTarget {
  entityType: string;
  entityKey: string;
}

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

export type ContentBlock =
  | {
      type: 'paragraph' | 'heading' | 'quote';
      level?: number;
      elements: InlineElement[];
      children?: ContentBlock[];
    }
  | { type: 'code_block'; text: string }
  | { type: 'list'; ordered: boolean; items: ContentBlock[][] }
  | { type: 'table'; rows: { header: boolean; cells: { align?: string; elements: InlineElement[] }[] }[] };

/** Most messages are a plain sentence, which needs no parser. */
const PLAIN = /^(?!www)\p{L}[\p{L}\p{N} ,.;:!?'()]*$/iu;

/** `mentions` maps a name as it stands after its "@" to the user or pod that it means. */
export function contentOf(source: string, mentions: Record<string, MentionTarget>): ContentBlock[] {
  if (PLAIN.test(source)) return [{ type: 'paragraph', elements: [{ type: 'text', text: source }] }];
  const named = Object.keys(mentions).sort((one, other) => other.length - one.length);
  if (isDeepMarkdown(source)) return [{ type: 'paragraph', elements: text(source, {}) }];
  const tree: Root = fromMarkdown(source, { extensions: [gfm()], mdastExtensions: [gfmFromMarkdown()] });
  return blocks(tree.children);

  function blocks(nodes: readonly (RootContent | BlockContent)[]): ContentBlock[] {
    return nodes.flatMap((node) => block(node) ?? []);
  }

  function block(node: RootContent): ContentBlock | undefined {
    switch (node.type) {
      case 'paragraph':
        return { type: 'paragraph', elements: inline(node.children) };
      case 'heading':
        return { type: 'heading', level: node.depth, elements: inline(node.children) };
      case 'code':
        return { type: 'code_block', text: node.value };
      case 'blockquote': {
        return { type: 'quote', elements: [], children: blocks(node.children) };
      }
      case 'list':
        return list(node);
      case 'table':
        return table(node);
      // HTML is not supported: what looks like it is shown as text.
      case 'html':
        return { type: 'paragraph', elements: [{ type: 'text', text: node.value }] };
      default:
        return undefined;
    }
  }

  function list(node: List): ContentBlock {
    const mark = (checked: boolean | null | undefined) =>
      typeof checked === 'boolean' ? [{ type: 'text' as const, text: checked ? '☑ ' : '☐ ' }] : [];
    const items = node.children.map((item) => {
      const [first, ...rest] = blocks(item.children);
      if (first?.type !== 'paragraph') return first ? [first, ...rest] : [];
      return [{ ...first, elements: [...mark(item.checked), ...first.elements] }, ...rest];
    });
    return { type: 'list', ordered: node.ordered === true, items };
  }

  function table(node: Table): ContentBlock {
    const rows = node.children.map((row, index) => ({
      header: index === 0,
      cells: row.children.map((cell, column) => {
        const align = node.align?.[column];
        return { ...(align ? { align } : {}), elements: inline(cell.children) };
      }),
    }));
    return { type: 'table', rows };
  }

  function inline(nodes: readonly PhrasingContent[], style: Style = {}): InlineElement[] {
    return nodes.flatMap((node): InlineElement[] => {
      switch (node.type) {
        case 'text':
          return text(node.value, style);
        case 'strong':
          return inline(node.children, { ...style, bold: true });
        case 'emphasis':
          return inline(node.children, { ...style, italic: true });
        case 'delete':
          return inline(node.children, { ...style, strike: true });
        case 'inlineCode':
          return [{ type: 'text', text: node.value, style: { ...style, code: true } }];
        case 'break':
          return [{ type: 'linebreak' }];
        case 'link':
          return [{ type: 'link', text: plain(node.children), url: node.url }];
        case 'image':
          return [{ type: 'link', text: node.alt || node.url, url: node.url }];
        case 'html':
          return [{ type: 'text', text: node.value }];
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

function plain(nodes: readonly PhrasingContent[]): string {
  return nodes
    .map((node) => ('value' in node ? node.value : 'children' in node ? plain(node.children) : ''))
    .join('');
}
