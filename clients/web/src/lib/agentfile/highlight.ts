// How agentfile text looks in the editor. Each colour has a strength for light palettes and one for dark ones.

import { HighlightStyle, syntaxHighlighting } from '@codemirror/language';
import { EditorView } from '@codemirror/view';
import { tags } from '@lezer/highlight';

/**
 * The tags correspond to the class names that the tokenizer returns, which `StreamLanguage`
 * resolves to tags of the same name. A new class there needs an entry here to get a colour.
 * `light-dark()` chooses by the `color-scheme` in force on the page.
 */
export const agentfileHighlight = HighlightStyle.define([
  { tag: tags.keyword, color: 'light-dark(#7c3aad, #c59af0)', fontWeight: '600' },
  { tag: tags.string, color: 'light-dark(#1d7446, #7fcf9f)' },
  { tag: tags.number, color: 'light-dark(#a34b00, #f0a868)' },
  { tag: tags.bool, color: 'light-dark(#6247c8, #afa4f7)', fontWeight: '600' },
  { tag: tags.comment, color: 'var(--muted-foreground)', fontStyle: 'italic' },
  { tag: tags.operator, color: 'light-dark(#4c5b70, #a9b4c4)' },
  { tag: tags.variableName, color: 'light-dark(#0b6a94, #7cc7ec)' },
  { tag: tags.punctuation, color: 'light-dark(#5b6b82, #9eabbd)' },
]);

/**
 * The style becomes active in an editor through this extension.
 */
export const agentfileSyntaxHighlighting = syntaxHighlighting(agentfileHighlight);

/**
 * `&` stands for the editor's root element. The editor grows from 120 to 300 pixels, after which
 * `.cm-scroller` scrolls. Lint ranges swap the library's underline for a bar on the left, coloured
 * by severity. The icon letters belong to the completion types `keyword`, `property` and
 * `constant`; another type would need its own rule to get one.
 */
export const agentfileEditorTheme = EditorView.theme({
  '&': { fontSize: '12px', minHeight: '120px', maxHeight: '300px' },
  '&.cm-focused': { outline: 'none' },
  '.cm-scroller': { fontFamily: 'var(--font-mono)', lineHeight: '18px', overflow: 'auto' },
  '.cm-content': { padding: '8px 0', caretColor: 'var(--foreground)' },
  '.cm-line': { padding: '0 12px' },
  '.cm-lintRange': { backgroundImage: 'none', borderLeft: '3px solid', paddingLeft: '3px' },
  '.cm-lintRange-error': { borderColor: 'var(--destructive)' },
  '.cm-lintRange-warning': { borderColor: 'var(--warning)' },
  '.cm-tooltip': {
    border: '1px solid var(--border)',
    borderRadius: '6px',
    backgroundColor: 'var(--popover)',
    color: 'var(--foreground)',
    boxShadow: '0 4px 16px rgb(0 0 0 / var(--shade))',
  },
  '.cm-tooltip.cm-tooltip-autocomplete > ul': { fontFamily: 'var(--font-mono)', fontSize: '12px' },
  '.cm-tooltip.cm-tooltip-autocomplete > ul > li': { padding: '3px 8px' },
  '.cm-tooltip.cm-tooltip-autocomplete > ul > li[aria-selected]': {
    backgroundColor: 'var(--accent)',
    color: 'var(--foreground)',
  },
  '.cm-completionIcon': { width: '14px', paddingRight: '4px', textAlign: 'center', opacity: '0.7' },
  '.cm-completionIcon-keyword::after': { content: "'K'" },
  '.cm-completionIcon-property::after': { content: "'P'" },
  '.cm-completionIcon-constant::after': { content: "'='" },
  '.cm-completionDetail': { color: 'var(--muted-foreground)', fontStyle: 'normal' },
});
