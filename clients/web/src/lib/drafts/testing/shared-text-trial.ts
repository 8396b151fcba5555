// Several users write one description at the same time, over a line with delays, cuts and lost answers. Counts what becomes
// of their words. The service keeps whatever was saved last, so not every word can be saved.

import { serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';
import {
  hasArrived,
  isOverwritten,
  isSameText,
  mergeDocumentTexts,
} from '@/components/block-editor/document-versions.ts';
import { dice, sleep, VirtualClock } from '@/lib/testing/virtual-clock.ts';
import { type AutosavedText, autosavedTextOf } from '../autosaved-text.ts';

export interface SharedTextTrial {
  seed: number;
  /** Words of each writer. */
  words: number;
  /** For each writer the longest time that a request or a reply is on its way, in milliseconds. */
  delays: readonly number[];
  /** One in so many requests fails, half of them after the service has done what was asked. 0: none. */
  failures?: number;
}

export interface Outcome {
  /** Words that nobody has deleted, and that are gone. */
  lost: number;
  doubled: number;
  /** Words that were deleted, and are there again. */
  back: number;
}

interface Line {
  id: string;
  type: string;
  content: { type: string; text: string; styles: object }[];
}

const lineOf = (id: string, text: string): Line => ({
  id,
  type: 'paragraph',
  content: text ? [{ type: 'text', text, styles: {} }] : [],
});
const textOf = ({ content }: Line) => content.map(({ text }) => text).join('');
const wordsOf = (document: string) =>
  (JSON.parse(document) as Line[]).flatMap((line) => textOf(line).match(/\w+/g) ?? []);

const SYLLABLES = 'ba cro de fi gu hal jo ku lem mi no pra qui ros su tev ul vo wyn xa ye zim'.split(' ');

/** The description at the service, and everybody's window of it. */
class Ticket {
  content = JSON.stringify(['one', 'two', 'three'].map((word) => lineOf(word, word)));
  revision = 0;
  readonly windows: Window[] = [];

  save(content: string): void {
    this.content = content;
    this.revision++;
    for (const window of this.windows) void window.hear();
  }
}

class Window {
  readonly #ticket: Ticket;
  readonly #trial: SharedTextTrial;
  readonly #roll: (sides: number) => number;
  readonly #name: string;
  readonly #longestDelay: number;
  readonly #text: AutosavedText;
  #stored: { content: string; revision: number };
  #shown: string;
  #lines = 0;
  readonly written: string[] = [];
  readonly deleted: string[] = [];

  constructor(ticket: Ticket, trial: SharedTextTrial, name: string, roll: (sides: number) => number) {
    this.#ticket = ticket;
    this.#trial = trial;
    this.#name = name;
    this.#longestDelay = trial.delays[ticket.windows.length]!;
    this.#roll = roll;
    this.#stored = ticket;
    this.#stored = this.#read();
    this.#shown = ticket.content;
    this.#text = autosavedTextOf(`${name} ${trial.seed}`, ticket.content, {
      delayMs: 800,
      merge: mergeDocumentTexts,
      isOverwritten,
      hasArrived,
      isSame: isSameText,
      latest: async () => (await this.#call(() => this.#read())).content,
      save: async (content) => {
        this.#receive(
          await this.#call(() => {
            ticket.save(content);
            return this.#read();
          }),
        );
      },
    });
    this.#text.attach(() => this.#render());
  }

  #read = () => ({ content: this.#ticket.content, revision: this.#ticket.revision });

  #delay = () => sleep(5 + this.#roll(this.#longestDelay));

  async #call<Reply>(work: () => Reply): Promise<Reply> {
    const fate = this.#trial.failures ? this.#roll(2 * this.#trial.failures) : -1;
    await this.#delay();
    if (fate === 0) throw serviceErrorToError({ kind: 'network', message: 'cut' });
    const reply = work();
    await this.#delay();
    if (fate === 1) throw serviceErrorToError({ kind: 'network', message: 'lost answer' });
    return reply;
  }

  #receive(stored: { content: string; revision: number }): void {
    if (stored.revision <= this.#stored.revision) return;
    this.#stored = stored;
    this.#render();
  }

  /** An event tells that the ticket has changed, and the window fetches it. */
  async hear(): Promise<void> {
    await this.#delay();
    const stored = await this.#call(() => this.#read()).catch(() => undefined);
    if (stored) this.#receive(stored);
  }

  #render(): void {
    this.#shown = this.#text.show(this.#stored.content);
  }

  /** Writes a few words, then pauses. */
  async write(): Promise<void> {
    const { words } = this.#trial;
    while (this.written.length < words) {
      const place = this.#roll(3);
      for (let count = 1 + this.#roll(6); count > 0; count--) {
        this.#edit(place);
        await sleep(150 + this.#roll(300));
      }
      await sleep(500 + this.#roll(4000));
    }
  }

  #edit(place: number): void {
    const lines = JSON.parse(this.#shown) as Line[];
    const line = lines[((place * lines.length) / 3) | 0]!;
    const words = textOf(line).split(' ').filter(Boolean);
    if (this.#roll(12) === 0 && words.length > 1) {
      this.deleted.push(...words.splice(this.#roll(words.length), 1));
    } else {
      const word = this.#newWord();
      // Most often a user continues at the end, or behind their last word.
      const last = words.indexOf(this.written.at(-1) ?? '');
      this.written.push(word);
      words.splice(
        last >= 0 ? last + 1 : this.#roll(3) ? words.length : this.#roll(words.length + 1),
        0,
        word,
      );
    }
    line.content = lineOf('', words.join(' ')).content;
    if (words.length > 25)
      lines.splice(lines.indexOf(line) + 1, 0, lineOf(`${this.#name}${++this.#lines}`, ''));
    this.#shown = JSON.stringify(lines);
    this.#text.write(this.#shown);
  }

  /** Words that differ as real ones do: by similar ones a correction is known. */
  #newWord(): string {
    const syllables = Array.from(
      { length: 2 + this.#roll(2) },
      () => SYLLABLES[this.#roll(SYLLABLES.length)],
    );
    return `${syllables.join('')}${this.written.length}${this.#name}`;
  }

  /** As when the connection is back. */
  retry(): void {
    this.#text.flush();
  }

  close(): void {
    this.#text.listener = undefined;
  }
}

export async function runSharedTextTrial(trial: SharedTextTrial): Promise<Outcome> {
  const clock = new VirtualClock();
  try {
    const roll = dice(trial.seed);
    const ticket = new Ticket();
    for (const name of 'abc'.slice(0, trial.delays.length))
      ticket.windows.push(new Window(ticket, trial, name, roll));
    let writing = trial.delays.length;
    for (const window of ticket.windows) void window.write().then(() => writing--);
    while (writing > 0) await clock.passTime(10_000);
    trial.failures = 0;
    for (const window of ticket.windows) window.retry();
    await clock.passTime(120_000);
    for (const window of ticket.windows) window.close();
    const left = wordsOf(ticket.content);
    const deleted = new Set(ticket.windows.flatMap((window) => window.deleted));
    const written = ticket.windows.flatMap((window) => window.written);
    return {
      lost: written.filter((word) => !deleted.has(word) && !left.includes(word)).length,
      doubled: left.length - new Set(left).size,
      back: left.filter((word) => deleted.has(word)).length,
    };
  } finally {
    clock.dispose();
  }
}
