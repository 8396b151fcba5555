// Formats times of day.
import { useSyncExternalStore } from 'react';
import { subscribeToAges } from './age-clock.ts';

const newClock = () => new Intl.DateTimeFormat([], { hour: '2-digit', minute: '2-digit' });
const zoneOf = (format: Intl.DateTimeFormat) => format.resolvedOptions().timeZone;

let clock = newClock();

function currentClock(): Intl.DateTimeFormat {
  if (zoneOf(clock) !== zoneOf(new Intl.DateTimeFormat())) clock = newClock();
  return clock;
}

/** Gives another one when the user has travelled to another time zone. */
export function useLocalClock(): Intl.DateTimeFormat {
  return useSyncExternalStore(subscribeToAges, currentClock);
}
