// Screens that open together share one reading of a list, which may be long, and so does the first connection, which comes
// right behind them.

import { type StillWanted, whileOrgStays } from './latest-only.ts';
import type { FetchOptions } from './shown-fetch.ts';

const JUST_READ_MS = 5000;

export interface SharedFetchOptions extends FetchOptions {
  /** Shares only a request that is still under way, for a screen that shows each time what the service has. */
  fresh?: boolean;
}

interface Reading {
  wanted: StillWanted;
  isSilent: boolean;
  done: Promise<void>;
  /** Once the list is there. */
  readAt?: number;
}

export interface SharedReading {
  /** Starts one that others may share. `read` never rejects, and calls `taken` when the list is there. */
  start(options: FetchOptions | undefined, read: (taken: () => void) => Promise<void>): Promise<void>;
  /** The one that has just come or is on its way. */
  find(options: SharedFetchOptions | undefined): Promise<void> | undefined;
}

export function sharedReading(): SharedReading {
  let last: Reading | undefined;
  return {
    start(options, read) {
      const reading: Reading = {
        wanted: whileOrgStays(),
        isSilent: options?.silent === true,
        done: read(() => {
          reading.readAt = Date.now();
        }).then(() => {
          if (last === reading && reading.readAt === undefined) last = undefined;
        }),
      };
      last = reading;
      return reading.done;
    },
    find(options) {
      if (!last?.wanted()) return undefined;
      // A screen shows why its list can't be read, which a silent request doesn't say.
      const isShared =
        last.readAt === undefined
          ? options?.silent || !last.isSilent
          : !options?.fresh && Date.now() - last.readAt < JUST_READ_MS;
      return isShared ? last.done : undefined;
    },
  };
}
