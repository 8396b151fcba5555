// Formats the selected text of the input field with Markdown.
import { typeText } from '@/components/ui/type-text.ts';

export interface FormatRule {
  key: 'Bold' | 'Italic' | 'Strike' | 'Code' | 'Link';
  before: string;
  after: string;
  /** Inserted between the marks and selected, if no text was selected. */
  placeholder: string;
  /** The distance of the cursor from the end of the inserted text, if text was selected. */
  cursorBeforeEnd?: number;
}

export const RULES: readonly FormatRule[] = [
  { key: 'Bold', before: '**', after: '**', placeholder: 'text' },
  { key: 'Italic', before: '*', after: '*', placeholder: 'text' },
  { key: 'Strike', before: '~~', after: '~~', placeholder: 'text' },
  { key: 'Code', before: '`', after: '`', placeholder: 'code' },
  { key: 'Link', before: '[', after: '](url)', placeholder: 'text', cursorBeforeEnd: 4 },
];

export function applyFormat(field: HTMLTextAreaElement, rule: FormatRule): void {
  const { before, after, placeholder, cursorBeforeEnd = 0 } = rule;
  const { selectionStart: start, selectionEnd: end, value } = field;
  const inner = value.slice(start, end);
  const written = before + (inner || placeholder) + after;
  typeText(field, written, start, end);
  if (inner) {
    const cursor = start + written.length - cursorBeforeEnd;
    field.setSelectionRange(cursor, cursor);
  } else {
    field.setSelectionRange(start + before.length, start + before.length + placeholder.length);
  }
}
