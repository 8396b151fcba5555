// What is installed in a repository, of one kind: for the whole organisation, and for the signed-in user alone.
import { useEffect, useState } from 'react';
import { toast } from 'sonner';
import type { ConfirmOptions } from '@/components/ui/ConfirmDialog.tsx';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import type { ExtensionScope } from '@/lib/extensions/extension-call.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useRefetchOnReturn } from '@/lib/realtime/use-refetch-on-return.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import type { Id, Page } from '@/lib/session/service-call.ts';

interface Installed {
  id: number;
  is_enabled: boolean;
}

/** The calls for one kind, and its texts as keys of the catalog. */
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
  /** Why there are none yet. */
  failure: string | undefined;
  reload: () => Promise<void>;
  /** Settles when the list shows what became of it. */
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
  const loads = useLatestOnly();
  const [lists, setLists] = useState<InstalledLists<Item>>();
  const [failure, setFailure] = useState<string>();
  const isShown = lists !== undefined;

  const load = async (inBackground: boolean) => {
    if (!orgSlug) return;
    const turn = loads.start();
    if (!inBackground) setFailure(undefined);
    try {
      const [org, user] = await Promise.all([
        kind.list(orgSlug, repositoryId, { scope: 'org' }),
        kind.list(orgSlug, repositoryId, { scope: 'user' }),
      ]);
      if (turn.accept()) setLists({ org: org.items, user: user.items });
    } catch (error) {
      if (!turn.wanted()) return;
      const reason = getLocalizedErrorMessage(error, t, t(kind.texts.failedToLoad));
      // What is on show stays there; without anything the place itself says so.
      if (!isShown) setFailure(reason);
      else if (!inBackground) toast.error(reason);
    }
  };
  const reload = () => load(false);
  useRefetchOnReturn(() => void load(true));

  // biome-ignore lint/correctness/useExhaustiveDependencies: that the lists are there now is no reason to load them again
  useEffect(() => {
    void reload();
  }, [orgSlug, repositoryId]);

  const toggle = async (item: Item, isEnabled: boolean) => {
    if (!orgSlug) return;
    try {
      const changed = await kind.update(orgSlug, repositoryId, item.id, { isEnabled });
      const renew = (items: readonly Item[]) =>
        items.map((other) => (other.id === item.id ? changed : other));
      setLists((current) => current && { org: renew(current.org), user: renew(current.user) });
      await reload();
    } catch (error) {
      toast.error(getLocalizedErrorMessage(error, t, t('extensions.failedToUpdate')));
      // Somebody else has removed it.
      if (isAlreadyGone(error)) await reload();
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
    } catch (error) {
      // One that somebody else removed meanwhile is gone as wanted.
      if (!isAlreadyGone(error)) {
        toast.error(getLocalizedErrorMessage(error, t, t('extensions.failedToUninstall')));
        return;
      }
    }
    toast.success(t('extensions.uninstalled'));
    await reload();
  };

  return { lists, failure, reload, toggle, uninstall };
}
