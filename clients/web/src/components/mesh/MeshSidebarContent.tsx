// The side panel of the mesh: a search and filters for its pods.
import type { CachedMeshNode } from '@corvantile/state/mesh/mesh-records.ts';
import { useEffect, useMemo, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { SearchField } from '@/components/ui/SearchField.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useMeshStore, useTopology } from '@/lib/mesh/mesh-store.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { MeshFilterSection } from './MeshFilterSection.tsx';
import {
  isFiltering,
  matchesFilters,
  NO_FILTERS,
  runnerOptions,
  statusOptions,
  toggled,
} from './mesh-filters.ts';

/**
 * One shared array, so that the nodes keep their identity while there is no topology. A new array
 * in each render would make both memos below recalculate every time.
 */
const NO_NODES: readonly CachedMeshNode[] = [];

/**
 * The filters are state of this component alone: they change the marks and the number of matches
 * shown here, not the topology in the store, and they are gone when the panel unmounts.
 */
export default function MeshSidebarContent({ className }: { className?: string }) {
  const t = useTranslations();
  const orgSlug = useCurrentOrg()?.slug;
  const nodes = useTopology()?.nodes ?? NO_NODES;
  const [filters, setFilters] = useState(NO_FILTERS);

  // Fetches on opening and again when the organisation changes; until its slug is known, nothing
  // is requested.
  useEffect(() => {
    if (orgSlug) useMeshStore.getState().fetchTopology();
  }, [orgSlug]);

  // The options come from all nodes, not from the matching ones, so choosing a filter doesn't
  // remove other options or change their numbers.
  const runners = useMemo(() => runnerOptions(nodes, t), [nodes, t]);
  const statuses = useMemo(() => statusOptions(nodes, t), [nodes, t]);
  const isActive = isFiltering(filters);

  // The status line stays in place, at a fixed height, even without a text. Assistive technology
  // can then announce a number that appears in it, and the panel doesn't jump.
  return (
    <div className={cn('flex h-full flex-col', className)}>
      <div className="shrink-0 p-2">
        <SearchField
          value={filters.search}
          onValueChange={(search) => setFilters({ ...filters, search })}
          placeholder={t('ide.sidebar.mesh.searchPlaceholder')}
        />
      </div>
      <div className="min-h-0 flex-1 overflow-y-auto">
        <MeshFilterSection
          title={t('ide.sidebar.mesh.runnerFilter')}
          options={runners}
          selected={filters.runners}
          onToggle={(id) => setFilters({ ...filters, runners: toggled(filters.runners, id) })}
        />
        <MeshFilterSection
          title={t('ide.sidebar.mesh.statusFilter')}
          options={statuses}
          selected={filters.statuses}
          onToggle={(id) => setFilters({ ...filters, statuses: toggled(filters.statuses, id) })}
        />
      </div>
      <div className="flex shrink-0 flex-col gap-1 border-t p-2">
        <Button variant="outline" size="sm" disabled={!isActive} onClick={() => setFilters(NO_FILTERS)}>
          {t('ide.sidebar.mesh.resetFilters')}
        </Button>
        <p role="status" className="h-5 text-center text-muted-foreground text-xs leading-5 tabular-nums">
          {isActive &&
            t('ide.sidebar.mesh.matchCount', {
              count: nodes.filter((node) => matchesFilters(node, filters)).length,
            })}
        </p>
      </div>
    </div>
  );
}
