// The line at the end of a terminal in which a user types. What an agent says meanwhile waits until the line is sent or
// emptied, so that neither runs into the other.

const BOLD = '\x1b[1m';
const PLAIN = '\x1b[0m';

/** They take two columns. */
const WIDE =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Emoji_Presentation}\u3000-\u303f\uff01-\uff60]/u;

export class TypedLine {
  /** What was typed and not sent. */
  text = '';
  readonly #write: (output: string) => void;
  #isShown = false;
  #waiting = '';
  #isAtLineStart = true;

  constructor(write: (output: string) => void) {
    this.#write = write;
  }

  /** Puts the line below all output, with what was typed so far. */
  show(): void {
    this.hide();
    this.startLine();
    this.#output(`${BOLD}> ${this.text}`);
    this.#isShown = true;
  }

  /** Lets the output go on. What was typed stays legible above it, and is there again when the line is shown next. */
  hide(): void {
    if (!this.#isShown) return;
    this.#isShown = false;
    this.#output(this.text ? `${PLAIN}\n` : `\r\x1b[K${PLAIN}`);
    this.#isAtLineStart = true;
    this.#output(this.#waiting);
    this.#waiting = '';
  }

  print(output: string): void {
    if (!output) return;
    if (this.#isShown && this.text) this.#waiting += output;
    else {
      this.hide();
      this.#output(output);
    }
  }

  /** What is printed next begins a line. */
  startLine(): void {
    if (!this.#isAtLineStart) this.print('\n');
  }

  insert(character: string): void {
    if (!this.#isShown) this.show();
    this.text += character;
    this.#output(character);
  }

  eraseLast(): void {
    const characters = [...this.text];
    const erased = characters.pop();
    if (erased === undefined) return;
    if (!this.#isShown) this.show();
    this.text = characters.join('');
    // An erased line break or tab could be anywhere on the screen.
    if (erased < ' ') this.show();
    else this.#output(WIDE.test(erased) ? '\b\b  \b\b' : '\b \b');
    if (!this.text && this.#waiting) this.hide();
  }

  eraseAll(): void {
    while (this.text) this.eraseLast();
  }

  /** The line as it is sent; the next one begins empty. */
  take(): string {
    const { text } = this;
    this.hide();
    this.text = '';
    return text;
  }

  #output(text: string): void {
    if (!text) return;
    this.#write(text);
    this.#isAtLineStart = text.endsWith('\n');
  }
}
