// For screens with a text that saves itself: what to show while it is typed, on its way, or refused.

import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { useEffect, useMemo, useReducer } from 'react';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { TextSaver, type TextSaverOptions } from './text-saver.ts';
import { type BegunText, type TextMerging, TextVersions } from './text-versions.ts';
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

export interface SavedTextOptions extends TextSaverOptions, TextMerging {
  /** What the service holds at this moment, to be merged with: news of what others save takes a while to come. */
  latest?: () => Promise<string>;
}

interface OwnedSaver {
  saver: TextSaver;
  versions: TextVersions;
  /** The account that wrote the text: under another one it is neither shown nor sent. */
  userId: number | undefined;
  listener: (() => void) | undefined;
  retry?: ReturnType<typeof setTimeout>;
  /** Where its refused text is kept. */
  place: string;
}

/** A text that the service didn't take outlives the window as well. */
interface RefusedText extends BegunText {
  text: string;
}

/** After the service was out of reach. */
const RETRY_MS = 10_000;

/** Texts outlive their screen until they are saved: whoever comes back finds what could not be. */
const savers = new Map<string, OwnedSaver>();

/** Settles when the window closes: nothing can be waited for any more. */
let closing = Promise.withResolvers<undefined>();

function saverFor(key: string, stored: string, options: SavedTextOptions): OwnedSaver {
  const { delayMs, save, latest } = options;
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
    const begun = versions.beginSave(text, newest);
    await save(begun.sent);
    versions.endSave(begun);
  };
  const saver = new TextSaver({ delayMs, save: saveMerged, onOutcome });
  const place = unsentPlace('refused-texts', key);
  const refused = readUnsent<RefusedText>(place);
  const versions = new TextVersions(options, stored, refused);
  const owned: OwnedSaver = { saver, versions, userId, listener: undefined, place };
  if (refused) saver.write(refused.text);
  savers.set(key, owned);
  return owned;
}

function keepRefused({ saver: { unsaved: text }, versions, place }: OwnedSaver): void {
  if (text !== undefined) keepUnsent<RefusedText>(place, { ...versions.begun, text });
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
  useEffect(() => {
    owned.listener = draw;
    return () => {
      owned.listener = undefined;
      owned.saver.flush();
    };
  }, [owned]);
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
