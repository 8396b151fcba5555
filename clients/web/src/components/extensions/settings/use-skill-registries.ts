// The skill registries of an organisation, and what its admins do with them.
import { useCallback, useEffect, useState } from 'react';
import { toast } from 'sonner';
import type { ConfirmOptions } from '@/components/ui/ConfirmDialog.tsx';
import { useBusyItems } from '@/components/ui/use-busy-items.ts';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import {
  deleteSkillRegistry,
  listSkillRegistries,
  listSkillRegistryOverrides,
  type SkillRegistry,
  type SkillRegistryOverride,
  syncSkillRegistry,
  togglePlatformRegistry,
} from '@/lib/extensions/skill-registry-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useRefetchOnReturn } from '@/lib/realtime/use-refetch-on-return.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';

interface LoadedRegistries {
  registries: SkillRegistry[];
  overrides: SkillRegistryOverride[];
}

export function useSkillRegistries(t: Translator, confirm: (options: ConfirmOptions) => Promise<boolean>) {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const loads = useLatestOnly();
  /** Undefined until they were loaded once. */
  const [loaded, setLoaded] = useState<LoadedRegistries>();
  const [failure, setFailure] = useState<string>();
  const toggling = useBusyItems<number>();
  const syncing = useBusyItems<number>();
  const deleting = useBusyItems<number>();

  const reload = useCallback(async () => {
    if (!orgSlug) return;
    const turn = loads.start();
    setFailure(undefined);
    try {
      const [registries, overrides] = await Promise.all([
        listSkillRegistries(orgSlug),
        listSkillRegistryOverrides(orgSlug),
      ]);
      if (turn.accept()) setLoaded({ registries: registries.items, overrides: overrides.items });
    } catch (error) {
      console.error('Failed to load skill registries:', error);
      if (turn.wanted()) setFailure(getLocalizedErrorMessage(error, t, t('common.error')));
    }
  }, [orgSlug, loads, t]);

  useEffect(() => {
    void reload();
  }, [reload]);
  useRefetchOnReturn(() => void reload());

  /** Says what became of it; a refusal changes nothing. */
  const act = async (work: () => Promise<unknown>, done: string, failed: string) => {
    try {
      await work();
      toast.success(t(done));
      return true;
    } catch (error) {
      toast.error(getLocalizedErrorMessage(error, t, t(failed)));
      // Somebody else has deleted it.
      if (isAlreadyGone(error)) void reload();
      return false;
    }
  };

  const toggle = async (id: number, isDisabled: boolean) => {
    if (!orgSlug) return;
    const turn = loads.join();
    const work = async () => {
      const { overrides } = await toggling.during(id, () => togglePlatformRegistry(orgSlug, id, !isDisabled));
      if (turn.accept()) setLoaded((current) => current && { ...current, overrides });
      // A list that was asked for before the change may still be on its way.
      else void reload();
    };
    await act(work, 'extensions.skillRegistries.toggleSuccess', 'extensions.skillRegistries.failedToToggle');
  };

  const sync = async (id: number) => {
    if (!orgSlug) return;
    const work = () => syncing.during(id, () => syncSkillRegistry(orgSlug, id));
    if (await act(work, 'extensions.syncStarted', 'extensions.failedToSync')) void reload();
  };

  const remove = async (registry: SkillRegistry) => {
    if (!orgSlug) return;
    const confirmed = await confirm({
      variant: 'destructive',
      title: t('extensions.confirmDeleteSource'),
      description: registry.repository_url,
      confirmText: t('common.delete'),
      cancelText: t('common.cancel'),
    });
    if (!confirmed) return;
    const work = async () => {
      try {
        await deleting.during(registry.id, () => deleteSkillRegistry(orgSlug, registry.id));
      } catch (error) {
        // Somebody else was faster.
        if (!isAlreadyGone(error)) throw error;
      }
    };
    if (!(await act(work, 'extensions.sourceDeleted', 'extensions.failedToDeleteSource'))) return;
    const isLeft = ({ id }: SkillRegistry) => id !== registry.id;
    setLoaded((current) => current && { ...current, registries: current.registries.filter(isLeft) });
    void reload();
  };

  return {
    loaded,
    failure,
    toggling: toggling.ids,
    syncing: syncing.ids,
    deleting: deleting.ids,
    reload,
    toggle,
    sync,
    remove,
  };
}
