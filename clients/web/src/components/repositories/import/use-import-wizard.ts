// The state of one opening of the import dialog, and everything that moves it on.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { useCallback, useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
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
import { useLatestOnly } from '@/lib/session/latest-only.ts';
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
  type WizardStep,
} from './import-wizard.ts';

export interface ImportWizardOptions {
  onClose: () => void;
  onImported?: () => void;
  existingRepositories: readonly CachedRepository[];
  t: Translator;
}

export function useImportWizard({ onClose, onImported, existingRepositories, t }: ImportWizardOptions) {
  const [state, setState] = useState(createInitialState);
  const providerLoads = useLatestOnly();
  const repositoryLoads = useLatestOnly();
  const imports = useLatestOnly();
  const text = useRef(t);
  text.current = t;

  const change = useCallback(
    (fields: Partial<ImportWizardState>) => setState((current) => ({ ...current, ...fields })),
    [],
  );
  const tell = useCallback(
    (step: WizardStep, message?: string) =>
      setState((current) => ({ ...current, errors: { ...current.errors, [step]: message } })),
    [],
  );

  const loadProviders = useCallback(async () => {
    const turn = providerLoads.start();
    change({ loadingProviders: true });
    tell('source');
    try {
      const { items } = await listRepositoryProviders();
      if (turn.wanted()) change({ providers: items.map(fromProtoProvider).filter(canBrowse) });
    } catch (error) {
      console.error('Failed to load providers:', error);
      if (turn.wanted()) tell('source', text.current('repositories.modal.failedToLoadConnections'));
    }
    if (turn.newest()) change({ loadingProviders: false });
  }, [providerLoads, change, tell]);

  useEffect(() => {
    void loadProviders();
  }, [loadProviders]);

  const browse = async (provider: RepositoryProviderRecord, page: number, search: string) => {
    const turn = repositoryLoads.start();
    // Should this fail, the former page stays, and the next one is still the one that was wanted.
    const pageOnShow = state.repositories.length > 0 ? state.page : page;
    change({ step: 'browse', selectedProvider: provider, page, search, loadingRepos: true });
    tell('browse');
    try {
      const wanted = { id: provider.id, page, per_page: REPOSITORIES_PER_PAGE, search: search || undefined };
      const { items, total } = await listProviderRepositories(wanted);
      if (turn.wanted()) change({ repositories: items.map(fromProtoProviderRepo), total });
    } catch (error) {
      console.error('Failed to load repositories:', error);
      const reason = refusalReason(error, text.current, text.current('repositories.modal.failedToLoadRepos'));
      if (turn.wanted()) {
        tell('browse', reason);
        change({ page: pageOnShow });
      }
    }
    if (turn.newest()) change({ loadingRepos: false });
  };

  const loadRepositories = (page: number) => {
    if (state.selectedProvider) void browse(state.selectedProvider, page, state.search);
  };

  const handleManualContinue = () => {
    const isComplete = isManualEntryComplete(state);
    if (isComplete) change({ step: 'confirm', selectedRepo: undefined });
    tell('manual', isComplete ? undefined : t('repositories.modal.fillRequiredFields'));
    tell('confirm');
    return isComplete;
  };

  const handleImport = async () => {
    if (state.importing) return;
    const turn = imports.start();
    change({ importing: true });
    tell('confirm');
    try {
      await useRepositoryStore.getState().createRepository(repositoryToCreate(state));
      // Whoever closed the dialog meanwhile may have opened another one.
      if (turn.wanted()) {
        onImported?.();
        onClose();
      }
    } catch (error) {
      console.error('Failed to import repository:', error);
      const failed = t('repositories.modal.failedToImport');
      if (turn.newest()) tell('confirm', refusalReason(error, t, failed));
      else toast.error(failed, { description: refusalReason(error, t, '') });
    }
    change({ importing: false });
  };

  return {
    state,
    /** Whoever follows a link out of the dialog leaves it. */
    close: onClose,
    /** Takes in what was typed or chosen. */
    change,
    loadProviders,
    selectProvider: (provider: RepositoryProviderRecord) => {
      change({ repositories: [], total: 0 });
      void browse(provider, 1, '');
    },
    loadRepositories,
    selectRepo: (repository: ProviderRepository) => {
      change(pickRepository(repository, state.selectedProvider, existingRepositories));
      tell('confirm');
    },
    enterManually: () => change({ step: 'manual' }),
    setManualProviderType: (type: string) =>
      change({ manualProviderType: type, manualBaseURL: presetBaseUrl(type) }),
    handleManualContinue,
    handleImport,
    goBack: () => {
      if (state.step === 'browse') repositoryLoads.dropAll();
      change(stepBack(state));
    },
  };
}

export type ImportWizard = ReturnType<typeof useImportWizard>;
