// Store actions that fetch what a screen shows: their loading flag, their failure, and replies in the right order. Events
// and reconnections fetch the same again in the background.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import type { StoreApi } from 'zustand';
import { loadFailureText } from '@/lib/errors/api-error.ts';
import { type LatestOnly, latestOnly } from './latest-only.ts';

export interface FetchOptions {
  /**
   * In the background: the loading flag and the failure on show stay as they are until it succeeds. The request before it
   * is still wanted.
   */
  silent?: boolean;
}

/** What could not be fetched when a screen asked for it last, and why. What is there already stays on show. */
export type FetchFailures<What extends string> = Readonly<Partial<Record<What, string>>>;

interface FetchingState {
  /** Of the last action that failed, whichever it was. */
  error: string | null;
  failures: FetchFailures<string>;
}

/** Never rejects. `apply` takes in the reply, unless a newer one is there or nobody wants it any more. */
export type ShownFetch = <Reply>(
  options: FetchOptions | undefined,
  request: () => Promise<Reply>,
  apply: (reply: Reply) => void,
) => Promise<void>;

type FlagOf<State> = { [Name in keyof State]: State[Name] extends boolean ? Name : never }[keyof State];

export interface FetchDescription<State extends FetchingState> {
  /** Under this name its failure stands in `failures`. */
  what: keyof State['failures'] & string;
  /** The store's loading flag, if it has one. */
  flag?: FlagOf<State>;
  /** The text for a failure that carries none. */
  fallback: string;
  /** Fetches of which only the newest counts. */
  requests?: LatestOnly;
}

export function shownFetch<State extends FetchingState>(
  set: StoreApi<State>['setState'],
  { what, flag, fallback, requests = latestOnly() }: FetchDescription<State>,
): ShownFetch {
  const change = (fields: { error?: string | null; [flag: string]: unknown }) =>
    set(fields as Partial<State>);
  const fail = (reason: string) =>
    set((state) => ({ ...state, error: reason, failures: { ...state.failures, [what]: reason } }));
  const clearFailure = () =>
    set((state) => {
      const { [what]: former, ...failures } = state.failures as FetchFailures<string>;
      if (former === undefined) return state;
      return { ...state, failures, error: state.error === former ? null : state.error };
    });

  return async ({ silent = false } = {}, request, apply) => {
    const turn = silent ? requests.join() : requests.start();
    if (!silent) {
      clearFailure();
      change(flag ? { [flag]: true, error: null } : { error: null });
    }
    try {
      const reply = await request();
      if (!turn.accept()) return;
      apply(reply);
      clearFailure();
    } catch (error) {
      const reason = loadFailureText(error, fallback);
      if (silent) logger.warn('stores', `a refetch failed: ${reason}`);
      else if (turn.accept()) fail(reason);
    } finally {
      if (!silent && flag && turn.newest()) change({ [flag]: false });
    }
  };
}
