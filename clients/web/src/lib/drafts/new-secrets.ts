// New API keys and runner tokens. The service shows each of them only once, so a secret stays until the user closes it: when
// the session ends or another window changes the organisation, it is shown again once the same user is back. Secrets are kept
// in this window's memory only.
import { create } from 'zustand';
import { useDraftKey } from './draft-storage.ts';

/** By draft key, the oldest first. */
const useUnseenSecrets = create<Readonly<Record<string, readonly string[]>>>()(() => ({}));

export interface NewSecrets {
  /** The one to show now. */
  secret: string | undefined;
  /** Adds it for the user and organisation of the render that this function comes from, however late the reply is. */
  add: (secret: string) => void;
  /** The user has closed the secret on show. */
  close: () => void;
}

/** `name` identifies the dialog that shows them. */
export function useNewSecrets(name: string): NewSecrets {
  const key = useDraftKey('open-forms', name);
  const secret = useUnseenSecrets((unseen) => unseen[key]?.[0]);
  const change = (next: (secrets: readonly string[]) => readonly string[]) =>
    useUnseenSecrets.setState((unseen) => ({ [key]: next(unseen[key] ?? []) }));
  return {
    secret,
    add: (added) => change((secrets) => [...secrets, added]),
    close: () => change((secrets) => secrets.slice(1)),
  };
}
