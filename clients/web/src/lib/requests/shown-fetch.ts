// Store actions that fetch the data of a screen, with a loading flag, a failure and the right order of replies. Events and
// reconnections repeat the fetch in the background.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import type { StoreApi } from 'zustand';
import { loadFailureText } from '@/lib/errors/api-error.ts';
import { type LatestOnly, latestOnly } from './latest-only.ts';

export interface FetchOptions {
  /**
   * Fetches in the background: loading flag and failure stay as they are until it succeeds. It doesn't replace a request
   * that is under way.
   */
  silent?: boolean;
}

/** The reasons why the latest fetches have failed, by what was fetched. Data from earlier fetches stay. */
export type FetchFailures<What extends string> = Readonly<Partial<Record<What, string>>>;

interface FetchingState {
  /** The error of the last action that failed, for callers that a fetch's own `failures` don't serve. */
  error: string | null;
  failures: FetchFailures<string>;
}

/** Never rejects. `apply` is called with the reply, unless it is outdated. */
export type ShownFetch = <Reply>(
  options: FetchOptions | undefined,
  request: () => Promise<Reply>,
  apply: (reply: Reply) => void,
) => Promise<void>;

type FlagOf<State> = { [Name in keyof State]: State[Name] extends boolean ? Name : never }[keyof State];

export interface FetchDescription<State extends FetchingState> {
  /** The key of its failure in `failures`. */
  what: keyof State['failures'] & string;
  /** The store's loading flag, if it has one. */
  flag?: FlagOf<State>;
  /** The text for failures without a message. */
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
