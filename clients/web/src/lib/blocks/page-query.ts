// Which page is open stands in the address: none for the workspace's root.

import { useCallback, useEffect } from 'react';
import { create } from 'zustand';
import { useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { useBlockstoreStore } from './blockstore-store.ts';
import { readWorkspaces } from './read-blocks.ts';

/** The current query with another page in it; "?" alone when nothing is left. */
export function buildPageQuery(
  current: URLSearchParams,
  pageId: string,
  rootBlockId?: string | null,
): string {
  const query = new URLSearchParams(current);
  if (pageId === rootBlockId) query.delete('page');
  else query.set('page', pageId);
  return `?${query}`;
}

/** A page that is shown already while the address is still on its way there: the next key belongs to it. */
const useOpening = create<{ pageId: string | null }>()(() => ({ pageId: null }));

/** The open page; the workspace's root when the address names none. */
export function useOpenPage(rootBlockId: string): string {
  const addressed = useSearchParams().get('page') ?? rootBlockId;
  const opening = useOpening((state) => state.pageId);
  // Whatever the address says next holds.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of address is what ends it
  useEffect(() => () => useOpening.setState({ pageId: null }), [addressed]);
  return opening ?? addressed;
}

/** Opens a page of the active workspace in place of the one that is open. */
export function useSelectPage(): (pageId: string) => void {
  const router = useRouter();
  return useCallback(
    (pageId) => {
      const { activeWorkspaceId } = useBlockstoreStore.getState();
      const root = activeWorkspaceId ? readWorkspaces()[activeWorkspaceId]?.root_block_id : undefined;
      const current = new URLSearchParams(window.location.hash.split('?')[1]);
      const isOpen = pageId === (current.get('page') ?? root);
      useOpening.setState({ pageId: isOpen ? null : pageId });
      router.replace(buildPageQuery(current, pageId, root));
    },
    [router],
  );
}
