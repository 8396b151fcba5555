// The words of what a part holds: of its text and links, or of the cells of its table.

import { isJsonObject } from '../../messages/json-text.ts';
import { wordsIn } from './words.ts';

export function textOfContent(content: unknown): string {
  if (typeof content === 'string') return content;
  if (Array.isArray(content)) return content.map(textOfContent).join('');
  if (!isJsonObject(content)) return '';
  const { text, rows, cells, content: inner } = content;
  return typeof text === 'string' ? text : textOfContent(rows ?? cells ?? inner);
}

export function wordsOfContent(content: unknown): string[] {
  const text = textOfContent(content);
  return wordsIn(text, 0, text.length).map((word) => word.text);
}
