// What the service has to understand of a terminal's output: questions, modes and titles.

// Written in parts, since a regular expression with bare control characters can't be read.
const ESC = '\\x1b';
const END = `(?:\\x07|${ESC}\\\\)`;

// Questions that programs ask their terminal. Replayed, they would be answered again, and the answers would reach
// the shell as typed text.
const QUESTIONS = new RegExp(
  [
    `${ESC}\\[[?>=]?[\\d;]*[cn]`, // device attributes, status and cursor position
    `${ESC}\\[[?]?[\\d;]*\\$p`, // whether a mode is on
    `${ESC}\\[>[\\d;]*q|${ESC}\\[\\?u`, // name and version, keyboard protocol
    `${ESC}\\[(?:1[1-9]|2[01])(?:;\\d*)*t`, // window size and title
    `${ESC}\\](?:4;\\d+|1\\d);\\?${END}`, // colours
    `${ESC}P[+$]q[^\\x1b]*${END}`, // capabilities and settings
  ].join('|'),
  'g',
);

export function withoutQuestions(output: string): string {
  return output.replace(QUESTIONS, '');
}

const MODE_SWITCHES = new RegExp(`${ESC}\\[\\?([\\d;]+)([hl])`, 'g');
const UNFINISHED = new RegExp(`${ESC}(?:\\[(?:\\?[\\d;]*)?)?$`);

/**
 * The modes that are on (another screen, mouse reports, bracketed paste …): a snapshot whose beginning is no longer
 * kept has to set them again.
 */
export class PrivateModes {
  readonly #on = new Set<string>();
  #unfinished = '';

  read(bytes: Buffer): void {
    if (!this.#unfinished && !bytes.includes(0x1b)) return;
    const text = this.#unfinished + bytes.toString('latin1');
    for (const [, modes = '', switched] of text.matchAll(MODE_SWITCHES)) {
      for (const mode of modes.split(';')) {
        if (switched === 'h') this.#on.add(mode);
        else this.#on.delete(mode);
      }
    }
    this.#unfinished = UNFINISHED.exec(text)?.[0] ?? '';
  }

  restore(): string {
    return [...this.#on].map((mode) => `\x1b[?${mode}h`).join('');
  }
}

const TITLE = new RegExp(`${ESC}\\][02];([^\\x07\\x1b]*)${END}`, 'g');

/** The newest window title that the output sets. */
export function titleIn(bytes: Buffer): string | undefined {
  if (!bytes.includes('\x1b]')) return undefined;
  return [...bytes.toString().matchAll(TITLE)].at(-1)?.[1];
}

export interface TerminalNotice {
  /** Empty when the program names none. */
  title: string;
  text: string;
}

// A number after the 9 reports progress and notifies nobody.
const NOTICE = new RegExp(
  `${ESC}\\](?:9;(?!\\d+(?:;|${END}))|777;notify;([^;\\x07\\x1b]*);)([^\\x07\\x1b]*)${END}`,
  'g',
);

/** What programs want to notify the person of who looks at the terminal, or doesn't. */
export function noticesIn(bytes: Buffer): TerminalNotice[] {
  if (!bytes.includes('\x1b]')) return [];
  return [...bytes.toString().matchAll(NOTICE)].map(([, title = '', text = '']) => ({ title, text }));
}
