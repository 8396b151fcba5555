// The repository of a detail view, and its actions.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { useDeleteRecord } from '@/components/infra/use-delete-record.ts';
import { useShownRecord } from '@/components/infra/use-shown-record.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { getRepository, type UpdateRepositoryInput } from '@/lib/repositories/repository-client.ts';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

/**
 * Reads one repository, keeps it fresh while it is on show, and offers its change and deletion.
 * The repository comes from the server through fetchRecord, while the store's list is searched for
 * the same id and lends its updated_at as the sign of news. Changes and deletions go through the
 * store, and a saved change is handed straight to the shown record.
 */
const fetchRecord = async (orgSlug: string, id: number): Promise<{ repository: CachedRepository }> => ({
  repository: await getRepository(orgSlug, id),
});

export function useRepositoryDetail(t: Translator, repositoryId: number) {
  const listed = useRepositories().find(({ id }) => id === repositoryId);
  const { state, reload, renew } = useShownRecord({
    name: 'repository',
    id: repositoryId,
    orgSlug: useCurrentOrg()?.slug ?? '',
    t,
    fetchRecord,
    onGone: () => void useRepositoryStore.getState().fetchRepositories({ silent: true }),
    news: listed?.updated_at,
  });
  const { handleDelete, deleting, deleteDialog } = useDeleteRecord({
    t,
    texts: 'repositories.detail.deleteDialog',
    tab: 'repositories',
    deleteRecord: () => useRepositoryStore.getState().deleteRepository(repositoryId),
  });
  const saveChange = async (change: UpdateRepositoryInput) => {
    // The record is renewed only after the update resolves; if it rejects, renew is not called and
    // the rejection reaches the caller.
    renew({ repository: await useRepositoryStore.getState().updateRepository(repositoryId, change) });
  };
  return { state, loadRepository: reload, saveChange, handleDelete, deleting, deleteDialog };
}
