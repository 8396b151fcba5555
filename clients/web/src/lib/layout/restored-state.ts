// Restores stored state that may be damaged, or come from another version.

import { isJsonObject } from '@corvantile/state/messages/json-text.ts';

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : value === null ? 'null' : typeof value);

/**
 * The current default state with the stored fields whose values have the same type. Where the default is null or undefined,
 * any stored value is taken.
 */
export function restoredState<State extends object>(stored: unknown, today: State): State {
  if (!isJsonObject(stored)) return today;
  const fits = ([name, value]: [string, unknown]) => {
    const current = today[name as keyof State] ?? undefined;
    return current === undefined || kindOf(current) === kindOf(value);
  };
  return { ...today, ...Object.fromEntries(Object.entries(stored).filter(fits)) };
}
