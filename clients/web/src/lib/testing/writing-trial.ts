// Several users write at the same place, over lines with delays, cuts and lost answers. Counts what becomes of their words.

import { serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';
import { type Dice, dice } from '@corvantile/state/testing/dice.ts';
import { sleep, VirtualClock } from './virtual-clock.ts';

export interface WritingTrial {
  /** The same seed gives the same run. */
  seed: number;
  /** Words of each user. */
  words: number;
  /** For each user the longest time that a request or a reply is on its way, in milliseconds. */
  delays: readonly number[];
  /** One in so many requests fails, half of them after the service has done what was asked. */
  failures?: number;
  /** Users show another screen now and then, often right after they have written something. */
  isLeaving?: boolean;
}

export interface Outcome {
  /** Words that nobody has deleted, and that are gone. */
  lost: number;
  doubled: number;
  /** Words that were deleted, and are there again. */
  back: number;
}

/** What the users write, with a window for each of them. */
export interface SharedText {
  /** Lets the user change one of three paragraphs in their window. */
  edit(writer: Writer, paragraph: number): void;
  /** Closes the screen of a user, whose window stays open. */
  leave(writer: Writer): void;
  comeBack(writer: Writer): void;
  /** As when a broken connection is back. */
  reconnect(): void;
  /** What the service has in the end. */
  stored(): string;
  close(): void;
}

const SYLLABLES = 'ba cro de fi gu hal jo ku lem mi no pra qui ros su tev ul vo wyn xa ye zim'.split(' ');

export class Writer {
  readonly index: number;
  readonly written: string[] = [];
  readonly deleted: string[] = [];
  readonly #trial: WritingTrial;
  readonly #roll: Dice;

  constructor(index: number, trial: WritingTrial, roll: Dice) {
    this.index = index;
    this.#trial = trial;
    this.#roll = roll;
  }

  /** For a request, a reply or an event. */
  delay(): Promise<void> {
    return sleep(5 + this.#roll(this.#trial.delays[this.index]!));
  }

  /** Lets the service do something for this user. */
  async call<Reply>(work: () => Reply): Promise<Reply> {
    const { failures = 0 } = this.#trial;
    const fate = failures ? this.#roll(2 * failures) : -1;
    await this.delay();
    if (fate === 0) throw serviceErrorToError({ kind: 'network', message: 'The connection broke' });
    const reply = await work();
    await this.delay();
    if (fate === 1) throw serviceErrorToError({ kind: 'network', message: 'The answer was lost' });
    return reply;
  }

  /** Writes a few words at a time, then pauses. */
  async write(text: SharedText): Promise<void> {
    while (this.written.length < this.#trial.words) {
      const paragraph = this.#roll(3);
      for (let count = 1 + this.#roll(6); count > 0; count--) {
        text.edit(this, paragraph);
        await sleep(150 + this.#roll(300));
      }
      const isLeaving = this.#trial.isLeaving && this.#roll(3) === 0;
      if (isLeaving) text.leave(this);
      await sleep(500 + this.#roll(4000));
      if (isLeaving) text.comeBack(this);
    }
  }

  /** The text with one word more, or now and then one less. */
  changed(text: string): string {
    const words = text.split(' ').filter(Boolean);
    if (this.#roll(12) === 0 && words.length > 1) {
      this.deleted.push(...words.splice(this.#roll(words.length), 1));
      return words.join(' ');
    }
    // Most often behind the own last word, or at the end.
    const last = words.indexOf(this.written.at(-1) ?? '');
    const place = this.#roll(3) ? words.length : this.#roll(words.length + 1);
    const word = this.#newWord();
    this.written.push(word);
    words.splice(last >= 0 ? last + 1 : place, 0, word);
    return words.join(' ');
  }

  /** Words differ as real ones do: a similar text may be a correction. */
  #newWord(): string {
    const syllable = () => SYLLABLES[this.#roll(SYLLABLES.length)];
    return `${syllable()}${syllable()}${this.written.length}${'abc'[this.index]}`;
  }
}

/** Long enough for everything that waits to be sent. */
const SETTLED_MS = 3_600_000;

export async function runWritingTrial(
  trial: WritingTrial,
  open: (writers: readonly Writer[]) => SharedText | Promise<SharedText>,
): Promise<Outcome> {
  const clock = new VirtualClock();
  try {
    const roll = dice(trial.seed);
    const line = { ...trial, failures: 0 };
    const writers = trial.delays.map((_delay, index) => new Writer(index, line, roll));
    const text = await clock.waitFor(Promise.resolve(open(writers)));
    line.failures = trial.failures ?? 0;
    await clock.waitFor(Promise.all(writers.map((writer) => writer.write(text))));
    line.failures = 0;
    text.reconnect();
    await clock.passTime(SETTLED_MS);
    text.close();
    const left: string[] = text.stored().match(/\w+/g) ?? [];
    const deleted = new Set(writers.flatMap((writer) => writer.deleted));
    const written = writers.flatMap((writer) => writer.written);
    return {
      lost: written.filter((word) => !deleted.has(word) && !left.includes(word)).length,
      doubled: left.length - new Set(left).size,
      back: left.filter((word) => deleted.has(word)).length,
    };
  } finally {
    clock.dispose();
  }
}

/** Lines of different quality. */
export const LINES: readonly [name: string, line: Omit<WritingTrial, 'seed' | 'words'>][] = [
  ['three users on a fast line', { delays: [30, 30, 30] }],
  ['two users on a slow line', { delays: [600, 600] }],
  ['three users on a slow line', { delays: [600, 600, 600] }],
  ['two users on a very slow line', { delays: [2500, 2500] }],
  ['two users, one of them on a very slow line', { delays: [30, 2500] }],
  ['two users on a line that breaks', { delays: [300, 300], failures: 10 }],
  ['three users on a line that breaks often', { delays: [300, 300, 300], failures: 4 }],
  ['two users who leave the screen and come back', { delays: [600, 600], isLeaving: true }],
];

const WORDS = 100;

/**
 * Runs a few seeds, or those of TRIAL_SEEDS ("1-50"), for which it prints the figures. Gives the share of words with which
 * something went wrong.
 */
export async function shareOfFaults(
  name: string,
  line: Omit<WritingTrial, 'seed' | 'words'>,
  run: (trial: WritingTrial) => Promise<Outcome>,
): Promise<number> {
  const wanted = process.env.TRIAL_SEEDS;
  const [first = 1, last = first] = (wanted ?? '1-2').split('-').map(Number);
  const faults = { lost: 0, doubled: 0, back: 0 };
  for (let seed = first; seed <= last; seed++) {
    const outcome = await run({ ...line, seed, words: WORDS });
    for (const kind of ['lost', 'doubled', 'back'] as const) faults[kind] += outcome[kind];
  }
  const written = WORDS * line.delays.length * (last - first + 1);
  if (wanted) console.log(`${name}, ${written} words: ${JSON.stringify(faults)}`);
  return (faults.lost + faults.doubled + faults.back) / written;
}
