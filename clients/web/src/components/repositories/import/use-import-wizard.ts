// The state of the import dialog and its actions.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import {
  fromProtoProvider,
  fromProtoProviderRepo,
  listProviderRepositories,
  listRepositoryProviders,
  type ProviderRepository,
  type RepositoryProviderRecord,
} from '@/lib/repositories/provider-client.ts';
import { useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import {
  canBrowse,
  createInitialState,
  type ImportWizardState,
  isManualEntryComplete,
  pickRepository,
  presetBaseUrl,
  REPOSITORIES_PER_PAGE,
  repositoryToCreate,
  stepBack,
} from './import-wizard.ts';

/**
 * Joins the pieces of the import into one state and one set of actions for the steps. The dialog
 * form holds what was typed and chosen, one async load brings the connections, and
 * useBrowsedRepositories brings the pages of the chosen one. The actions mostly turn an event into
 * a partial form through the plain functions of import-wizard.ts and pass it to change. Saving
 * goes through the form to the repository store.
 */
export interface ImportWizardOptions {
  onClose: () => void;
  onImported?: () => void;
  existingRepositories: readonly CachedRepository[];
  t: Translator;
}

export function useImportWizard({ onClose, onImported, existingRepositories, t }: ImportWizardOptions) {
  const text = (key: string) => t(`repositories.modal.${key}`);
  const form = useDialogForm({
    name: 'repository-import',
    initial: createInitialState,
    failedText: text('failedToImport'),
    logLabel: 'Failed to import repository:',
    reasonOf: (error) => refusalReason(error, t, ''),
    // onImported runs first, while the dialog is still there, and then the owner closes it.
    onClose() {
      onImported?.();
      onClose();
    },
  });
  const { values, change } = form;
  // Kept apart from the form's own failure, since it belongs to the manual step and not to the
  // import.
  const [isManualIncomplete, setManualIncomplete] = useState(false);
  const providers = useAsyncData(
    async () => (await listRepositoryProviders()).items.map(fromProtoProvider).filter(canBrowse),
    [],
    { onError: (error) => console.error('Failed to load providers:', error) },
  );
  const browsing = useBrowsedRepositories(values.selectedProvider, values.search);

  // Each error is filed under the step that shows it, so the dialog can look it up by the current
  // step. For the import, the specific reason goes before the general text.
  const state: ImportWizardState = {
    ...values,
    providers: providers.data ?? [],
    loadingProviders: providers.loading,
    ...browsing.shown,
    loadingRepos: browsing.loading,
    importing: form.saving,
    errors: {
      source: providers.error && text('failedToLoadConnections'),
      browse: browsing.error && refusalReason(browsing.error, t, text('failedToLoadRepos')),
      manual: isManualIncomplete ? text('fillRequiredFields') : undefined,
      confirm: form.reason || form.failure,
    },
  };

  return {
    state,
    /** For links that lead out of the dialog. */
    close: onClose,
    /** Changes fields of the form. */
    change,
    loadProviders: providers.refetch,
    selectProvider(provider: RepositoryProviderRecord) {
      // The form's search is cleared here and the wanted page by begin; both are needed, since
      // they are separate states.
      change({ step: 'browse', selectedProvider: provider, search: '' });
      browsing.begin(provider);
    },
    loadRepositories: browsing.loadPage,
    selectRepo(repository: ProviderRepository) {
      // Must get the connection as well, because the repository's record does not supply the
      // provider type and base address.
      change(pickRepository(repository, values.selectedProvider, existingRepositories));
      // Otherwise the confirm step could open with the failure of an earlier import.
      form.setFailure(undefined);
    },
    enterManually: () => change({ step: 'manual' }),
    setManualProviderType: (type: string) =>
      change({ manualProviderType: type, manualBaseURL: presetBaseUrl(type) }),
    handleManualContinue() {
      const isComplete = isManualEntryComplete(values);
      // Drops a repository picked before, whose clone address and id would win over the typed ones
      // in repositoryToCreate. Without it, the slug h/x gives the external id h-x.
      if (isComplete) change({ step: 'confirm', selectedRepo: undefined });
      setManualIncomplete(!isComplete);
      form.setFailure(undefined);
      return isComplete;
    },
    handleImport: () =>
      form.save(() => useRepositoryStore.getState().createRepository(repositoryToCreate(values))),
    // The wanted page is left alone, so going back from confirm to browse finds the same list
    // without a new request.
    goBack: () => change(stepBack(values)),
  };
}

export type ImportWizard = ReturnType<typeof useImportWizard>;

interface WantedPage {
  provider: RepositoryProviderRecord;
  page: number;
  search: string;
  /** A new object each time that a provider is chosen: pages from before are not shown again. */
  visit: object;
}

const NO_PAGE = { repositories: [], page: 1, total: 0 } as const;

/** The repositories that a provider offers, a page at a time. */
function useBrowsedRepositories(provider: RepositoryProviderRecord | undefined, search: string) {
  // A restored draft may have a provider already.
  const [wanted, setWanted] = useState<WantedPage | undefined>(
    provider && { provider, page: 1, search, visit: {} },
  );
  const { data, loading, error } = useAsyncData(
    async () => {
      // Narrows the type for the code below; enabled keeps the load from running without a wanted
      // page.
      if (!wanted) return undefined;
      const { items, total } = await listProviderRepositories({
        id: wanted.provider.id,
        page: wanted.page,
        per_page: REPOSITORIES_PER_PAGE,
        search: wanted.search || undefined,
      });
      // Taken from the request's own wanted page, so the result says which page and visit it
      // belongs to.
      const { page, visit } = wanted;
      return { repositories: items.map(fromProtoProviderRepo), page, total, visit };
    },
    [wanted],
    {
      enabled: wanted !== undefined,
      keepPreviousData: true,
      onError: (failure) => console.error('Failed to load repositories:', failure),
    },
  );
  // keepPreviousData holds the old rows while a new page loads, which is right within one
  // connection but not across two. After begin the visits differ, so the old rows are dropped at
  // once; loadPage copies the visit, so they stay.
  const loaded = data?.visit === wanted?.visit ? data : undefined;
  const { repositories, page, total } = loaded ?? NO_PAGE;
  // If page 1 is loaded and page 2 fails, the rows and the number are those of page 1. If the very
  // first load fails, nothing is loaded and the number is that of the wanted page.
  return {
    /** When a page could not be loaded, the former one stays on show, with its number. */
    shown: { repositories, total, page: error && loaded ? page : (wanted?.page ?? 1) },
    loading,
    error,
    begin: (chosen: RepositoryProviderRecord) =>
      setWanted({ provider: chosen, page: 1, search: '', visit: {} }),
    // Makes a new object even for the same page, which is what lets a retry load again. It takes
    // the search text as it stands now, and does nothing before a connection is chosen.
    loadPage: (next: number) => setWanted((current) => current && { ...current, page: next, search }),
  };
}
