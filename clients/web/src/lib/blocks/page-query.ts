// The open page is stored in the address. Without one, the workspace's root is open.

import { useCallback, useEffect } from 'react';
import { create } from 'zustand';
import { useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { useBlockstoreStore } from './blockstore-store.ts';
import { readWorkspaces } from './read-blocks.ts';

/** The current query with another page; "?" if the query is empty. */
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

/**
 * A page that the user has just opened. It is shown before the address has changed, so that the next key goes to it.
 */
const useOpening = create<{ pageId: string | null }>()(() => ({ pageId: null }));

/** The id of the open page. */
export function useOpenPage(rootBlockId: string): string {
  const addressed = useSearchParams().get('page') ?? rootBlockId;
  const opening = useOpening((state) => state.pageId);
  // From the next change of the address on, the address decides again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the effect ends with each change of the address
  useEffect(() => () => useOpening.setState({ pageId: null }), [addressed]);
  return opening ?? addressed;
}

/** Opens another page of the active workspace. */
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
