// What the service has to understand of a terminal's output: questions, modes and titles.
import type { TerminalSize } from './relay-frames.ts';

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
    // Colours, one or several. Its end is looked for first: without one, every part would be tried as the last.
    `${ESC}\\](?:4|1\\d);(?=[^\\x07\\x1b]*${END})(?:[^;\\x07\\x1b]*;)*\\?(?:;[^\\x07\\x1b]*)?${END}`,
    `${ESC}P[+$]q[^\\x1b]*${END}`, // capabilities and settings
  ].join('|'),
  'g',
);

const FOCUS_REPORTS = '1004';
const MODE_SWITCHES = new RegExp(`${ESC}\\[\\?([\\d;]+)([hl])|${ESC}c`, 'g');
const UNFINISHED = new RegExp(`${ESC}(?:\\[(?:\\?[\\d;]{0,100})?)?$`);

/**
 * Output as it is shown to a terminal that comes later: nothing in it makes that terminal say something. The request
 * for focus reports is removed as well: a terminal answers it at once, and the answer would go to the program that runs
 * by now.
 */
export function forReplay(output: string): string {
  return output.replace(QUESTIONS, '').replace(MODE_SWITCHES, (whole, modes?: string, switched?: string) => {
    if (switched !== 'h' || !modes?.includes(FOCUS_REPORTS)) return whole;
    return switchModes(
      modes.split(';').filter((mode) => mode !== FOCUS_REPORTS),
      'h',
    );
  });
}

type Switch = 'h' | 'l';
const switchModes = (modes: string[], to: Switch) =>
  modes.length > 0 ? `\x1b[?${modes.join(';')}${to}` : '';

/** On in every terminal that was reset: lines wrap, the cursor shows. */
const ON_AT_FIRST = new Set(['7', '25']);
const OTHER_SCREEN = ['47', '1047', '1049'];

/** The modes that programs have switched (another screen, mouse reports, a hidden cursor …), as they are after some output. */
export class PrivateModes {
  /** Those that are no longer as a reset leaves them. */
  #switched = new Map<string, Switch>();
  #unfinished = '';

  constructor(before?: PrivateModes) {
    if (!before) return;
    this.#switched = new Map(before.#switched);
    this.#unfinished = before.#unfinished;
  }

  read(bytes: Buffer): void {
    if (!this.#unfinished && !bytes.includes(0x1b)) return;
    const text = this.#unfinished + bytes.toString('latin1');
    for (const [, modes, switched] of text.matchAll(MODE_SWITCHES)) {
      if (modes === undefined) this.#switched.clear();
      for (const mode of modes?.split(';') ?? []) {
        if ((switched === 'h') === ON_AT_FIRST.has(mode)) this.#switched.delete(mode);
        else this.#switched.set(mode, switched as Switch);
      }
    }
    this.#unfinished = UNFINISHED.exec(text)?.[0] ?? '';
  }

  /** Whether a program fills the screen, as editors do. */
  get isOnOtherScreen(): boolean {
    return OTHER_SCREEN.some((mode) => this.#switched.has(mode));
  }

  /** What brings a terminal that was reset into these modes, but for reports of its focus. */
  restore(): string {
    return [...this.#switched]
      .filter(([mode]) => mode !== FOCUS_REPORTS)
      .map(([mode, switched]) => switchModes([mode], switched))
      .join('');
  }

  restoreFocusReports(): string {
    return this.#switched.has(FOCUS_REPORTS) ? switchModes([FOCUS_REPORTS], 'h') : '';
  }
}

/** Where a line or a sequence begins, and something can be inserted: output may begin in the middle of a sequence. */
const BOUNDARY = new RegExp(`[\\r\\n]|${ESC}(?!\\\\|$)`);
const WHOLE_SCREEN = Buffer.from('\x1b7\x1b[r\x1b8');

/**
 * The first output after a resize. A terminal that is resized scrolls its whole screen again, and programs rely on that;
 * but a client's terminal may have had the new size all along, and would keep the scrolling region of the former one.
 * Unchanged when nothing can be inserted.
 */
export function withWholeScreen(output: Buffer): Buffer {
  const at = output.toString('latin1').search(BOUNDARY);
  return at === -1 ? output : Buffer.concat([output.subarray(0, at), WHOLE_SCREEN, output.subarray(at)]);
}

/** Output, and the size of the terminal in which it was printed. */
export interface Printed {
  readonly bytes: Buffer;
  readonly size: TerminalSize;
}

const OWN_SIZE = '\x1b[?8t';

/**
 * Output from that byte on, with the sizes in which it was printed. A terminal that reads it in another one would wrap the
 * lines that were overwritten, such as those of progress bars, and show each of them.
 */
export function withSizes(output: readonly Printed[], start: number): string {
  let shown = '';
  let present: TerminalSize | undefined;
  let skipped = start;
  for (const { bytes, size } of output) {
    const piece = bytes.toString('latin1', Math.min(skipped, bytes.length));
    skipped -= Math.min(skipped, bytes.length);
    const at = size === present ? -1 : present ? piece.search(BOUNDARY) : 0;
    if (at === -1) {
      shown += piece;
      continue;
    }
    present = size;
    shown += `${piece.slice(0, at)}\x1b[?8;${size.rows};${size.cols}t${piece.slice(at)}`;
  }
  return shown + OWN_SIZE;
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

// A number after the 9 reports progress and is no notification.
const NOTICE = new RegExp(
  `${ESC}\\](?:9;(?!\\d+(?:;|${END}))|777;notify;([^;\\x07\\x1b]*);)([^\\x07\\x1b]*)${END}`,
  'g',
);

/** Notifications that programs send to the user through the terminal. */
export function noticesIn(bytes: Buffer): TerminalNotice[] {
  if (!bytes.includes('\x1b]')) return [];
  return [...bytes.toString().matchAll(NOTICE)].map(([, title = '', text = '']) => ({ title, text }));
}
