// For screens with a text that saves itself: what to show while it is typed, on its way, or refused.

import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { useEffect, useMemo, useReducer } from 'react';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { TextSaver, type TextSaverOptions } from './text-saver.ts';
import { keepUnsent, readUnsent, unsentPlace } from './unsent-texts.ts';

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

export interface SavedTextOptions extends TextSaverOptions {
  /** Joins what is written here and what others have saved since; without it the last one to save replaces the text. */
  merge?: (base: string, mine: string, theirs: string) => string;
  /**
   * Whether `theirs` has nothing of what `mine` added to `base`. Two people may save in the same moment, and then the
   * service holds only what came last: the other text is merged and saved once more.
   */
  isOverwritten?: (base: string, mine: string, theirs: string) => boolean;
  /** What the service holds at this moment, to be merged with: news of what others save takes a while to come. */
  latest?: () => Promise<string>;
}

interface OwnedSaver {
  saver: TextSaver;
  /** What the service was last seen to hold. */
  stored: string;
  /** What the person's own text began with. */
  base: string;
  /** What was saved last, what that text began with, over what it was saved, and when. */
  last?: { text: string; base: string; over: string; at: number };
  unanswered?: Unanswered | undefined;
  /** The account that wrote the text: under another one it is neither shown nor sent. */
  userId: number | undefined;
  listener: (() => void) | undefined;
  retry?: ReturnType<typeof setTimeout>;
  /** Where its refused text is kept. */
  place: string;
}

/** A save that has no answer yet, or failed. If the service holds what was sent, the person's text goes on from `base`. */
interface Unanswered {
  sent: string;
  base: string;
}

/** A text that the service didn't take outlives the window as well, with what it began with. */
interface RefusedText {
  text: string;
  base: string;
  unanswered?: Unanswered | undefined;
}

/** Nobody takes longer between reading a text and saving over it. What is missing later was deleted. */
const OVERWRITTEN_WITHIN_MS = 10_000;

/** After the service was out of reach. */
const RETRY_MS = 10_000;

/** Texts outlive their screen until they are saved: whoever comes back finds what could not be. */
const savers = new Map<string, OwnedSaver>();

/** Settles when the window closes: nothing can be waited for any more. */
let closing = Promise.withResolvers<void>();

function saverFor(
  key: string,
  stored: string,
  { delayMs, save, merge, latest, isOverwritten }: SavedTextOptions,
): OwnedSaver {
  const userId = readCurrentUser()?.id;
  const known = savers.get(key);
  if (known?.userId === userId && known?.saver.unsaved !== undefined) return known;
  const onOutcome = () => {
    clearTimeout(owned.retry);
    if (saver.failure !== undefined || saver.unsaved === undefined) keepRefused(owned);
    if (owned.listener) owned.listener();
    else if (saver.unsaved === undefined && savers.get(key) === owned) savers.delete(key);
    // Nobody sees that it failed, and could try again.
    else if (isServiceAway(saver.failure)) owned.retry = setTimeout(() => saver.flush(), RETRY_MS);
  };
  const saveMerged = async (text: string) => {
    const newest = latest && (await Promise.race([latest(), closing.promise]));
    if (readCurrentUser()?.id !== userId) throw new Error('Signed out before the text was saved');
    // The window closes: what was typed since goes by itself, and must not be overtaken.
    if (latest && newest === undefined && saver.unsaved !== text) return;
    if (newest !== undefined) owned.stored = newest;
    const theirs = owned.stored;
    const { unanswered } = owned;
    const begun = unanswered?.sent === theirs ? unanswered : overwrittenBy(owned, theirs, isOverwritten);
    if (begun) owned.base = begun.base;
    const { base } = owned;
    const sent = merge && theirs !== base ? merge(base, text, theirs) : text;
    owned.unanswered = { sent, base: text };
    await save(sent);
    owned.unanswered = undefined;
    owned.last = { text, base, over: theirs, at: Date.now() };
    owned.base = text;
  };
  const saver = new TextSaver({ delayMs, save: saveMerged, onOutcome });
  const place = unsentPlace('refused-texts', key);
  const refused = readUnsent<RefusedText>(place);
  const base = refused?.base ?? stored;
  const { unanswered } = refused ?? {};
  const owned: OwnedSaver = { saver, stored, base, unanswered, userId, listener: undefined, place };
  if (refused) saver.write(refused.text);
  savers.set(key, owned);
  return owned;
}

/** What was saved last, if the service holds a text whose writer had not seen it. */
function overwrittenBy(
  { last }: OwnedSaver,
  theirs: string,
  isOverwritten: SavedTextOptions['isOverwritten'],
): OwnedSaver['last'] {
  if (!last || last.text === theirs || Date.now() - last.at > OVERWRITTEN_WITHIN_MS) return undefined;
  return isOverwritten?.(last.base, last.text, theirs) ? last : undefined;
}

function keepRefused({ saver: { unsaved: text }, base, unanswered, place }: OwnedSaver): void {
  if (text !== undefined) keepUnsent(place, { text, base, unanswered } satisfies RefusedText);
  else if (readUnsent(place) !== undefined) keepUnsent(place, undefined);
}

function ownSavers(): OwnedSaver[] {
  const userId = readCurrentUser()?.id;
  return [...savers.values()].filter((owned) => owned.userId === userId);
}

function saveWhatWaits(): void {
  for (const { saver } of ownSavers()) saver.flush();
}

/** The host takes no calls from a page that is gone, so all is sent before it goes. */
function saveBeforeClosing(): void {
  for (const owned of ownSavers()) {
    // Refused a moment ago, it may be refused again, and then nobody is here to hear of it.
    if (readUnsent(owned.place) !== undefined) keepRefused(owned);
    owned.saver.flushLast();
  }
  closing.resolve();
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
  owned.stored = stored;
  if (owned.saver.unsaved === undefined) {
    // The screen may hear of the save a moment after it.
    const isNews = stored !== owned.last?.over;
    const lost = isNews ? overwrittenBy(owned, stored, options.isOverwritten) : undefined;
    owned.base = lost?.base ?? stored;
    if (lost) owned.saver.write(lost.text);
  }
  useEffect(() => {
    owned.listener = draw;
    return () => {
      owned.listener = undefined;
      owned.saver.flush();
    };
  }, [owned]);
  const { saver } = owned;
  const actions = useMemo(
    () => ({
      write: (text: string) => saver.write(text),
      retry: () => saver.flush(),
      discard() {
        saver.discard();
        keepRefused(owned);
      },
    }),
    [saver, owned],
  );
  return { text: saver.unsaved ?? stored, failure: saver.failure, ...actions };
}
