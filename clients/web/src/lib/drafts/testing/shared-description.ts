// A ticket's description that several users write at the same time. The service keeps whatever was saved last, so not every word
// can be saved.

import {
  hasArrived,
  isOverwritten,
  isSameText,
  mergeDocumentTexts,
} from '@/components/block-editor/document-versions.ts';
import type { SharedText, Writer } from '@/lib/testing/writing-trial.ts';
import { type AutosavedText, autosavedTextOf } from '../use-autosave.ts';

interface Line {
  id: string;
  type: string;
  content: { type: string; text: string; styles: object }[];
}

/**
 * Empty text gives an empty `content` array rather than an item with an empty string.
 */
const lineOf = (id: string, text: string): Line => ({
  id,
  type: 'paragraph',
  content: text ? [{ type: 'text', text, styles: {} }] : [],
});
const textOf = ({ content }: Line) => content.map(({ text }) => text).join('');

/** A user who has written so many words in a paragraph begins a new one. */
const LONGEST_PARAGRAPH = 25;

interface Stored {
  content: string;
  revision: number;
}

/**
 * Plays the service and holds one window for each writer, found by the writer's index. A save
 * replaces the stored text without comparing it with anything, so keeping the words of others is
 * up to the merging in the windows.
 */
export class SharedDescription implements SharedText {
  #stored: Stored = {
    content: JSON.stringify(['', '', ''].map((text, id) => lineOf(`${id}`, text))),
    revision: 0,
  };
  readonly #windows: readonly DescriptionWindow[];

  constructor(writers: readonly Writer[]) {
    const service = {
      read: () => this.#stored,
      save: (content: string) => {
        // A new object each time: windows keep the former one as `#known` and compare its revision
        // with later ones.
        this.#stored = { content, revision: this.#stored.revision + 1 };
        for (const window of this.#windows) void window.hear();
        return this.#stored;
      },
    };
    this.#windows = writers.map((writer) => new DescriptionWindow(writer, service));
  }

  edit(writer: Writer, paragraph: number): void {
    this.#windows[writer.index]!.edit(paragraph);
  }

  leave(writer: Writer): void {
    this.#windows[writer.index]!.leave();
  }

  comeBack(writer: Writer): void {
    this.#windows[writer.index]!.open();
  }

  reconnect(): void {
    for (const { text } of this.#windows) text.flush();
  }

  /**
   * The space keeps the last word of a paragraph apart from the first word of the next.
   */
  stored(): string {
    return (JSON.parse(this.#stored.content) as Line[]).map(textOf).join(' ');
  }

  /**
   * Without a listener a window neither fetches after an event nor renders what still arrives.
   */
  close(): void {
    for (const { text } of this.#windows) text.listener = undefined;
  }
}

class DescriptionWindow {
  text!: AutosavedText;
  /**
   * Stays the same when the writer leaves and comes back, so `open` asks for the text under the
   * same key again.
   */
  readonly #key = crypto.randomUUID();
  readonly #writer: Writer;
  readonly #service: { read(): Stored; save(content: string): Stored };
  #known: Stored;
  #shown: string;
  #newLines = 0;

  constructor(writer: Writer, service: { read(): Stored; save(content: string): Stored }) {
    this.#writer = writer;
    this.#service = service;
    this.#known = service.read();
    this.#shown = this.#known.content;
    this.open();
  }

  open(): void {
    const [writer, service] = [this.#writer, this.#service];
    this.text = autosavedTextOf(this.#key, this.#known.content, {
      delayMs: 800,
      merge: mergeDocumentTexts,
      isOverwritten,
      hasArrived,
      isSame: isSameText,
      latest: async () => (await writer.call(service.read)).content,
      save: async (content) => this.#receive(await writer.call(() => service.save(content))),
    });
    this.text.attach(() => this.#render());
    this.#render();
    // Events that came while the window was closed were ignored, so it fetches once now.
    void this.hear();
  }

  leave(): void {
    this.text.detach();
  }

  /** An event tells that the description has changed, and the window fetches it if it shows it. */
  async hear(): Promise<void> {
    if (!this.text.listener) return;
    await this.#writer.delay();
    // If the request fails, the known version stands in, and `#receive` drops it because its
    // revision is not newer.
    const stored = await this.#writer.call(this.#service.read).catch(() => this.#known);
    this.#receive(stored);
  }

  /**
   * Replies can overtake each other: with revision 5 known, a late reply with 4 is dropped. A
   * closed window still notes a newer version but doesn't render it.
   */
  #receive(stored: Stored): void {
    if (stored.revision <= this.#known.revision) return;
    this.#known = stored;
    if (this.text.listener) this.#render();
  }

  #render(): void {
    this.#shown = this.text.show(this.#known.content);
  }

  edit(paragraph: number): void {
    const lines = JSON.parse(this.#shown) as Line[];
    // Spreads the three places over however many paragraphs there are now: with six, place 1 gives
    // index 2 and place 2 gives index 4.
    const at = Math.floor((paragraph * lines.length) / 3);
    const line = lines[at]!;
    const text = this.#writer.changed(textOf(line));
    const isFull = text.split(' ').length > LONGEST_PARAGRAPH;
    // The writer's index and a counter make the id, as in `1 1`, so new paragraphs of two writers
    // never share one.
    const next = isFull ? [lineOf(`${this.#writer.index} ${++this.#newLines}`, '')] : [];
    // Only the content is taken from `lineOf`; the paragraph keeps its id.
    lines.splice(at, 1, { ...line, content: lineOf('', text).content }, ...next);
    // The next edit starts from this text, even if nothing has been rendered in between.
    this.#shown = JSON.stringify(lines);
    this.text.saver.write(this.#shown);
  }
}
