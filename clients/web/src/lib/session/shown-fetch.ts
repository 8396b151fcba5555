// Store actions that fetch what a screen shows: their loading flag, their error, and replies in the right order. Events
// and reconnections fetch the same again without a word.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import type { StoreApi } from 'zustand';
import { loadFailureText } from '@/lib/errors/api-error.ts';
import { type LatestOnly, latestOnly } from './latest-only.ts';

export interface FetchOptions {
  /**
   * In the background: the loading flag stays as it is, and so does the screen's error, unless it said that this very
   * thing could not be fetched and now it was. The request before it is still wanted.
   */
  silent?: boolean;
}

/** Never rejects. `apply` takes in the reply, unless a newer one is there or nobody wants it any more. */
export type ShownFetch = <Reply>(
  options: FetchOptions | undefined,
  request: () => Promise<Reply>,
  apply: (reply: Reply) => void,
) => Promise<void>;

type FlagOf<State> = { [Name in keyof State]: State[Name] extends boolean ? Name : never }[keyof State];

/** `flag` is the store's loading flag, if it has one. `fallback` is the text for a failure that carries none. */
export function shownFetch<State extends { error: string | null }>(
  set: StoreApi<State>['setState'],
  flag: FlagOf<State> | null,
  fallback: string,
  requests: LatestOnly = latestOnly(),
): ShownFetch {
  const change = (fields: { error?: string | null; [flag: string]: unknown }) =>
    set(fields as Partial<State>);
  /** What the screen was told of the last failure. */
  let told: string | undefined;

  return async ({ silent = false } = {}, request, apply) => {
    const turn = silent ? requests.join() : requests.start();
    if (!silent) change(flag ? { [flag]: true, error: null } : { error: null });
    try {
      const reply = await request();
      if (!turn.accept()) return;
      apply(reply);
      if (told !== undefined) set((state) => (state.error === told ? { ...state, error: null } : state));
      told = undefined;
    } catch (error) {
      const text = loadFailureText(error, fallback);
      if (silent) {
        logger.warn('stores', `a refetch failed: ${text}`);
      } else if (turn.accept()) {
        told = text;
        change({ error: text });
      }
    } finally {
      if (!silent && flag && turn.newest()) change({ [flag]: false });
    }
  };
}
