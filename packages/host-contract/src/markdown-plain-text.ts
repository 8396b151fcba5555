// What programs and developers write as plain text keeps its characters, where Markdown would take them for formatting or for
// something that isn't shown.

import type { MarkdownIt, Token } from 'markdown-it';

export function keepPlainText(parser: MarkdownIt): void {
  keepLinesWithBrackets(parser);
  keepWholeRows(parser);
  keepIndentation(parser);
  keepCode(parser);
}

const WEB_ADDRESS = /^(?:https?:\/\/|mailto:)/i;

/**
 * The lines that define something, such as "[1]: https://…", and whether that is a link. It is one only if the line holds an
 * address and the text uses its label: "[Status]: failed" doesn't.
 */
function definitionsIn(tokens: readonly Token[]): Map<number, boolean> {
  const labelOf = ({ meta }: Token) => meta?.label as string | undefined;
  const used = new Set<string | undefined>();
  for (const token of tokens.flatMap(({ children }) => children ?? [])) {
    const [, address] = token.attrs?.[0] ?? [];
    const isFootnote = labelOf(token)?.startsWith('^');
    if (WEB_ADDRESS.test(String(address)) && !isFootnote) used.add(labelOf(token));
  }
  // Of two with the same label, the first counts.
  return new Map(tokens.filter(isDefinition).map((token) => [token.map![0], used.delete(labelOf(token))]));
}

const isDefinition = ({ type }: Token) => type === 'reference_definition';

/** Which labels a text uses is known at its end. If it doesn't use all, it is read once more. */
function keepLinesWithBrackets(parser: MarkdownIt): void {
  const readParagraph = parser.block.ruler.getRules('').at(-1)!;
  parser.block.ruler.before(
    'reference',
    'line with brackets',
    (state, line, endLine, isEndOfParagraph) => {
      const isLink = (state.env.definitions as Map<number, boolean> | undefined)?.get(line);
      if (isEndOfParagraph) return isLink === true;
      return isLink === false && readParagraph(state, line, endLine, false);
    },
    { alt: ['paragraph'] },
  );
  parser.core.ruler.disable('strip_references');
  parser.core.ruler.push('definitions', (state) => {
    const definitions = definitionsIn(state.tokens);
    const isWhole = state.env.definitions || [...definitions.values()].every(Boolean);
    state.tokens = isWhole
      ? state.tokens.filter((token) => !isDefinition(token))
      : parser.parse(state.src, { definitions });
  });
}

/** The parser drops what follows the last column, as in a cell with the command "grep a | sort". */
function keepWholeRows(parser: MarkdownIt): void {
  const [readTable] = parser.block.ruler.getRules('');
  parser.block.ruler.at(
    'table',
    (state, line, endLine, isSilent) => {
      const start = state.tokens.length;
      if (!readTable!(state, line, endLine, isSilent)) return false;
      const textOf = (row: number) =>
        state.src.slice(state.bMarks[row]! + state.tShift[row]!, state.eMarks[row]);
      let [row, cells]: [number, Token[]] = [line, []];
      for (const token of state.tokens.slice(start)) {
        if (token.type === 'tr_open') [row, cells] = [token.map![0], []];
        if (token.type === 'inline') cells.push(token);
        if (token.type === 'tr_close') completeRow(textOf(row), cells);
      }
      return true;
    },
    { alt: ['paragraph', 'reference'] },
  );
}

/** If a row has too many cells, a "|" in code separates none. What is still too much belongs to the last cell. */
function completeRow(row: string, cells: readonly Token[]): void {
  const texts = row.trim().split(/(?<!\\)\|/);
  if (!texts[0]) texts.shift();
  while (texts.length > cells.length && !texts.at(-1)!.trim()) texts.pop();
  if (texts.length <= cells.length) return;
  const withCode = joinCode(texts);
  const all = withCode.length < cells.length ? texts : withCode;
  const last = cells.length - 1;
  for (const [index, cell] of cells.entries()) {
    const text = index < last ? all[index]! : all.slice(last).join('|');
    cell.content = text.replaceAll('\\|', '|').trim();
  }
}

function joinCode(texts: readonly string[]): string[] {
  const joined: string[] = [];
  let isInCode = false;
  for (const text of texts) {
    joined.push(isInCode ? `${joined.pop()}|${text}` : text);
    if (text.split('`').length % 2 === 0) isInCode = !isInCode;
  }
  return joined;
}

/** Of the lines of a paragraph, as in a stack trace or in YAML. */
function keepIndentation(parser: MarkdownIt): void {
  parser.inline.ruler.at('newline', (state, isSilent) => {
    if (state.src[state.pos] !== '\n') return false;
    if (!isSilent) {
      const isHard = state.pending.endsWith('  ');
      state.pending = state.pending.trimEnd();
      state.push(isHard ? 'hardbreak' : 'softbreak', 'br', 0);
    }
    state.pos += 1;
    return true;
  });
}

const CODE = new RegExp(
  [
    // A path of Windows, such as C:\new\_folder or \\server\_share.
    /(?:(?<=\b[A-Za-z]:)|(?<![^\s"'(])(?=\\\\\w+\\))(?:\\+(?:\*(?!\*))?[^\s\\"'`*<>|\])]*)+/,
    // A command that continues in the next line.
    /(?<= )\\(?=\n)/,
    // handlers[name](event) and steps[0](...)
    /(?<=\w)\[[^[\]\n]*\]\((?=(?:\w*|\.{3})\))/,
    // Names with a meaning in Python, JavaScript or C. Others, as __important__, are bold.
    /(?<!\w)__(?:FILE|LINE|dict|dirname|doc|file|filename|init|main|mocks|name|post_init|proto|str|tests)__(?!\w)/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'y',
);

function keepCode(parser: MarkdownIt): void {
  parser.inline.ruler.before('escape', 'code', (state, isSilent) => {
    CODE.lastIndex = state.pos;
    const [code] = CODE.exec(state.src) ?? [];
    if (!code || state.pos + code.length > state.posMax) return false;
    if (!isSilent) state.pending += code;
    state.pos += code.length;
    return true;
  });
  parser.inline.State = class extends parser.inline.State {
    override scanDelims(start: number, canSplitWord: boolean) {
      const marks = super.scanDelims(start, canSplitWord);
      if (this.src[start] !== '*') return marks;
      const around = this.src.slice(Math.max(start - 1, 0), start + marks.length + 2);
      // As in src/**/*.ts, while "**src/**." is bold.
      if (/^\/\*+(?:\/|\.\w)/.test(around)) return { ...marks, can_open: false, can_close: false };
      // As in width*height, 2**10 or "Nutzer*innen".
      return /^[a-z\d](?:\*[a-z\d]|\*\*\d)/i.test(around) ? { ...marks, can_open: false } : marks;
    }
  };
}
