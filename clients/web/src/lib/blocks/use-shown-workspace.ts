// The workspace that the blocks page shows: the one that the address names, else the organisation's own.

import type { BlockWorkspace } from '@corvantile/state/blocks/block-records.ts';
import { useCallback, useEffect } from 'react';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useSearchParams } from '@/lib/navigation/navigation.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { useBlockstoreStore } from './blockstore-store.ts';
import { readWorkspaces } from './read-blocks.ts';
import { useWorkspace } from './use-blocks.ts';
import { useRetryUntilLoaded } from './use-retry-until-loaded.ts';

export interface ShownWorkspace {
  /** Nothing until it is known. */
  workspace: BlockWorkspace | undefined;
  error: string | null;
  retry: () => void;
}

export function useShownWorkspace(): ShownWorkspace {
  const t = useTranslations();
  const orgSlug = useCurrentOrg()?.slug;
  const asked = useSearchParams().get('ws');
  const latest = useLatestOnly();
  // The side panel says so too.
  const error = useBlockstoreStore((state) => state.error);
  const workspace = useWorkspace(useBlockstoreStore((state) => state.activeWorkspaceId));

  // Finds the workspace, makes it the active one, then has its record types loaded. After an
  // await, a run writes to the store only if `wanted()` still holds, so an overtaken one changes
  // nothing more.
  const open = useCallback(async () => {
    const { actions } = useBlockstoreStore.getState();
    const { wanted } = latest.start();
    // Cleared before loading, because the check below takes an error in the store as the sign that
    // `loadWorkspaces` failed. Going on then would open the default workspace in place of the one
    // asked for.
    useBlockstoreStore.setState({ error: null });
    try {
      if (asked) await actions.loadWorkspaces();
      if (!wanted() || (asked && useBlockstoreStore.getState().error)) return;
      // An id that isn't among the loaded workspaces falls back to the default one.
      const known = asked ? readWorkspaces()[asked] : undefined;
      const { id } = known ?? (await actions.ensureDefaultWorkspace());
      if (!wanted()) return;
      actions.setActiveWorkspaceId(id);
      // Not awaited: the page can show without record types, and a failure here is logged, not
      // shown as an error.
      actions.loadTypeDefs(id).catch((reason) => console.warn('Record types could not be loaded:', reason));
    } catch (reason) {
      if (wanted()) {
        useBlockstoreStore.setState({ error: errorMessageOr(reason, t('blockstore.loadFailed')) });
      }
    }
  }, [asked, latest, t]);
  // Returns nothing, since the effect below uses it directly and an effect must not return a
  // promise.
  const retry = useCallback(() => void open(), [open]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another organisation has other workspaces
  useEffect(retry, [retry, orgSlug]);

  const shown = workspace ? null : error;
  // `retry` clears the error at once. Asking for the default workspace first keeps the message on
  // the screen until a request has succeeded.
  const retryOnceItAnswers = async () => {
    const { wanted } = latest.join();
    await useBlockstoreStore.getState().actions.ensureDefaultWorkspace();
    if (wanted()) retry();
  };
  useRetryUntilLoaded(shown !== null, () => void retryOnceItAnswers().catch(() => {}));
  return { workspace, error: shown, retry };
}
