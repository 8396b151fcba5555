// Finds what is wrong in agentfile text. It only informs: whatever is written may be sent.

import type { Diagnostic } from '@codemirror/lint';
import type { EditorView } from '@codemirror/view';
import { REQUIRES_VALUE, VALID_LINE_STARTERS, VALID_MODES } from './keywords.ts';

/**
 * Applied to trimmed text, so blanks after the marker do no harm.
 */
const HEREDOC_OPENER = /<<([A-Z_]+)$/;
const FIRST_WORD = /^[A-Za-z_]\w*/;
const CONFIG_VALUE = /^CONFIG\s+\w+\s*=\s*\S/;
/**
 * The declaring form needs no `=`: `CONFIG turns NUMBER 3` passes.
 */
const CONFIG_DECLARATION = /^CONFIG\s+\w+\s+(?:BOOL|STRING|NUMBER|SECRET|TEXT|SELECT)\b/;

/**
 * `toString` joins lines with a single "\n", so offsets into this string are also document
 * positions.
 */
export function agentfileLinter(view: EditorView): Diagnostic[] {
  return checkAgentfile(view.state.doc.toString());
}

export function checkAgentfile(text: string): Diagnostic[] {
  const found: Diagnostic[] = [];
  let heredocMarker: string | undefined;
  let lineStart = 0;
  let from = 0;
  for (const line of text.split('\n')) {
    // Both offsets move before any `continue`, or skipped lines would shift later positions.
    // `from` outlives the loop so that an unclosed heredoc is reported from the last line to the
    // end of the text.
    from = lineStart;
    lineStart += line.length + 1;
    const content = line.trim();
    if (content === '' || content.startsWith('#')) continue;
    if (heredocMarker !== undefined) {
      // Compares the trimmed line, so an indented marker closes the block as well.
      if (content === heredocMarker) heredocMarker = undefined;
      continue;
    }
    // A line that opens a heredoc is not checked further.
    heredocMarker = HEREDOC_OPENER.exec(content)?.[1];
    if (heredocMarker === undefined) found.push(...checkLine(line, content, from));
  }
  if (heredocMarker !== undefined) {
    const message = `Unclosed heredoc: missing ${heredocMarker}`;
    found.push({ from, to: text.length, severity: 'error', message });
  }
  return found;
}

function checkLine(line: string, content: string, lineStart: number): Diagnostic[] {
  // Turns columns of this line into document offsets; without a range it marks the whole line.
  const report = (
    severity: Diagnostic['severity'],
    message: string,
    start = 0,
    length = line.length,
  ): Diagnostic => ({ from: lineStart + start, to: lineStart + start + length, severity, message });

  if (content === '}') return [];
  const word = FIRST_WORD.exec(content)?.[0];
  if (!word) {
    if (content.startsWith('"') || content.startsWith('{')) return [];
    return [report('error', `Unexpected token: ${content.slice(0, 20)}`)];
  }
  if (!VALID_LINE_STARTERS.has(word)) {
    // An indented line belongs to the block around it.
    if (!line.startsWith(word)) return [];
    return [report('warning', `Unknown declaration: ${word}`, 0, word.length)];
  }
  const value = content.slice(word.length).trim();
  if (REQUIRES_VALUE.has(word) && !value) return [report('error', `${word} requires a value`)];

  const found: Diagnostic[] = [];
  if (word === 'CONFIG' && !CONFIG_VALUE.test(content) && !CONFIG_DECLARATION.test(content)) {
    found.push(report('warning', 'CONFIG syntax: CONFIG name = value'));
  }
  if (word === 'MODE' && !VALID_MODES.has(value)) {
    // The search starts behind the keyword. In `  MODE MODE` it starts at 6 and finds the value at
    // 7, not the keyword at 2.
    const start = line.indexOf(value, line.indexOf(word) + word.length);
    found.push(report('error', `Invalid MODE value "${value}". Use: pty, acp`, start, value.length));
  }
  if (hasOpenString(content)) found.push(report('error', 'Unclosed string literal'));
  return found;
}

/** A backslash takes the character after it out of the count. */
function hasOpenString(content: string): boolean {
  // `"a \"b\" \\"` loses its three escaped pairs and keeps two quotes, so it is closed; an odd
  // count means an open string.
  const quotes = content.replace(/\\./g, '').split('"').length - 1;
  return quotes % 2 === 1;
}
