// A look at Markdown before it is parsed. Thousands of nested quotes and lists crash the parser, or the page that draws
// its result; emphasis marks that are never closed keep it busy for minutes, as do short rows below a very wide table
// head, which are filled up with empty cells. Such a text is shown as it was typed.

/** Of quotes and lists. */
const MOST_LEVELS = 100;
/** In tenths, since a mark in code weighs little: what looks like code here may be none for the parser. */
const MOST_OPEN = 1000;
/** Of one paragraph, with those that are closed and those in words. An ordinary text of 300 KB has half as many. */
const MOST_MARKS = 50_000;
/** For each headline that is underlined the parser goes through everything before it. */
const MOST_UNDERLINES = 2000;
/** Of all tables together, with those that the parser adds. */
const MOST_CELLS = 20_000;
/** The rich-text editor takes about a millisecond for each. */
export const MOST_CELLS_TO_EDIT = 3000;

/** Lines that go on with the text of a quote or an item, at the margin. For each the parser goes through the others. */
const MOST_LINES_AT_MARGIN = 3000;

/** What begins a quote, an item or a footnote, with the blanks before it. */
const CONTAINER = /([ \t]*)(>|[-+*](?=[ \t]|$)|\d{1,9}[.)](?=[ \t]|$)|\[\^[^\]\s]+\]:)/y;
/** A line across the page, not a list in a list. */
const ROW = /([-*])(?:[ \t]*\1){2,}[ \t]*$/y;
const UNDERLINE = /^[ \t>]*(?:=+|-+)[ \t]*$/;
/** The line below the head of a table, or a part of one. */
const COLUMNS = /^[ \t>]*[-|:][-|: \t]*$/;
const FENCE = /[ \t]*(`{3,}|~{3,})/y;
const BLANK_LINE = /^[ \t>]*$/;
/** Further in, or with a number, it may go on with the paragraph above. */
const ITEM = /^ {0,3}[-+*][ \t]+\S/;
const MARK = /\\.|`+|\*+|_+|~+|[[\]()]|<[!?]/g;
const OPENING: Partial<Record<string, string>> = { ']': '[', ')': '(' };
const PUNCTUATION = /[\p{P}\p{S}]/u;

/** Whether the text is better shown as it was typed than parsed. Takes one pass, however it is made. */
export function isDeepMarkdown(text: string, mostCells = MOST_CELLS): boolean {
  const marks = new OpenMarks();
  const margin = new LinesAtMargin();
  let fence = '';
  let underlines = 0;
  let isAfterText = false;
  let columns = 0;
  let cells = 0;
  for (const line of text.split(/\r\n?|\n/)) {
    const { levels, end } = containersOf(line);
    if (levels > MOST_LEVELS) return true;
    if (isAfterText && UNDERLINE.test(line) && ++underlines > MOST_UNDERLINES) return true;
    const [run = ''] = matches(FENCE, line, end)?.slice(1) ?? [];
    if (!fence) fence = run;
    else if (run.startsWith(fence)) fence = '';
    if (margin.isTooMuch(line, levels, isAfterText && !fence)) return true;
    if (isAfterText) columns = Math.max(columns, columnsIn(line));
    isAfterText = !BLANK_LINE.test(line);
    if (!isAfterText) columns = 0;
    cells += columns;
    if (cells > mostCells) return true;
    if (!isAfterText || ITEM.test(line)) marks.endParagraph();
    if (marks.isTooMuch(line, end, fence !== '')) return true;
  }
  return false;
}

const columnsIn = (line: string): number =>
  line.includes('|') && COLUMNS.test(line) ? (line.match(/-+/g)?.length ?? 0) : 0;

function matches(pattern: RegExp, line: string, at: number): RegExpExecArray | null {
  pattern.lastIndex = at;
  return pattern.exec(line);
}

/** How deep the line lies, and where its own text begins. Each level takes a mark, or two blanks below the level's first line. */
function containersOf(line: string): { levels: number; end: number } {
  let levels = 0;
  let end = 0;
  let before: string | undefined;
  for (;;) {
    const [all, blanks = '', mark = ''] = matches(CONTAINER, line, end) ?? [];
    if (all === undefined) return { levels, end };
    if (mark !== before && matches(ROW, line, end + blanks.length)) return { levels, end: line.length };
    levels += 1 + Math.floor(blanks.replaceAll('\t', '    ').length / 2);
    end += all.length;
    before = mark;
  }
}

class LinesAtMargin {
  #count = 0;
  #isContained = false;

  /** Reads on in the text. */
  isTooMuch(line: string, levels: number, isAfterText: boolean): boolean {
    const isAtMargin = levels === 0 && !/^[ \t]/.test(line);
    if (levels > 0) this.#isContained = true;
    else if (isAtMargin && !isAfterText && line !== '') this.#isContained = false;
    if (isAtMargin && isAfterText && this.#isContained) this.#count += 1;
    return this.#count > MOST_LINES_AT_MARGIN;
  }
}

/** The marks of one paragraph that wait for their other half. */
class OpenMarks {
  #open: Record<string, number> = {};
  #weight = 0;
  #count = 0;
  /** The backticks that began the code in which the text is. */
  #code = '';

  endParagraph(): void {
    this.#open = {};
    this.#weight = 0;
    this.#count = 0;
    this.#code = '';
  }

  /** Reads on in the paragraph. */
  isTooMuch(line: string, from: number, isFenced: boolean): boolean {
    MARK.lastIndex = from;
    for (let found = MARK.exec(line); found; found = MARK.exec(line)) {
      this.#take(found[0], line[found.index - 1], line[MARK.lastIndex], isFenced);
      if (this.#weight > MOST_OPEN || this.#count > MOST_MARKS) return true;
    }
    return false;
  }

  #take(run: string, before: string | undefined, after: string | undefined, isFenced: boolean): void {
    const kind = run[0]!;
    // Code is full of parentheses.
    if (kind !== '(' && kind !== ')') this.#count += 1;
    if (kind === '\\') return;
    if (kind === '`') {
      if (!this.#code) this.#code = run;
      else if (this.#code === run) this.#code = '';
      return;
    }
    // Two of them are one level: bold in bold in bold.
    const weight = Math.ceil(run.length / 2) * (isFenced || this.#code ? 1 : 10);
    const { opens, closes } = sidesOf(kind, before, after);
    if (closes && this.#close(OPENING[kind] ?? kind, weight)) return;
    // The parser looks through the whole paragraph for what it might close.
    if (closes && kind !== ')') this.#weight += 1;
    if (opens) this.#add(kind, weight);
  }

  #add(kind: string, weight: number): void {
    this.#open[kind] = (this.#open[kind] ?? 0) + weight;
    this.#weight += weight;
  }

  #close(kind: string, weight: number): boolean {
    const open = this.#open[kind] ?? 0;
    if (open > 0) this.#add(kind, -Math.min(open, weight));
    return open > 0;
  }
}

/** Whether a run of marks may begin or end something, by the characters beside it. */
function sidesOf(kind: string, before: string | undefined, after: string | undefined) {
  // The title of a link, in parentheses, and a comment may go on to the end of the paragraph.
  if ('[(<'.includes(kind)) return { opens: true, closes: false };
  if (kind in OPENING) return { opens: false, closes: true };
  const [left, right] = [sideOf(before), sideOf(after)];
  const opens = right === 'word' || (right === 'sign' && left !== 'word');
  const closes = left === 'word' || (left === 'sign' && right !== 'word');
  if (kind !== '_') return { opens, closes };
  return { opens: opens && (left !== 'word' || !closes), closes: closes && (right !== 'word' || !opens) };
}

function sideOf(character: string | undefined): 'blank' | 'sign' | 'word' {
  if (!character?.trim()) return 'blank';
  return PUNCTUATION.test(character) ? 'sign' : 'word';
}
