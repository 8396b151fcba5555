// The skills or MCP servers of a repository: those of the whole organisation, and those of the signed-in user alone.
import { toast } from 'sonner';
import type { ConfirmOptions } from '@/components/ui/ConfirmDialog.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import type { ExtensionScope } from '@/lib/extensions/extension-scope.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { Id, Page } from '@/lib/requests/service-call.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

interface Installed {
  id: number;
  is_enabled: boolean;
}

/** The service calls for one kind, and the catalog keys of its texts. */
export interface InstalledKind<Item extends Installed> {
  list: (orgSlug: string, repositoryId: Id, options: { scope: ExtensionScope }) => Promise<Page<Item>>;
  update: (orgSlug: string, repositoryId: Id, installId: Id, change: { isEnabled: boolean }) => Promise<Item>;
  uninstall: (orgSlug: string, repositoryId: Id, installId: Id) => Promise<void>;
  nameOf: (item: Item) => string;
  texts: Record<'failedToLoad' | 'confirmUninstall' | 'uninstallDescription', string>;
}

export type InstalledLists<Item> = Record<ExtensionScope, readonly Item[]>;

export interface InstalledHandle<Item> {
  /** Undefined until they were loaded once. */
  lists: InstalledLists<Item> | undefined;
  /** Why they could not be loaded. */
  failure: string | undefined;
  reload: () => Promise<void>;
  /** Settles when the list shows the outcome. */
  toggle: (item: Item, isEnabled: boolean) => Promise<void>;
  uninstall: (item: Item) => Promise<void>;
}

export function useInstalled<Item extends Installed>(
  t: Translator,
  repositoryId: number,
  kind: InstalledKind<Item>,
  confirm: (options: ConfirmOptions) => Promise<boolean>,
): InstalledHandle<Item> {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const {
    data: lists,
    error,
    refetch,
    setData,
  } = useAsyncData<InstalledLists<Item>>(
    async () => {
      const [org, user] = await Promise.all([
        kind.list(orgSlug, repositoryId, { scope: 'org' }),
        kind.list(orgSlug, repositoryId, { scope: 'user' }),
      ]);
      return { org: org.items, user: user.items };
    },
    [orgSlug, repositoryId],
    { enabled: orgSlug !== '', keepPreviousData: true, renewal: { onReturn: true } },
  );
  const reasonOf = (failure: Error) => getLocalizedErrorMessage(failure, t, t(kind.texts.failedToLoad));

  const reload = async () => {
    const failure = await refetch();
    // The old lists stay on show, so only a toast tells of the failure.
    if (failure && lists) toast.error(reasonOf(failure));
  };

  const toggle = async (item: Item, isEnabled: boolean) => {
    if (!orgSlug) return;
    try {
      const changed = await kind.update(orgSlug, repositoryId, item.id, { isEnabled });
      const withChange = (items: readonly Item[]) =>
        items.map((other) => (other.id === item.id ? changed : other));
      setData((current) => current && { org: withChange(current.org), user: withChange(current.user) });
      await reload();
    } catch (failure) {
      toast.error(getLocalizedErrorMessage(failure, t, t('extensions.failedToUpdate')));
      // A colleague has uninstalled it.
      if (isAlreadyGone(failure)) await reload();
    }
  };

  const uninstall = async (item: Item) => {
    if (!orgSlug) return;
    const confirmed = await confirm({
      variant: 'destructive',
      title: t(kind.texts.confirmUninstall),
      description: t(kind.texts.uninstallDescription, { name: kind.nameOf(item) }),
      confirmText: t('extensions.uninstall'),
      cancelText: t('extensions.cancel'),
    });
    if (!confirmed) return;
    try {
      await kind.uninstall(orgSlug, repositoryId, item.id);
    } catch (failure) {
      // A colleague may have uninstalled it before.
      if (!isAlreadyGone(failure)) {
        toast.error(getLocalizedErrorMessage(failure, t, t('extensions.failedToUninstall')));
        return;
      }
    }
    toast.success(t('extensions.uninstalled'));
    await reload();
  };

  return { lists, failure: error && reasonOf(error), reload, toggle, uninstall };
}
