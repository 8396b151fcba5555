// The side panel of the repositories: search, preview, import.

import { FolderGit2 } from 'lucide-react';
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
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { RepositoryItem } from './RepositoryItem.tsx';
import { listedRepositories, PROVIDER_FILTER_VALUES, type ProviderFilter } from './repository-list.ts';

/**
 * Lists the organisation's repositories in a panel with a search field, a provider filter and an
 * import action. The outer component holds search and filter and hands them to RepositoryRows,
 * which reads the store, narrows the list and keeps the set of expanded rows. The chosen row isn't
 * kept as state: a click puts its id into the address, and the rows read it back from there. The
 * first load goes through ensureRepositories, while refresh and retry share the function below.
 */
const fetchRepositories = () => useRepositoryStore.getState().fetchRepositories();

export interface RepositoriesSidebarContentProps {
  className?: string;
  onImportRepo?: () => void;
}

export default function RepositoriesSidebarContent({
  className,
  onImportRepo,
}: RepositoriesSidebarContentProps) {
  const t = useTranslations();
  const router = useRouter();
  const orgSlug = useCurrentOrg()?.slug;
  const [search, setSearch] = useState('');
  const [provider, setProvider] = useState<ProviderFilter>('all');

  useEffect(() => {
    // Nothing is requested until the organisation is known, and a new slug runs this again.
    if (orgSlug) void useRepositoryStore.getState().ensureRepositories();
  }, [orgSlug]);

  // Base for both ways of leaving the panel. Import opens it as it stands, and a chosen row
  // appends its id: repository 7 gives "?tab=repositories&id=7". The "&" relies on the query that
  // is already in this address.
  const page = `/${orgSlug}/infra?tab=repositories`;
  const importRepo = onImportRepo ?? (() => router.push(page));

  return (
    <div className={cn('flex h-full flex-col', className)}>
      <PanelTools
        search={search}
        onSearchChange={setSearch}
        searchPlaceholder={t('repositories.searchPlaceholder')}
        addLabel={t('repositories.import')}
        onAdd={importRepo}
        onRefresh={fetchRepositories}
      >
        <SegmentedControl
          label={t('repositories.modal.provider')}
          size="sm"
          value={provider}
          onValueChange={setProvider}
          options={PROVIDER_FILTER_VALUES.map((value) => ({
            value,
            label: t(`repositories.filters.${value}`),
          }))}
        />
      </PanelTools>
      <RepositoryRows
        search={search}
        provider={provider}
        onImport={importRepo}
        onChoose={(id) => router.push(`${page}&id=${id}`)}
      />
    </div>
  );
}

interface RepositoryRowsProps {
  search: string;
  provider: ProviderFilter;
  onImport: () => void;
  onChoose: (id: number) => void;
}

/**
 * Ends in one of four views: skeleton rows, an error with a retry, the list, or an empty state.
 * The hooks all stand before the first return, as React needs them to run in the same order on
 * each render.
 */
function RepositoryRows({ search, provider, onImport, onChoose }: RepositoryRowsProps) {
  const t = useTranslations();
  const repositories = useRepositories();
  const { isLoading, fetched, failures } = useRepositoryStore();
  const visible = useMemo(
    () => listedRepositories(repositories, search, provider),
    [repositories, search, provider],
  );
  const [expanded, setExpanded] = useState<ReadonlySet<number>>(new Set());
  const chosen = idInAddress(useSearchParams().get('id'));

  // Covers only a list that has never arrived. Once fetched is set, an empty list goes on to the
  // empty state below, and repositories already at hand stay visible when a later request fails.
  if (repositories.length === 0 && !fetched) {
    // On the first render the request hasn't started, so there is neither loading nor a failure;
    // that moment gets the skeleton too. During a retry, isLoading wins over a failure that is
    // still recorded.
    if (isLoading || !failures.list)
      return <SkeletonRows withIcon rowClassName="h-11" className="flex-1 p-2" />;
    return (
      <ErrorState
        size="compact"
        className="flex-1"
        what="repositories"
        description={failures.list}
        onRetry={() => void fetchRepositories()}
      />
    );
  }
  const toggle = (id: number) =>
    setExpanded((current) => {
      // Copied because React skips the update when it gets the same Set object back.
      const next = new Set(current);
      // delete returns false if the id wasn't in the set, so one call both removes and tests.
      // Toggling 3 turns {3, 5} into {5}, and toggling it again adds it back.
      if (!next.delete(id)) next.add(id);
      return next;
    });
  // Tells "nothing matches" from "nothing is there". The import button appears only in the second
  // case.
  const isNarrowed = search !== '' || provider !== 'all';
  return (
    <>
      <p className="shrink-0 px-4 pt-1 pb-1 text-muted-foreground text-xs tabular-nums">
        {visible.length} {t('repositories.repoCount')}
      </p>
      {visible.length > 0 ? (
        <LongList
          className="min-h-0 flex-1 px-2 pb-2"
          items={visible}
          keyOf={(repo) => repo.id}
          rowHeight={44}
          row={(repo) => (
            <RepositoryItem
              repo={repo}
              isSelected={repo.id === chosen}
              isExpanded={expanded.has(repo.id)}
              onClick={() => onChoose(repo.id)}
              onToggleExpand={() => toggle(repo.id)}
              t={t}
            />
          )}
        />
      ) : (
        <EmptyState
          size="compact"
          className="min-h-0 flex-1 justify-start overflow-y-auto"
          icon={<FolderGit2 strokeWidth={1.5} />}
          title={t(isNarrowed ? 'repositories.emptyState.noMatch' : 'repositories.emptyState.title')}
          actions={
            !isNarrowed && (
              <Button variant="outline" size="sm" onClick={onImport}>
                {t('repositories.import')}
              </Button>
            )
          }
        />
      )}
    </>
  );
}
