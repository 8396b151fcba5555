// New keys that are on show. The service gives each of them once, so only its person takes it away: when another window
// chooses another organisation, or the session ends, it waits for the same person to come back here. It does so in this
// window's memory alone.
import { create } from 'zustand';
import { useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';

/** By person and organisation, the oldest first. */
const useWaitingKeys = create<Readonly<Record<string, readonly string[]>>>()(() => ({}));

export interface NewKeys {
  /** The one to show now. */
  rawKey: string | undefined;
  /** Belongs to whoever asked for the key, where they did, however late it comes. */
  add: (rawKey: string) => void;
  /** Its person has closed it. */
  close: () => void;
}

export function useNewKeys(): NewKeys {
  const place = useUnsentPlace('open-forms', 'new-api-keys');
  const rawKey = useWaitingKeys((waiting) => waiting[place]?.[0]);
  const change = (next: (keys: readonly string[]) => readonly string[]) =>
    useWaitingKeys.setState((waiting) => ({ [place]: next(waiting[place] ?? []) }));
  return {
    rawKey,
    add: (added) => change((keys) => [...keys, added]),
    close: () => change((keys) => keys.slice(1)),
  };
}
