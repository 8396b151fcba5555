// Computed columns: formulas over the other fields of a record, such as {price} * {quantity}. An invalid formula has no
// value.

import type { JsonObject } from '@corvantile/state/messages/json-text.ts';

export type Token =
  { kind: 'ref'; key: string } | { kind: 'num'; value: number } | { kind: 'op'; op: string };

/**
 * Splits a formula into tokens and throws at the first character it can't place. Only space, tab
 * and newline are skipped, so a carriage return is an error. The key between braces is kept
 * exactly as written: `{ a }` asks for the key " a " with its spaces.
 */
export function tokenize(formula: string): Token[] {
  const tokens: Token[] = [];
  for (let index = 0; index < formula.length; ) {
    const char = formula[index]!;
    if (' \t\n'.includes(char)) {
      index++;
    } else if (char === '{') {
      const end = formula.indexOf('}', index);
      if (end < 0) throw new Error('unterminated ref');
      tokens.push({ kind: 'ref', key: formula.slice(index + 1, end) });
      index = end + 1;
    } else if (/[0-9.]/.test(char)) {
      // Takes the whole run of digits and dots and leaves the verdict to Number: "5." gives 5 and
      // "007" gives 7, but "1.2.3" gives NaN, which survives all later arithmetic until
      // computeColumn turns it into null.
      const digits = /^[0-9.]+/.exec(formula.slice(index))![0];
      tokens.push({ kind: 'num', value: Number(digits) });
      index += digits.length;
    } else if ('+-*/()'.includes(char)) {
      tokens.push({ kind: 'op', op: char });
      index++;
    } else {
      throw new Error(`unexpected char: ${char}`);
    }
  }
  return tokens;
}

/** Deeper than any real formula, and far from a stack overflow. */
const DEEPEST = 500;

/** Parses a formula and computes its value. */
export class FormulaParser {
  readonly #tokens: readonly Token[];
  readonly #data: JsonObject;
  #position = 0;
  #depth = 0;

  constructor(tokens: readonly Token[], data: JsonObject) {
    this.#tokens = tokens;
    this.#data = data;
  }

  get atEnd(): boolean {
    return this.#position >= this.#tokens.length;
  }

  parseExpression(): number {
    let value = this.#term();
    // Looping instead of recursing on the right groups from the left: 10 - 2 - 3 becomes 8, then
    // 5. The loop stops at the first other token and leaves it to the caller.
    for (let op = this.#take('+-'); op; op = this.#take('+-')) {
      const next = this.#term();
      value = op === '+' ? value + next : value - next;
    }
    return value;
  }

  #term(): number {
    let value = this.#factor();
    for (let op = this.#take('*/'); op; op = this.#take('*/')) {
      const next = this.#factor();
      value = op === '*' ? value * next : value / next;
    }
    return value;
  }

  #factor(): number {
    // Counts the factors that are still open, not all factors: a long flat sum stays at 1, while
    // each parenthesis or unary minus inside another adds one.
    this.#depth += 1;
    if (this.#depth > DEEPEST) throw new Error('nested too deeply');
    const value = this.#value();
    this.#depth -= 1;
    return value;
  }

  #value(): number {
    // The minus applies to the next factor only, so it binds tighter than `*`, and `--3` gives 3.
    if (this.#take('-')) return -this.#factor();
    if (this.#take('(')) {
      const value = this.parseExpression();
      if (!this.#take(')')) throw new Error('expected )');
      return value;
    }
    const token = this.#tokens[this.#position++];
    if (!token) throw new Error('unexpected end');
    if (token.kind === 'op') throw new Error('bad factor');
    if (token.kind === 'num') return token.value;
    // Own keys only, so `{constructor}` gives 0 instead of something inherited from the prototype.
    const stored = Object.hasOwn(this.#data, token.key) ? this.#data[token.key] : undefined;
    return typeof stored === 'number' && Number.isFinite(stored) ? stored : 0;
  }

  /** Consumes the next token if it is one of these operators. */
  #take(ops: string): string | undefined {
    const token = this.#tokens[this.#position];
    if (token?.kind !== 'op' || !ops.includes(token.op)) return undefined;
    this.#position += 1;
    return token.op;
  }
}

/** Null when the formula is invalid or has no finite value for this record. */
export function computeColumn(formula: unknown, data: JsonObject): number | null {
  if (typeof formula !== 'string') return null;
  try {
    const parser = new FormulaParser(tokenize(formula), data);
    const value = parser.parseExpression();
    // Tokens left over, as in `2 3` or `1)`, make the formula invalid. Only the final value has to
    // be finite: in `1 / (1 / 0)` the inner Infinity still leads to 0.
    return parser.atEnd && Number.isFinite(value) ? value : null;
  } catch {
    return null;
  }
}

export function computedText(value: number | null): string {
  return value === null ? '—' : String(value);
}
