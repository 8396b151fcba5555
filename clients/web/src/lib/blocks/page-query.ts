// Which page is open stands in the address: none for the workspace's root.

import { useCallback } from 'react';
import { useRouter } from '@/lib/navigation/navigation.ts';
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

/** Opens a page of the active workspace in place of the one that is open. */
export function useSelectPage(): (pageId: string) => void {
  const router = useRouter();
  return useCallback(
    (pageId) => {
      const { activeWorkspaceId } = useBlockstoreStore.getState();
      const root = activeWorkspaceId ? readWorkspaces()[activeWorkspaceId]?.root_block_id : undefined;
      const current = new URLSearchParams(window.location.hash.split('?')[1]);
      router.replace(buildPageQuery(current, pageId, root));
    },
    [router],
  );
}
