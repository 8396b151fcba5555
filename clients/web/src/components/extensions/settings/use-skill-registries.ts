// The skill registries of an organisation, and the actions of its admins on them.
import { toast } from 'sonner';
import type { ConfirmOptions } from '@/components/ui/ConfirmDialog.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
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
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

/**
 * Both lists come from one load but change separately afterwards: a toggle replaces only
 * `overrides`, a removal filters only `registries`.
 */
interface LoadedRegistries {
  registries: SkillRegistry[];
  overrides: SkillRegistryOverride[];
}

export function useSkillRegistries(t: Translator, confirm: (options: ConfirmOptions) => Promise<boolean>) {
  // An empty slug means that no organisation is chosen. It keeps the load disabled, and each
  // action returns early on it, so no request goes out without an organisation.
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const {
    data: loaded,
    error,
    refetch,
    renew,
    setData,
  } = useAsyncData<LoadedRegistries>(
    async () => {
      // If either request fails, the whole load fails, so registries are never stored without the
      // overrides that belong to them.
      const [registries, overrides] = await Promise.all([
        listSkillRegistries(orgSlug),
        listSkillRegistryOverrides(orgSlug),
      ]);
      return { registries: registries.items, overrides: overrides.items };
    },
    [orgSlug],
    {
      enabled: orgSlug !== '',
      keepPreviousData: true,
      renewal: { onReturn: true },
      onError: (failure) => console.error('Failed to load skill registries:', failure),
    },
  );
  // One set of busy ids for each action, so a registry that is syncing isn't reported as being
  // toggled or deleted too.
  const toggling = useBusyItems<number>();
  const syncing = useBusyItems<number>();
  const deleting = useBusyItems<number>();

  /** Tells the outcome in a toast, and gives whether it succeeded. */
  const act = async (work: () => Promise<unknown>, done: string, failed: string) => {
    // Failures end here: callers get false instead of a rejection, and must check it before they
    // change the list.
    try {
      await work();
      toast.success(t(done));
      return true;
    } catch (error) {
      toast.error(getLocalizedErrorMessage(error, t, t(failed)));
      // A colleague has deleted it.
      if (isAlreadyGone(error)) void renew();
      return false;
    }
  };

  // Sends the opposite of `isDisabled`: true goes out as false. The call sits inside `work`, so an
  // error in it reaches the toast of `act`.
  const toggle = async (id: number, isDisabled: boolean) => {
    if (!orgSlug) return;
    const work = async () => {
      const { overrides } = await toggling.during(id, () => togglePlatformRegistry(orgSlug, id, !isDisabled));
      // The reply holds the new overrides, so the switch is right before the refetch ends. Without
      // loaded data there is nothing to patch, and `current` stays undefined.
      setData((current) => current && { ...current, overrides });
      // Drops the reply to a request from before the change.
      void refetch();
    };
    await act(work, 'extensions.skillRegistries.toggleSuccess', 'extensions.skillRegistries.failedToToggle');
  };

  const sync = async (id: number) => {
    if (!orgSlug) return;
    const work = () => syncing.during(id, () => syncSkillRegistry(orgSlug, id));
    // Success only means that the sync has started, so the list is renewed rather than patched.
    if (await act(work, 'extensions.syncStarted', 'extensions.failedToSync')) void renew();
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
        // An "already gone" error is swallowed inside `work`, so `act` reports success and the row
        // is removed below as after a normal deletion.
        await deleting.during(registry.id, () => deleteSkillRegistry(orgSlug, registry.id));
      } catch (error) {
        // A colleague may have deleted it before.
        if (!isAlreadyGone(error)) throw error;
      }
    };
    if (!(await act(work, 'extensions.sourceDeleted', 'extensions.failedToDeleteSource'))) return;
    const isLeft = ({ id }: SkillRegistry) => id !== registry.id;
    // Removes the row without waiting for the refetch: with ids 3, 5 and 8, deleting 5 leaves 3
    // and 8 at once.
    setData((current) => current && { ...current, registries: current.registries.filter(isLeft) });
    void refetch();
  };

  return {
    loaded,
    failure: error && getLocalizedErrorMessage(error, t, t('common.error')),
    toggling: toggling.ids,
    syncing: syncing.ids,
    deleting: deleting.ids,
    reload: refetch,
    toggle,
    sync,
    remove,
  };
}
