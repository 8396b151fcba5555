// For screens with a text that saves itself: what to show while it is typed, on its way, or refused.

import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { useLayoutEffect, useMemo, useReducer } from 'react';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { WINDOW_ID } from './open-windows.ts';
import { TextSaver, type TextSaverOptions } from './text-saver.ts';
import { type TextMerging, TextVersions } from './text-versions.ts';
import {
  forgetUnsavedText,
  hasUnsavedText,
  keepUnsavedText,
  takeAbandonedTexts,
  type UnsavedText,
} from './unsaved-texts.ts';
import { listenTo, unsentPlace } from './unsent-texts.ts';

export interface SavedText {
  /** The person's own text until the service has it, then the stored one. Never older than what was typed. */
  text: string;
  /** Takes in a change. It is sent a moment later, and when the screen closes. */
  write: (text: string) => void;
  /** Why the text is not saved. The screen says so and offers `retry`. */
  failure: unknown;
  retry: () => void;
  /** Forgets what is not saved yet: the record is deleted. */
  discard: () => void;
}

export interface SavedTextOptions extends Omit<TextSaverOptions, 'onPause' | 'onOutcome'>, TextMerging {
  /** What the service holds at this moment, to be merged with: news of what others save takes a while to come. */
  latest?: () => Promise<string>;
}

/** After the service was out of reach. */
const RETRY_MS = 10_000;

/** Texts outlive their screen until they are saved: whoever comes back finds what could not be. */
const savers = new Map<string, OwnedSaver>();

/** Settles when the window closes: nothing can be waited for any more. */
let closing = Promise.withResolvers<undefined>();
/** Until the user types on: the window may only seem to close. */
let isClosing = false;

/** One person's text in this window. What is not saved rests on the disk as well, from the first pause in typing. */
class OwnedSaver {
  readonly saver: TextSaver;
  readonly versions: TextVersions;
  /** The account that wrote the text: under another one it is neither shown nor sent. */
  readonly userId = readCurrentUser()?.id;
  readonly place: string;
  /** Draws the screen that shows it. */
  listener: (() => void) | undefined;
  readonly #key: string;
  readonly #options: SavedTextOptions;
  readonly #id: string = crypto.randomUUID();
  #isStored = false;
  #retry: ReturnType<typeof setTimeout> | undefined;

  constructor(key: string, stored: string, options: SavedTextOptions) {
    this.#key = key;
    this.#options = options;
    this.place = unsentPlace('refused-texts', key);
    this.versions = new TextVersions(options, stored);
    this.saver = new TextSaver({
      delayMs: options.delayMs,
      save: (text) => this.#save(text),
      onPause: () => this.keep(),
      onOutcome: () => this.#settle(),
    });
  }

  /** Once saving has failed and no screen shows the text here, another window may have taken it over. */
  get #isTaken(): boolean {
    return this.saver.failure !== undefined && this.#isStored && !hasUnsavedText(this.place, this.#id);
  }

  show(draw: () => void): void {
    if (this.#isTaken) this.discard();
    this.listener = draw;
    if (this.saver.failure !== undefined) this.keep();
    this.takeAbandoned();
  }

  flush(): void {
    if (!this.listener && this.#isTaken) this.discard();
    else this.saver.flush();
  }

  discard(): void {
    this.saver.discard();
    this.keep();
  }

  /** Stores what is not saved, or removes it when it is. */
  keep(): void {
    const { unsaved: text, failure } = this.saver;
    const isLeft = isClosing || (!this.listener && failure !== undefined);
    const window = isLeft ? undefined : WINDOW_ID;
    if (text === undefined) forgetUnsavedText(this.place, this.#id);
    else this.#isStored = keepUnsavedText(this.place, { ...this.versions.begun, id: this.#id, text, window });
  }

  /** Goes on with what other windows, or earlier ones, have left unsaved. */
  takeAbandoned(): void {
    const { merge } = this.#options;
    if (isClosing) return;
    // Two texts that can't be merged wait for each other.
    if (!merge && this.saver.unsaved !== undefined) return;
    const abandoned = takeAbandonedTexts(this.place);
    if (abandoned.length === 0) return;
    for (const left of abandoned) this.#take(left);
    this.keep();
    this.listener?.();
  }

  #take(left: UnsavedText): void {
    const own = this.saver.unsaved;
    if (own === undefined) this.versions.resume({ base: left.base, unanswered: left.unanswered });
    this.saver.write(own === undefined ? left.text : this.versions.join(own, left));
  }

  async #save(text: string): Promise<void> {
    const { latest, save } = this.#options;
    const newest = latest && (await Promise.race([latest(), closing.promise]));
    if (readCurrentUser()?.id !== this.userId) throw new Error('Signed out before the text was saved');
    // The window closes: what was typed since goes by itself, and must not be overtaken.
    if (latest && newest === undefined && this.saver.unsaved !== text) return;
    const begun = this.versions.beginSave(text, newest);
    // If only the answer is lost, the next window knows what the service got.
    if (!isClosing || hasUnsavedText(this.place, this.#id)) this.keep();
    await save(begun.sent);
    this.versions.endSave(begun);
  }

  #settle(): void {
    clearTimeout(this.#retry);
    this.keep();
    const { unsaved, failure } = this.saver;
    if (this.listener) this.listener();
    else if (unsaved === undefined && savers.get(this.#key) === this) savers.delete(this.#key);
    // No screen shows the failure and offers to try again.
    else if (isServiceAway(failure)) this.#retry = setTimeout(() => this.flush(), RETRY_MS);
  }
}

function saverFor(key: string, stored: string, options: SavedTextOptions): OwnedSaver {
  const known = savers.get(key);
  if (known?.userId === readCurrentUser()?.id && known?.saver.unsaved !== undefined) return known;
  isClosing = false;
  const owned = new OwnedSaver(key, stored, options);
  savers.set(key, owned);
  return owned;
}

function ownSavers(): OwnedSaver[] {
  const userId = readCurrentUser()?.id;
  return [...savers.values()].filter((owned) => owned.userId === userId);
}

function saveWhatWaits(): void {
  for (const owned of ownSavers()) owned.flush();
}

/** The host takes no calls from a page that is gone, so all is sent before it goes. */
function saveBeforeClosing(): void {
  isClosing = true;
  for (const owned of ownSavers()) {
    // The window won't hear whether it is refused.
    if (owned.saver.unsaved !== undefined) owned.keep();
    owned.saver.flushLast();
  }
  closing.resolve(undefined);
  closing = Promise.withResolvers();
}

window.addEventListener('beforeunload', saveBeforeClosing);
reconnectRegistry.register({ name: 'text:unsaved', priority: 'immediate', fn: saveWhatWaits });

/**
 * `key` names the text in the whole window, organisation included. `stored` is what the service holds. `save` belongs
 * to the key: what was written under one key is never sent with the `save` of another.
 */
export function useSavedText(key: string, stored: string, options: SavedTextOptions): SavedText {
  const [, draw] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the options belong to the key
  const owned = useMemo(() => saverFor(key, stored, options), [key]);
  const { saver, versions } = owned;
  versions.draw(stored);
  if (saver.unsaved === undefined) {
    const lost = versions.settle();
    if (lost !== undefined) saver.write(lost);
  }
  // Before anything is painted.
  useLayoutEffect(() => {
    owned.show(draw);
    const endListening = listenTo(owned.place, () => owned.takeAbandoned());
    return () => {
      endListening();
      owned.listener = undefined;
      owned.saver.flush();
    };
  }, [owned]);
  const actions = useMemo(
    () => ({
      write(text: string) {
        isClosing = false;
        owned.saver.write(text);
      },
      retry: () => owned.saver.flush(),
      discard: () => owned.discard(),
    }),
    [owned],
  );
  return { text: saver.unsaved ?? stored, failure: saver.failure, ...actions };
}
