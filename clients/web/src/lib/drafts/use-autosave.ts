// Autosave for a text that several people may edit: the user's changes are saved while they type. Gives the screen the text
// to show and, if it can't be saved, the reason.

import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { useLayoutEffect, useMemo, useReducer } from 'react';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { WINDOW_ID } from '@/lib/window/open-windows.ts';
import {
  hasUnsavedText,
  removeUnsavedText,
  storeUnsavedText,
  takeAbandonedTexts,
  type UnsavedText,
} from './autosave-storage.ts';
import { DebouncedSave, type DebouncedSaveOptions } from './debounced-save.ts';
import { draftKeyOf, subscribeToDraft } from './draft-storage.ts';
import { type TextMerging, TextVersions } from './text-versions.ts';

export interface Autosave {
  /** The user's text until the service has it, then the text of the service. Never older than what the user has typed. */
  text: string;
  /** Takes a change. It is saved after a pause in typing, or when the screen closes. */
  write: (text: string) => void;
  /** Why the text is not saved. The screen shows it and offers `retry`. */
  failure: unknown;
  retry: () => void;
}

export interface AutosaveOptions extends Omit<DebouncedSaveOptions, 'onPause' | 'onOutcome'>, TextMerging {
  /** Fetches the text that the service has now, to merge with it: events about other users' changes take a while. */
  latest?: () => Promise<string>;
}

/** After the service was out of reach. */
const RETRY_MS = 10_000;
/** How often to check, after the screen has closed, whether another user has overwritten the last save. */
const CHECK_MS = 3000;

/** By the key of the hook. A text stays here until it is safe at the service, even when its screen has closed. */
const autosavedTexts = new Map<string, AutosavedText>();

/** Resolves when the window closes, which can't wait for replies any more. */
let closing = Promise.withResolvers<undefined>();
/** Set until the user types again: the window may stay open after all. */
let isClosing = false;

/** A text that one user edits in this window. From the first pause in typing, what is not saved is stored on the disk. */
export class AutosavedText {
  readonly saver: DebouncedSave;
  readonly versions: TextVersions;
  /** The author. The text is neither shown to other users nor saved in their name. */
  readonly userId = readCurrentUser()?.id;
  readonly draftKey: string;
  /** Renders the screen that shows the text. Undefined while no screen does. */
  listener: (() => void) | undefined;
  readonly #key: string;
  readonly #options: AutosaveOptions;
  readonly #id: string = crypto.randomUUID();
  #later: ReturnType<typeof setTimeout> | undefined;

  constructor(key: string, stored: string, options: AutosaveOptions) {
    this.#key = key;
    this.#options = options;
    this.draftKey = draftKeyOf('refused-texts', key);
    this.versions = new TextVersions(options, stored);
    this.saver = new DebouncedSave({
      delayMs: options.delayMs,
      save: (text) => this.#save(text),
      onPause: () => this.store(),
      onOutcome: () => this.#settle(),
    });
  }

  /** When saving has failed and no screen shows the text here any more, another window may take it over. */
  get #isTakenOver(): boolean {
    return this.saver.failure !== undefined && !hasUnsavedText(this.draftKey, this.#id);
  }

  /** To be called at each render, with the text of the service. Returns the text to show. */
  show(stored: string): string {
    this.versions.show(stored);
    if (this.saver.unsaved === undefined) {
      const overwritten = this.versions.rebase();
      if (overwritten !== undefined) this.saver.write(overwritten);
    }
    return this.saver.unsaved ?? stored;
  }

  attach(render: () => void): void {
    autosavedTexts.set(this.#key, this);
    if (this.#isTakenOver) this.discard();
    this.listener = render;
    if (this.saver.failure !== undefined) this.store();
    this.takeOverAbandoned();
  }

  /** The screen has closed. */
  detach(): void {
    this.listener = undefined;
    this.saver.flush();
    if (this.saver.unsaved === undefined) this.#checkLater();
  }

  flush(): void {
    if (!this.listener && this.#isTakenOver) this.discard();
    else this.saver.flush();
  }

  discard(): void {
    this.saver.discard();
    this.store();
  }

  /** Stores the unsaved text on the disk, or removes it from there once it is saved. */
  store(): void {
    const { unsaved: text, failure } = this.saver;
    const isAbandoned = isClosing || (!this.listener && failure !== undefined);
    const window = isAbandoned ? undefined : WINDOW_ID;
    if (text === undefined) removeUnsavedText(this.draftKey, this.#id);
    else storeUnsavedText(this.draftKey, { ...this.versions.editBase, id: this.#id, text, window });
  }

  /** Continues with the texts that other windows could not save. */
  takeOverAbandoned(): void {
    const { merge } = this.#options;
    if (isClosing) return;
    // Two texts that can't be merged are saved one after the other.
    if (!merge && this.saver.unsaved !== undefined) return;
    const abandoned = takeAbandonedTexts(this.draftKey);
    if (abandoned.length === 0) return;
    for (const text of abandoned) this.#takeOver(text);
    this.store();
    this.listener?.();
  }

  #takeOver(abandoned: UnsavedText): void {
    const own = this.saver.unsaved;
    if (own === undefined) {
      this.versions.resume({ base: abandoned.base, unanswered: abandoned.unanswered });
      this.saver.write(abandoned.text);
    } else {
      this.saver.write(this.versions.mergeAbandoned(own, abandoned));
    }
  }

  async #save(text: string): Promise<void> {
    const { latest, save } = this.#options;
    const newest = latest && (await Promise.race([latest(), closing.promise]));
    if (readCurrentUser()?.id !== this.userId) throw new Error('Signed out before the text was saved');
    // The window closes and has sent the last text separately, which this older one must not overwrite.
    if (latest && newest === undefined && this.saver.unsaved !== text) return;
    const begun = this.versions.beginSave(text, newest);
    // If the reply is lost, the next window has to know what was sent.
    if (!isClosing || hasUnsavedText(this.draftKey, this.#id)) this.store();
    // The user has undone the change. Saving the same text again could only overwrite what others save meanwhile.
    const isUnchanged = begun.sent === newest && begun.sent === begun.shown;
    if (!isUnchanged) await save(begun.sent);
    this.versions.endSave(begun);
  }

  #settle(): void {
    clearTimeout(this.#later);
    this.store();
    const { unsaved, failure } = this.saver;
    if (isServiceAway(failure)) this.versions.missService();
    if (this.listener) this.listener();
    else if (unsaved === undefined) this.#checkLater();
    // No screen shows the failure and offers to retry.
    else if (isServiceAway(failure)) this.#later = setTimeout(() => this.flush(), RETRY_MS);
  }

  /**
   * No screen shows the text any more, but a user who hasn't seen the last save may still overwrite it. Then it is merged and
   * saved again.
   */
  #checkLater(): void {
    clearTimeout(this.#later);
    if (this.#options.latest && this.versions.mayBeOverwritten)
      this.#later = setTimeout(() => void this.#check(), CHECK_MS);
    else if (autosavedTexts.get(this.#key) === this) autosavedTexts.delete(this.#key);
  }

  async #check(): Promise<void> {
    const isAuthor = readCurrentUser()?.id === this.userId;
    const newest = isAuthor ? await this.#options.latest?.().catch(() => undefined) : undefined;
    if (this.listener || this.saver.unsaved !== undefined) return;
    if (newest !== undefined) this.show(newest);
    if (this.saver.unsaved === undefined) this.#checkLater();
  }
}

/** The one that is known by this key, unless another screen shows it and nothing is unsaved. */
export function autosavedTextOf(key: string, stored: string, options: AutosaveOptions): AutosavedText {
  const known = autosavedTexts.get(key);
  const isFree = known && (known.saver.unsaved !== undefined || !known.listener);
  if (isFree && known.userId === readCurrentUser()?.id) return known;
  isClosing = false;
  const added = new AutosavedText(key, stored, options);
  autosavedTexts.set(key, added);
  return added;
}

function textsOfCurrentUser(): AutosavedText[] {
  const userId = readCurrentUser()?.id;
  return [...autosavedTexts.values()].filter((text) => text.userId === userId);
}

function saveUnsavedTexts(): void {
  for (const text of textsOfCurrentUser()) text.flush();
}

/** The host takes no requests from a closed window, so everything is sent before it closes. */
function saveBeforeClosing(): void {
  isClosing = true;
  for (const text of textsOfCurrentUser()) {
    // This window won't learn whether the save fails.
    if (text.saver.unsaved !== undefined) text.store();
    text.saver.flushLast();
  }
  closing.resolve(undefined);
  closing = Promise.withResolvers();
}

window.addEventListener('beforeunload', saveBeforeClosing);
reconnectRegistry.register({ name: 'text:unsaved', priority: 'immediate', fn: saveUnsavedTexts });

/** Drops what is not saved yet, because the record is deleted. */
export function discardUnsaved(key: string): void {
  autosavedTexts.get(key)?.discard();
}

/**
 * `key` identifies the text in the whole window, so it has to include the organisation. `stored` is the text that the service
 * has. The options are those of the first render with a key: a text is never saved with the `save` of another key.
 */
export function useAutosave(key: string, stored: string, options: AutosaveOptions): Autosave {
  const [, render] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the options belong to the key
  const autosaved = useMemo(() => autosavedTextOf(key, stored, options), [key]);
  const text = autosaved.show(stored);
  // Before the first paint, which already shows a text that was taken over.
  useLayoutEffect(() => {
    autosaved.attach(render);
    const unsubscribe = subscribeToDraft(autosaved.draftKey, () => autosaved.takeOverAbandoned());
    return () => {
      unsubscribe();
      autosaved.detach();
    };
  }, [autosaved]);
  const actions = useMemo(
    () => ({
      write(text: string) {
        isClosing = false;
        autosaved.saver.write(text);
      },
      retry: () => autosaved.saver.flush(),
    }),
    [autosaved],
  );
  return { text, failure: autosaved.saver.failure, ...actions };
}
