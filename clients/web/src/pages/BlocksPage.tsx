// The organisation's shared pages. The address says which one is open.

import { useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
import { BlocksDocHeader } from '@/components/blocks/BlocksDocHeader.tsx';
import { DocumentView } from '@/components/blocks/DocumentView.tsx';
import { PendingOpsBadge } from '@/components/blocks/PendingOpsBadge.tsx';
import { SearchPanel } from '@/components/blocks/SearchPanel.tsx';
import { useLoadedPage } from '@/components/blocks/use-loaded-page.ts';
import { useShownWorkspace } from '@/components/blocks/use-shown-workspace.ts';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { type PageDisplay, pageDisplayMeta } from '@/lib/blocks/block-texts.ts';
import { flushPendingOps } from '@/lib/blocks/dispatch-ops.ts';
import { useJumpToBlock } from '@/lib/blocks/jump-to-block.ts';
import { useOpenPage, useSelectPage } from '@/lib/blocks/page-query.ts';
import { useBlock } from '@/lib/blocks/use-blocks.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export default function BlocksPage() {
  // Shows changes that are still waiting to be sent, with or without a connection.
  useEffect(() => void flushPendingOps(), []);
  return (
    <div className="relative h-full">
      <Workspace />
      <PendingOpsBadge />
    </div>
  );
}

function Workspace() {
  const t = useTranslations();
  const { workspace, error, retry } = useShownWorkspace();
  if (error) {
    const title = t('blockstore.loadFailed');
    const description = error !== title && error;
    return <ErrorState title={title} description={description} onRetry={retry} />;
  }
  if (!workspace?.root_block_id) return <CenteredSpinner />;
  return <Pages workspaceId={workspace.id} rootId={workspace.root_block_id} />;
}

const NOT_KNOWN_YET: PageDisplay = { title: '' };

function Pages({ workspaceId, rootId }: { workspaceId: string; rootId: string }) {
  const pageId = useOpenPage(rootId);
  const root = useBlock(rootId);
  const page = useBlock(pageId);
  const selectPage = useSelectPage();
  const jumpToBlock = useJumpToBlock();
  // Also when another page was opened first, since the tree and the search need all pages.
  useLoadedPage(workspaceId, rootId);
  const { isMissing } = useLoadedPage(workspaceId, pageId);
  useRootAfterDeletion(
    pageId,
    { isThere: page !== undefined, isMissing: isMissing && pageId !== rootId },
    () => selectPage(rootId),
  );
  const [isMenuOpen, setMenuOpen] = useState(false);
  const [isSearching, setSearching] = useState(false);

  useEffect(() => {
    const openSearch = (event: KeyboardEvent) => {
      if (event.key.toLowerCase() !== 'k' || !(event.ctrlKey || event.metaKey)) return;
      event.preventDefault();
      setSearching(true);
    };
    // In the capture phase: the page's shortcut has priority while the page is shown.
    window.addEventListener('keydown', openSearch, true);
    return () => window.removeEventListener('keydown', openSearch, true);
  }, []);

  return (
    <div className="flex h-full flex-col">
      <BlocksDocHeader
        root={root ? pageDisplayMeta(root) : NOT_KNOWN_YET}
        current={page ? pageDisplayMeta(page) : NOT_KNOWN_YET}
        isRoot={pageId === rootId}
        onAddBlock={() => setMenuOpen(true)}
        onNavigateRoot={() => selectPage(rootId)}
      />
      <DocumentView
        key={pageId}
        workspaceID={workspaceId}
        rootBlockID={pageId}
        menuOpen={isMenuOpen}
        onMenuOpenChange={setMenuOpen}
      />
      <SearchPanel
        workspaceID={workspaceId}
        open={isSearching}
        onClose={() => setSearching(false)}
        onJumpToBlock={jumpToBlock}
      />
    </div>
  );
}

/** For a page that the user or a colleague has deleted, while it was open or before it was opened again. */
function useRootAfterDeletion(
  pageId: string,
  { isThere, isMissing }: { isThere: boolean; isMissing: boolean },
  openRoot: () => void,
): void {
  const t = useTranslations();
  const seen = useRef<string>(undefined);
  useEffect(() => {
    if (isThere) seen.current = pageId;
    else if (seen.current === pageId) openRoot();
    else if (isMissing) {
      // The page was opened by a link, or restored from the last visit.
      toast.error(t('errors.notFound'), { id: pageId });
      openRoot();
    }
  }, [pageId, isThere, isMissing, openRoot, t]);
}
