// New secrets that are on show: API keys, runner tokens. The service gives each of them once, so only its person takes it
// away: when another window chooses another organisation, or the session ends, it waits for the same person to come back
// here. It does so in this window's memory alone.
import { create } from 'zustand';
import { useUnsentPlace } from './unsent-texts.ts';

/** By person, organisation and what they are for, the oldest first. */
const useWaitingSecrets = create<Readonly<Record<string, readonly string[]>>>()(() => ({}));

export interface NewSecrets {
  /** The one to show now. */
  secret: string | undefined;
  /** Belongs to whoever asked for the secret, where they did, however late it comes. */
  add: (secret: string) => void;
  /** Its person has closed it. */
  close: () => void;
}

/** `name` says which dialog shows them. */
export function useNewSecrets(name: string): NewSecrets {
  const place = useUnsentPlace('open-forms', name);
  const secret = useWaitingSecrets((waiting) => waiting[place]?.[0]);
  const change = (next: (secrets: readonly string[]) => readonly string[]) =>
    useWaitingSecrets.setState((waiting) => ({ [place]: next(waiting[place] ?? []) }));
  return {
    secret,
    add: (added) => change((secrets) => [...secrets, added]),
    close: () => change((secrets) => secrets.slice(1)),
  };
}
