// The workspace that the blocks page shows: the one that the address names, else the organisation's default.

import type { BlockWorkspace } from '@corvantile/state/blocks/block-records.ts';
import { useEffect } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { readWorkspaces } from '@/lib/blocks/read-blocks.ts';
import { useWorkspace } from '@/lib/blocks/use-blocks.ts';
import { useRetryUntilLoaded } from '@/lib/blocks/use-retry-until-loaded.ts';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useSearchParams } from '@/lib/navigation/navigation.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

/**
 * Looks up a workspace id, makes it the active one in the blockstore store and returns the record
 * that the store holds for the active id. The lookup runs again when the `ws` parameter or the
 * organisation's slug changes. Its result reaches the caller only through the store: an effect
 * sets the active id, and the next render reads the workspace from there.
 */
export interface ShownWorkspace {
  /** Undefined until it is loaded. */
  workspace: BlockWorkspace | undefined;
  error: string | null;
  retry: () => unknown;
}

async function findWorkspace(requestedId: string | null): Promise<{ id: string }> {
  const { loadWorkspaces, ensureDefaultWorkspace } = useBlockstoreStore.getState().actions;
  if (requestedId) {
    // The list has to be loaded before it is read below, or a valid id would look unknown and the
    // default would open instead. A failure arrives as a returned message, so it is thrown to make
    // the lookup fail.
    const failure = await loadWorkspaces();
    if (failure !== null) throw new Error(failure);
  }
  const requested = requestedId ? readWorkspaces()[requestedId] : undefined;
  // An id that isn't in the loaded list leads to the default workspace too, without an error.
  const { id } = requested ?? (await ensureDefaultWorkspace());
  return { id };
}

export function useShownWorkspace(): ShownWorkspace {
  const t = useTranslations();
  const orgSlug = useCurrentOrg()?.slug;
  const requestedId = useSearchParams().get('ws');
  const workspace = useWorkspace(useBlockstoreStore((state) => state.activeWorkspaceId));
  const {
    data: found,
    error,
    refetch,
    renew,
  } = useAsyncData(() => findWorkspace(requestedId), [requestedId, orgSlug]);

  useEffect(() => {
    if (!found) return;
    const { setActiveWorkspaceId, loadTypeDefs } = useBlockstoreStore.getState().actions;
    setActiveWorkspaceId(found.id);
    loadTypeDefs(found.id).catch((reason) => console.warn('Record types could not be loaded:', reason));
  }, [found]);

  // An error is passed on only while there is no workspace to show, so a failed reload doesn't
  // replace a workspace that is already there.
  const failure = !workspace && error ? errorMessageOr(error, t('blockstore.loadFailed')) : null;
  // The side panel shows that loading has failed as well.
  useEffect(() => useBlockstoreStore.setState({ workspaceFailure: failure }), [failure]);
  useRetryUntilLoaded(failure !== null, renew);
  return { workspace, error: failure, retry: refetch };
}
