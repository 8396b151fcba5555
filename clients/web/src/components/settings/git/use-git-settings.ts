// The user's git connections and credentials, and the actions on them. What was accepted shows at once; then the lists are
// fetched again, behind whatever is open.
import type { RepositoryProvider } from '@corvantile/schema/user_credential';
import { useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useBusyItems } from '@/components/ui/use-busy-items.ts';
import { useInTurn } from '@/components/ui/use-in-turn.ts';
import {
  deleteGitCredential,
  type GitCredentialRecord,
  setDefaultGitCredential,
} from '@/lib/account/git-credential-client.ts';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import {
  deleteRepositoryProvider,
  testRepositoryProviderConnection,
} from '@/lib/repositories/provider-client.ts';
import { useOutcome } from '../use-outcome.ts';
import {
  type CredentialChoice,
  type GitSettingsData,
  loadGitSettings,
  RUNNER_LOCAL,
  withCredential,
  withoutCredential,
  withoutProvider,
  withProvider,
} from './git-settings-data.ts';

/**
 * Joins one loaded data object with the actions that alter it. A record just saved, an accepted
 * deletion and a new default pass through `change`, so the lists have one way of being updated.
 * Failures go to the console in full, while `outcome` gets a translated text. Each kind of row
 * action has its own set of busy ids, and the default has `choosing`, so a page can mark the very
 * row that is waiting. The handlers for the default and for deletions resolve to a boolean instead
 * of throwing.
 */
export function useGitSettings(t: Translator) {
  const outcome = useOutcome();
  const { data, loading, error, refetch, setData } = useAsyncData(loadGitSettings, [], {
    keepPreviousData: true,
    renewal: { onReturn: true },
    onError: (failure) => console.error('Failed to load Git settings:', failure),
  });
  /** What was chosen last and isn't the default yet. */
  const [choosing, setChoosing] = useState<CredentialChoice>();
  const inTurn = useInTurn();
  const testing = useBusyItems<number>();
  const deletingProviders = useBusyItems<number>();
  const deletingCredentials = useBusyItems<number>();
  const text = (key: string) => t(`settings.gitSettings.${key}`);

  // Before the first load there is nothing to edit: `current` stays undefined and only the refetch
  // brings the lists.
  const change = (apply: (data: GitSettingsData) => GitSettingsData) => {
    setData((current) => current && apply(current));
    void refetch();
  };

  const handleSetDefault = async (id?: number): Promise<boolean> => {
    // No id means the runner's own git configuration. The local state names it RUNNER_LOCAL, while
    // the request below gets the id as it came, undefined included.
    const choice = id ?? RUNNER_LOCAL;
    outcome.setError(undefined);
    setChoosing(choice);
    try {
      // Passed as a function and not as a started request, so that `inTurn` decides when it
      // begins.
      await inTurn(() => setDefaultGitCredential(id));
      change((current) => ({ ...current, defaultCredentialId: choice }));
      outcome.setSuccess(text('defaultSet'));
      return true;
    } catch (failure) {
      console.error('Failed to set default:', failure);
      outcome.setError(text('failedToSetDefault'));
      // A failed answer doesn't prove that nothing was changed, so the real default is read again.
      void refetch();
      return false;
    } finally {
      // Clears only its own choice. If 5 is chosen while 2 is still being saved, the end of 2
      // finds 5 here and leaves it marked as pending.
      setChoosing((current) => (current === choice ? undefined : current));
    }
  };

  const remove = async (
    work: () => Promise<void>,
    apply: (data: GitSettingsData) => GitSettingsData,
    failed: string,
  ): Promise<boolean> => {
    try {
      await work();
    } catch (failure) {
      // It may have been deleted in another window.
      if (!isAlreadyGone(failure)) {
        console.error(`${text(failed)}:`, failure);
        outcome.setError(text(failed));
        void refetch();
        return false;
      }
    }
    // Reached after a deletion and also for an item that was gone already: in both cases the row
    // has to leave the list.
    change(apply);
    return true;
  };
  const handleDeleteProvider = (id: number) =>
    remove(
      () => deletingProviders.during(id, () => deleteRepositoryProvider(id)),
      (current) => withoutProvider(current, id),
      'failedToDeleteProvider',
    );
  const handleDeleteCredential = (id: number) =>
    remove(
      () => deletingCredentials.during(id, () => deleteGitCredential(id)),
      (current) => withoutCredential(current, id),
      'failedToDeleteCredential',
    );

  const handleTestConnection = async (id: number): Promise<void> => {
    outcome.setError(undefined);
    try {
      const { success, message } = await testing.during(id, () => testRepositoryProviderConnection(id));
      // A test that ran but failed takes the same path as a request that failed. The service's
      // message ends in the console only, since it may quote a secret.
      if (!success) throw new Error(message);
      outcome.setSuccess(text('connectionSuccess'));
    } catch (failure) {
      console.error('Failed to test connection:', failure);
      // Takes back the success text of an earlier test, which would contradict the error.
      outcome.setSuccess(undefined);
      outcome.setError(text('connectionFailed'));
    }
  };

  const providerSaved = (saved: RepositoryProvider) => change((current) => withProvider(current, saved));
  const credentialSaved = (saved: GitCredentialRecord) => change((current) => withCredential(current, saved));

  return {
    data,
    loading,
    error,
    refetch,
    outcome,
    choosing,
    testing: testing.ids,
    deletingProviders: deletingProviders.ids,
    deletingCredentials: deletingCredentials.ids,
    providerSaved,
    credentialSaved,
    handleSetDefault,
    handleDeleteProvider,
    handleDeleteCredential,
    handleTestConnection,
  };
}
