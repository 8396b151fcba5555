// For stores and forms that are kept on the disk: what lies there may be damaged, or of another version.

import { isJsonObject } from '@corvantile/state/messages/json-text.ts';

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : value === null ? 'null' : typeof value);

/** Today's state with the stored fields that hold the same kind of value. Where today's holds nothing, anything may come. */
export function restoredState<State extends object>(stored: unknown, today: State): State {
  if (!isJsonObject(stored)) return today;
  const fits = ([name, value]: [string, unknown]) => {
    const current = today[name as keyof State] ?? undefined;
    return current === undefined || kindOf(current) === kindOf(value);
  };
  return { ...today, ...Object.fromEntries(Object.entries(stored).filter(fits)) };
}
