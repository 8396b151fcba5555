// The structured text of a message, which the service creates from the Markdown and the mentions that were sent.
import { shallowBlocks } from '@corvantile/state/messages/shallow-blocks.ts';
import type { MentionRef } from '@/lib/channels/channel-client.ts';

/** Messages of a later version may contain blocks that this client can't render. */
export const SUPPORTED_SCHEMA_VERSION = 1;

export interface StructuredMessageContent {
  schema_version?: number;
  blocks?: ContentBlock[];
  /** "tool_call" for a tool call of an agent. */
  kind?: string;
  /** The address of an attached file. */
  attachment_key?: string;
}

export interface ContentBlock {
  /** "paragraph", "code_block", "heading", "quote", "list" or "table"; other types are not shown. */
  type: string;
  elements?: InlineElement[];
  /** The text of a code block. */
  text?: string;
  level?: number;
  ordered?: boolean;
  /** The number of the first item of an ordered list, if it isn't 1. */
  start?: number;
  items?: ContentBlock[][];
  rows?: TableRow[];
  children?: ContentBlock[];
}

export interface TableRow {
  header?: boolean;
  cells?: { align?: string; elements?: InlineElement[] }[];
}

export interface TextStyle {
  bold?: boolean;
  italic?: boolean;
  strike?: boolean;
  code?: boolean;
}

export interface InlineElement extends TextStyle {
  /** "text", "mention", "link" or "linebreak". */
  type: string;
  text?: string;
  /** Overrides the flags of the element itself. */
  style?: TextStyle;
  url?: string;
  entity_type?: string;
  entity_key?: string;
  /** The name after "@". */
  display?: string;
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** Undefined if the parsed content of a message is no object. */
export function structuredContent(content: unknown): StructuredMessageContent | undefined {
  if (!isObject(content) || Array.isArray(content)) return undefined;
  const { blocks }: StructuredMessageContent = content;
  return Array.isArray(blocks) ? { ...content, blocks: shallowBlocks(blocks) } : content;
}

/** Reads a list of untrusted content: anything else counts as empty, and entries that are no objects are left out. */
export function listOf<Item extends object>(value: readonly Item[] | undefined): Item[] {
  return Array.isArray(value) ? value.filter((item): item is Item => isObject(item)) : [];
}

/** The first `length` characters of the content. Each element and block counts as one more. */
export function beginningOf(content: StructuredMessageContent, length: number): StructuredMessageContent {
  let left = length;
  const beginning = (text: unknown) => {
    const kept = String(text ?? '').slice(0, left);
    left -= kept.length;
    return kept;
  };
  const first = <Part extends object>(parts: readonly Part[] | undefined, cut: (part: Part) => Part) => {
    const kept: Part[] = [];
    for (const part of listOf(parts)) {
      if (left <= 0) break;
      left -= 1;
      kept.push(cut(part));
    }
    return kept;
  };
  const inline = (elements: readonly InlineElement[] | undefined) =>
    first(elements, (element) =>
      element.text === undefined ? element : { ...element, text: beginning(element.text) },
    );
  const blocks = (all: readonly ContentBlock[] | undefined): ContentBlock[] =>
    first(all, (block) => ({
      ...block,
      text: beginning(block.text),
      elements: inline(block.elements),
      rows: first(block.rows, (row) => ({
        ...row,
        cells: first(row.cells, (cell) => ({ ...cell, elements: inline(cell.elements) })),
      })),
      items: first(block.items, blocks),
      children: blocks(block.children),
    }));
  return { ...content, blocks: blocks(content.blocks) };
}

function inlineElementsOf(blocks: readonly ContentBlock[] | undefined): InlineElement[] {
  return listOf(blocks).flatMap((block) => [
    ...listOf(block.elements),
    ...listOf(block.rows).flatMap((row) => listOf(row.cells).flatMap((cell) => listOf(cell.elements))),
    ...listOf(block.items).flatMap(inlineElementsOf),
    ...inlineElementsOf(block.children),
  ]);
}

/** The mentions of a message, by the names after "@". They have to be sent again with an edit, or they are lost. */
export function extractMentionMap(content: StructuredMessageContent | undefined): Record<string, MentionRef> {
  const mentions: Record<string, MentionRef> = {};
  for (const { type, display, entity_type, entity_key } of inlineElementsOf(content?.blocks)) {
    const isKnown = entity_type === 'user' || entity_type === 'pod';
    if (type === 'mention' && display && entity_key && isKnown)
      mentions[display] = { entity_type, entity_key };
  }
  return mentions;
}

/** The plain text of one block. */
export function extractText(content: StructuredMessageContent | undefined, index: number): string {
  const textOf = ({ type, text, display }: InlineElement) =>
    type === 'mention' ? display : type === 'text' || type === 'link' ? text : '';
  return listOf(listOf(content?.blocks)[index]?.elements)
    .map((element) => textOf(element) ?? '')
    .join('')
    .trim();
}
