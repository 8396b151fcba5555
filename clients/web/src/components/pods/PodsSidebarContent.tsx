// The side panel of the workspace: the pods, what can be done with them, and the runners that host them.

import { ChevronDown, SquareTerminal } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { LongList } from '@/components/ui/LongList.tsx';
import { NotLoaded } from '@/components/ui/NotLoaded.tsx';
import { PanelTools } from '@/components/ui/PanelTools.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { PodListItem } from './PodListItem.tsx';
import { RenameDialog } from './RenameDialog.tsx';
import { RunnerSection } from './RunnerSection.tsx';
import { ShareDialog } from './ShareDialog.tsx';
import { useWorkspaceSidebar } from './use-workspace-sidebar.ts';
import { WorkspaceFilters } from './WorkspaceFilters.tsx';

export interface WorkspaceSidebarContentProps {
  className?: string;
  /**
   * Called from the plus of the tool bar and from the button in the empty list of the user's own
   * pods.
   */
  onCreatePod: () => void;
  /** After a pod was terminated from here. */
  onTerminatePod?: () => void;
}

/**
 * Ties the tool bar, the pod list, the runners and three dialogs to one state object. The rename
 * and confirm dialogs are rendered all the time and open by their props. The share dialog is
 * mounted only while `sharePodKey` is set, so a chosen member or a failure message from one pod is
 * gone when it opens for the next.
 */
export default function WorkspaceSidebarContent({
  className,
  onCreatePod,
  onTerminatePod,
}: WorkspaceSidebarContentProps) {
  const t = useTranslations();
  // Called once here and handed down, so that the filters, the list and the dialogs work on the
  // same result. A row changes nothing by itself: its menu sets `renamePod` or `sharePodKey`, and
  // the dialog for it appears on the next render.
  const sidebar = useWorkspaceSidebar(t, onTerminatePod);
  return (
    <div className={cn('flex h-full flex-col', className)}>
      <PanelTools
        search={sidebar.search}
        onSearchChange={sidebar.setSearch}
        searchPlaceholder={t('workspace.searchPlaceholder')}
        addLabel={t('workspace.newPod')}
        onAdd={onCreatePod}
        onRefresh={sidebar.handleRefresh}
      >
        <WorkspaceFilters
          filter={sidebar.filter}
          onFilterChange={sidebar.handleFilterChange}
          isAdmin={sidebar.isAdmin}
          t={t}
        />
      </PanelTools>
      <PodList sidebar={sidebar} onCreatePod={onCreatePod} t={t} />
      <RunnerSection
        runners={sidebar.runners}
        loading={sidebar.runnersLoading}
        known={sidebar.runnersKnown}
        failed={sidebar.runnersError !== undefined}
        expanded={sidebar.runnersExpanded}
        onToggle={() => sidebar.setRunnersExpanded(!sidebar.runnersExpanded)}
        currentOrgSlug={sidebar.currentOrg?.slug ?? ''}
        t={t}
      />
      <RenameDialog
        open={sidebar.renamePod !== null}
        onOpenChange={(open) => !open && sidebar.setRenamePod(null)}
        currentName={sidebar.renamePod?.alias ?? ''}
        onConfirm={sidebar.handleRenameConfirm}
      />
      <ConfirmDialog {...sidebar.confirmDialogProps} />
      {sidebar.sharePodKey !== null && (
        <ShareDialog
          open
          onOpenChange={() => sidebar.setSharePodKey(null)}
          resourceType="pod"
          resourceId={sidebar.sharePodKey}
        />
      )}
    </div>
  );
}

interface PodListProps {
  /**
   * Taken from the hook's return type, so a field added there is at hand in the parts below
   * without a second declaration.
   */
  sidebar: ReturnType<typeof useWorkspaceSidebar>;
  onCreatePod: () => void;
  t: Translator;
}

/**
 * Chooses between placeholder rows, the empty state and the list. A failed load is no case of its
 * own: with pods at hand it becomes a notice above the list, without them `NoPods` reports it.
 */
function PodList({ sidebar, onCreatePod, t }: PodListProps) {
  // Has to come before the test for an empty list, or the panel would say that there are no pods
  // while they are still being loaded.
  if (sidebar.loading) return <SkeletonRows withIcon rowClassName="h-12.5" className="flex-1 px-2" />;
  if (sidebar.sortedPods.length === 0) {
    return (
      <div className="min-h-0 flex-1 overflow-y-auto">
        <NoPods sidebar={sidebar} onCreatePod={onCreatePod} t={t} />
      </div>
    );
  }
  // Rows are keyed by `pod_key`, which also links a row to its pane and its dialogs, so a new
  // alias or status leaves the row's identity alone. The notice stands outside the scrolling list
  // and stays in view while the pods scroll.
  return (
    <>
      {/* The pods of open panes are known all the same. */}
      {sidebar.podsError !== undefined && (
        <NotLoaded what="pods" onRetry={sidebar.reloadPods} className="shrink-0 px-4 pb-2" />
      )}
      <LongList
        className="min-h-0 flex-1 px-2 pb-2"
        items={sidebar.sortedPods}
        keyOf={(pod) => pod.pod_key}
        rowHeight={48}
        row={(pod) => (
          <PodListItem
            pod={pod}
            isOpen={sidebar.isPodOpen(pod.pod_key)}
            isActive={sidebar.isPodActive(pod.pod_key)}
            onClick={() => sidebar.handleOpenTerminal(pod)}
            onTerminate={() => sidebar.handleTerminateClick(pod.pod_key)}
            onRename={() => sidebar.setRenamePod(pod)}
            onShare={() => sidebar.setSharePodKey(pod.pod_key)}
            onTogglePerpetual={(perpetual) => sidebar.handleTogglePerpetual(pod.pod_key, perpetual)}
          />
        )}
        footer={<LoadMore sidebar={sidebar} t={t} />}
      />
    </>
  );
}

/**
 * Used in two places: as the footer of the list, and as the action of the empty state when a
 * search finds nothing.
 */
function LoadMore({ sidebar, t }: Pick<PodListProps, 'sidebar' | 't'>) {
  // Lets the list pass its footer without a test of its own. `NoPods` does test `podHasMore`,
  // because an element that renders nothing still counts as an action, whereas `false` doesn't.
  if (!sidebar.podHasMore) return null;
  // Disabled while a request runs, so a second click can't ask for more pods before the first ones
  // are there.
  return (
    <Button
      variant="ghost"
      size="sm"
      className="w-full"
      disabled={sidebar.loadingMore}
      onClick={sidebar.loadMorePods}
    >
      {sidebar.loadingMore ? <Spinner size="sm" /> : <ChevronDown />}
      {t('workspace.loadMore')}
    </Button>
  );
}

/**
 * Explains an empty list, with the reasons tried in this order: a failed load, a search without a
 * match, a filter without pods.
 */
function NoPods({ sidebar, onCreatePod, t }: PodListProps) {
  const { search, filter, podsError, reloadPods } = sidebar;
  // After a failure it is unknown whether there are pods.
  if (podsError !== undefined) {
    // Returns before any title is chosen, so neither the search nor the filter is blamed for a
    // list that could not be loaded.
    return <ErrorState size="compact" what="pods" description={podsError} onRetry={reloadPods} />;
  }
  // Only the user's own list offers to create a first pod; under the other filters an empty list
  // gets no button.
  const isOwnList = filter === 'mine';
  // The search goes before the filter. With "abc" typed under `completed` the title is the one for
  // no match; with the search cleared it is `noFiltered`, with the translated name of `completed`
  // filled in.
  const title = search
    ? t('workspace.emptyState.noMatch')
    : isOwnList
      ? t('workspace.emptyState.title')
      : t('workspace.emptyState.noFiltered', { filter: t(`workspace.filters.${filter}`) });
  // During a search the only action is to load more, as a match may be among pods not yet loaded.
  // Once `podHasMore` is false, the title stands alone.
  return (
    <EmptyState
      size="compact"
      icon={<SquareTerminal strokeWidth={1.5} />}
      title={title}
      actions={
        search
          ? // The search covers only the pods that are loaded.
            sidebar.podHasMore && <LoadMore sidebar={sidebar} t={t} />
          : isOwnList && (
              <Button variant="outline" size="sm" onClick={onCreatePod}>
                {t('workspace.emptyState.createFirst')}
              </Button>
            )
      }
    />
  );
}
