// The side panel of the runners: search, a button to add one, and this machine at the bottom.

import { Server } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { idInAddress } from '@/components/infra/id-in-address.ts';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { LongList } from '@/components/ui/LongList.tsx';
import { PanelTools } from '@/components/ui/PanelTools.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { useLocalNodeId } from '@/lib/runners/local-runner-onboarding.ts';
import { useRunnerStore, useRunners } from '@/lib/runners/runner-store.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { RunnerRow } from './RunnerRow.tsx';
import { RunnersOverview } from './RunnersOverview.tsx';
import { listedRunners, STATUS_FILTER_VALUES, type StatusFilter } from './runner-list.ts';
import { ThisMacSection } from './this-mac/ThisMacSection.tsx';

/**
 * Shows the runners as a searchable list that can be narrowed by status, with this machine below
 * it. The panel owns the search text and the status filter and hands both down, while the list
 * reads the runners from the shared store itself. The load that the panel's effect starts
 * therefore reaches the list through the store and not through props. Choosing a row stores
 * nothing here: it navigates, and the highlighted row is then derived from the id in the address.
 */
export interface RunnersSidebarContentProps {
  className?: string;
  onAddRunner?: () => void;
}

export default function RunnersSidebarContent({ className, onAddRunner }: RunnersSidebarContentProps) {
  const t = useTranslations();
  const router = useRouter();
  const orgSlug = useCurrentOrg()?.slug;
  const runners = useRunners();
  const [search, setSearch] = useState('');
  const [status, setStatus] = useState<StatusFilter>('all');
  const { fetched, failures } = useRunnerStore();

  useEffect(() => {
    // Without an organization there is nothing to load for yet. The slug is the effect's
    // dependency, so this runs again once it arrives or changes.
    if (orgSlug) void useRunnerStore.getState().ensureRunners();
  }, [orgSlug]);

  // The query already starts here, so the id of a chosen runner is appended with `&`: organization
  // `acme` and runner 7 give `/acme/infra?tab=runners&id=7`.
  const infra = `/${orgSlug}/infra?tab=runners`;
  // The caller's handler wins; without one, adding leads to the runners tab. The tools above and
  // the empty list below share this choice.
  const addRunner = onAddRunner ?? (() => router.push(infra));

  return (
    <div className={cn('flex h-full flex-col', className)}>
      <PanelTools
        search={search}
        onSearchChange={setSearch}
        searchPlaceholder={t('runners.searchPlaceholder')}
        addLabel={t('runners.addRunner')}
        onAdd={addRunner}
        onRefresh={() => useRunnerStore.getState().fetchRunners()}
      >
        <SegmentedControl
          label={t('runners.detail.status')}
          size="sm"
          value={status}
          onValueChange={setStatus}
          options={STATUS_FILTER_VALUES.map((value) => ({ value, label: t(`runners.filters.${value}`) }))}
          className="auto-cols-auto"
        />
      </PanelTools>
      {(fetched || !failures.list) && <RunnersOverview runners={runners} isKnown={fetched} />}
      <RunnerList
        search={search}
        status={status}
        onAddRunner={addRunner}
        onChoose={(id) => router.push(`${infra}&id=${id}`)}
      />
      <ThisMacSection />
    </div>
  );
}

interface RunnerListProps {
  search: string;
  status: StatusFilter;
  onAddRunner: () => void;
  onChoose: (id: number) => void;
}

function RunnerList({ search, status, onAddRunner, onChoose }: RunnerListProps) {
  const t = useTranslations('runners');
  const runners = useRunners();
  // Filtering is repeated only when the runners or the filters change, not when a render comes
  // from a new address or from the loading flag.
  const visible = useMemo(() => listedRunners(runners, search, status), [runners, search, status]);
  const { loading, fetched, failures } = useRunnerStore();
  // Taken from the address and not from the last click, so going back or opening a link marks the
  // right row as well.
  const chosen = idInAddress(useSearchParams().get('id'));
  const localNodeId = useLocalNodeId();

  // Events may have delivered single runners before the list is there.
  if (!fetched) {
    // The skeleton also covers the moment when nothing is loading and nothing has failed, such as
    // the first render before the effect has started the load. During a retry the loading flag
    // brings it back in place of the error.
    if (loading || !failures.list)
      return <SkeletonRows withIcon rowClassName="h-11" className="flex-1 p-2" />;
    return (
      <ErrorState
        size="compact"
        className="flex-1"
        what="runners"
        description={failures.list}
        onRetry={() => void useRunnerStore.getState().fetchRunners()}
      />
    );
  }
  // An empty list has two meanings. With a search or a status filter the runners just don't match,
  // so no button is offered; without either there are none, and the button to add one appears. The
  // search isn't trimmed here, so a single space already counts as narrowed.
  const isNarrowed = search !== '' || status !== 'all';
  return (
    <>
      <p className="shrink-0 px-4 pt-3 pb-1 text-muted-foreground text-xs tabular-nums">
        {visible.length} {t('runnerCount')}
      </p>
      {visible.length > 0 ? (
        <LongList
          className="min-h-0 flex-1 px-2 pb-2"
          items={visible}
          keyOf={(runner) => runner.id}
          rowHeight={48}
          row={(runner) => (
            <RunnerRow
              runner={runner}
              chosen={runner.id === chosen}
              isThisMachine={runner.node_id === localNodeId}
              onClick={() => onChoose(runner.id)}
            />
          )}
        />
      ) : (
        <EmptyState
          size="compact"
          className="min-h-0 flex-1 justify-start overflow-y-auto"
          icon={<Server strokeWidth={1.5} />}
          title={t(isNarrowed ? 'emptyState.noMatch' : 'emptyState.title')}
          actions={
            !isNarrowed && (
              <Button variant="outline" size="sm" onClick={onAddRunner}>
                {t('emptyState.deployRunner')}
              </Button>
            )
          }
        />
      )}
    </>
  );
}
