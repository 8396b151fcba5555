// What programs and developers write as plain text keeps its characters, where Markdown would take them for formatting or for
// something that isn't shown.

import type { MarkdownIt, Token } from 'markdown-it';

export function keepPlainText(parser: MarkdownIt): void {
  keepLinesWithBrackets(parser);
  keepWholeRows(parser);
  keepIndentation(parser);
  keepCode(parser);
}

/** Lines such as "[1]: https://…", by their number. */
type Definitions = {
  /** They define a link and aren't shown. */
  links: Set<number>;
  /** They are shown, as any other line. */
  texts: Set<number>;
};

const WEB_ADDRESS = /^(?:https?:\/\/|mailto:)/i;

const isDefinition = ({ type }: Token) => type === 'reference_definition';
/** Of a definition, or of a link or picture that has its address from one. */
const labelOf = ({ meta }: Token) => meta?.label as string | undefined;

/** A line defines a link only if it holds an address and the text uses its label: "[Status]: failed" doesn't. */
function definitionsIn(tokens: readonly Token[]): Definitions {
  const used = new Set<string>();
  for (const token of tokens.flatMap(({ children }) => children ?? [])) {
    const label = labelOf(token);
    if (!label || label.startsWith('^')) continue;
    const [, address] = token.attrs![0]!;
    if (WEB_ADDRESS.test(String(address))) used.add(label);
  }
  const definitions: Definitions = { links: new Set(), texts: new Set() };
  for (const token of tokens.filter(isDefinition)) {
    // Of two with the same label, the first counts.
    const isLink = used.delete(labelOf(token)!);
    definitions[isLink ? 'links' : 'texts'].add(token.map![0]);
  }
  return definitions;
}

/** Which labels a text uses is known at its end. If it doesn't use all, it is read once more. */
function keepLinesWithBrackets(parser: MarkdownIt): void {
  const readParagraph = parser.block.ruler.getRules('').at(-1)!;
  parser.block.ruler.before(
    'reference',
    'line with brackets',
    (state, line, endLine, isEndOfParagraph) => {
      const { links, texts } = state.env as Partial<Definitions>;
      if (isEndOfParagraph) return links?.has(line) === true;
      return texts?.has(line) === true && readParagraph(state, line, endLine, false);
    },
    { alt: ['paragraph'] },
  );
  parser.core.ruler.disable('strip_references');
  parser.core.ruler.push('definitions', (state) => {
    const definitions = definitionsIn(state.tokens);
    const isReadAgain = 'texts' in state.env;
    if (definitions.texts.size > 0 && !isReadAgain) state.tokens = parser.parse(state.src, definitions);
    else state.tokens = state.tokens.filter((token) => !isDefinition(token));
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

/** Puts the rest of a row into its last cell. */
function completeRow(row: string, cells: readonly Token[]): void {
  const texts = row.trim().split(/(?<!\\)\|/);
  if (!texts[0]) texts.shift();
  while (texts.length > cells.length && !texts.at(-1)!.trim()) texts.pop();
  if (texts.length <= cells.length) return;
  const rest = texts.slice(cells.length - 1).join('|');
  cells.at(-1)!.content = rest.replaceAll('\\|', '|').trim();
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
    /(?:(?<=\b[A-Za-z]:)|(?<![^\s"'(])(?=\\\\\w+\\))(?:\\+\*?[^\s\\"'`*<>|\])]*)+/,
    // A command that continues in the next line.
    /(?<= )\\(?=\n)/,
    // handlers[name](event)
    /(?<=\w)\[[^[\]\n]*\]\((?!\w+:|\.{0,2}\/|#|<)/,
    // __init__ and __FILE__
    /(?<!\w)__(?:[a-z\d_]+|[A-Z\d_]+)__(?!\w)/,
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
      const around = `${this.src[start - 1]}${this.src[start + marks.length]}`;
      // As in src/**/*.ts.
      if (/^\/[/.]$/.test(around)) return { ...marks, can_open: false, can_close: false };
      // As in 2*3 or width*height.
      return /^[a-z\d]{2}$/i.test(around) ? { ...marks, can_open: false } : marks;
    }
  };
}
