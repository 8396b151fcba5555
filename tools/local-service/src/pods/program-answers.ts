// Programs ask their terminal for its features and the cursor's place, and take a second answer for typed keys. A pod may be
// open on several machines, each with a terminal that answers: only that of the client who typed last is heard.
import type { RelayClient } from './relay-client.ts';

// Written in parts, since a regular expression with bare control characters can't be read.
const ESC = '\\x1b';
const END = `(?:\\x07|${ESC}\\\\)`;

/** A terminal sends each answer by itself. */
const ANSWER = new RegExp(
  `^(?:${[
    `${ESC}\\[[?>=]?[\\d;]*[cn]`, // device attributes and status
    `${ESC}\\[\\??\\d+;\\d+R`, // the cursor's place
    `${ESC}\\[\\??[\\d;]+\\$y`, // whether a mode is on
    `${ESC}\\[\\?\\d+u`, // keyboard protocol
    `${ESC}\\[\\d+(?:;\\d+)*t`, // window size
    `${ESC}\\](?:[lL]|4;|1\\d;)[^\\x07\\x1b]*${END}`, // titles and colours
    `${ESC}P[^\\x1b]*${ESC}\\\\`, // name and version, capabilities and settings
  ].join('|')})$`,
);
const CURSOR_QUESTION = new RegExp(`${ESC}\\[6n`, 'g');
const CURSOR_ANSWER = new RegExp(`^${ESC}\\[\\d+;\\d+R$`);
/** The key F3 with Shift, Alt or Ctrl looks like the answer of a terminal whose cursor is in the first line. */
const KEY = new RegExp(`^${ESC}\\[1;(?:[2-9]|1[0-6])R$`);
/** Terminals report their focus unasked; that is no typing. */
const FOCUS_REPORT = new RegExp(`^${ESC}\\[[IO]$`);

export class ProgramAnswers {
  readonly #clients: ReadonlySet<RelayClient>;
  /** The client that typed last. */
  #answering: RelayClient | undefined;
  /** How often a client will still tell the cursor's place. */
  readonly #due = new WeakMap<RelayClient, number>();

  /** `clients` are those that are connected, at any time. */
  constructor(clients: ReadonlySet<RelayClient>) {
    this.#clients = clients;
  }

  /** Takes note of what a program asks. */
  read(output: Buffer): void {
    if (!output.includes('\x1b[6n')) return;
    const questions = [...output.toString('latin1').matchAll(CURSOR_QUESTION)].length;
    for (const client of this.#clients) this.#due.set(client, (this.#due.get(client) ?? 0) + questions);
  }

  /** Whether the program is to get this input. */
  accepts(input: Buffer, client: RelayClient): boolean {
    const text = input[0] === 0x1b ? input.toString('latin1') : '';
    if (FOCUS_REPORT.test(text)) return true;
    if (!this.#isAnswer(text, client)) {
      this.#answering = client;
      return true;
    }
    if (!this.#answering || !this.#clients.has(this.#answering)) this.#answering = client;
    return this.#answering === client;
  }

  #isAnswer(text: string, client: RelayClient): boolean {
    if (!CURSOR_ANSWER.test(text)) return ANSWER.test(text);
    const due = this.#due.get(client) ?? 0;
    if (due > 0) this.#due.set(client, due - 1);
    return due > 0 || !KEY.test(text);
  }
}
