// The filters by status, priority and repository.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { CircleSlash, GitBranch } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRenewal } from '@/lib/realtime/use-renewal.ts';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import {
  getPriorityDisplayInfo,
  getStatusDisplayInfo,
  priorityOrder,
  statusOrder,
} from '../ticket-looks.tsx';
import { FilterRow, FilterSection } from './FilterSection.tsx';
import { countBy, repositoryRows } from './repository-rows.ts';

/** Filters for tickets without a repository. */
const NO_REPOSITORY_ID = 0;
const INITIAL_VISIBLE_COUNT = 5;

export interface ValueFilterProps {
  allTickets: readonly CachedTicket[];
  selected: readonly string[];
  onToggle: (value: string) => void;
}

export interface StatusFilterProps extends ValueFilterProps {
  /** The totals, including tickets that are not loaded. Without them the loaded tickets are counted. */
  externalStatusCounts?: ReadonlyMap<string, number>;
}

export function StatusFilter({ allTickets, selected, onToggle, externalStatusCounts }: StatusFilterProps) {
  const t = useTranslations();
  const [expanded, setExpanded] = useState(true);
  const counted = useMemo(() => countBy(allTickets, ({ status }) => status), [allTickets]);
  return (
    <FilterSection
      title={t('tickets.filters.status')}
      expanded={expanded}
      onExpandedChange={setExpanded}
      selectedCount={selected.length}
    >
      {statusOrder.map((status) => (
        <FilterRow
          key={status}
          {...getStatusDisplayInfo(status, t)}
          count={(externalStatusCounts ?? counted).get(status)}
          checked={selected.includes(status)}
          onToggle={() => onToggle(status)}
        />
      ))}
    </FilterSection>
  );
}

const FROM_THE_MOST_URGENT = priorityOrder.toReversed();

export function PriorityFilter({ allTickets, selected, onToggle }: ValueFilterProps) {
  const t = useTranslations();
  const [expanded, setExpanded] = useState(false);
  const counts = useMemo(() => countBy(allTickets, ({ priority }) => priority), [allTickets]);
  return (
    <FilterSection
      title={t('tickets.filters.priority')}
      expanded={expanded}
      onExpandedChange={setExpanded}
      selectedCount={selected.length}
      showBorder
    >
      {FROM_THE_MOST_URGENT.map((priority) => (
        <FilterRow
          key={priority}
          {...getPriorityDisplayInfo(priority, t)}
          count={counts.get(priority)}
          checked={selected.includes(priority)}
          onToggle={() => onToggle(priority)}
        />
      ))}
    </FilterSection>
  );
}

export interface RepoFilterSectionProps {
  allTickets: readonly CachedTicket[];
  selected: readonly number[];
  onToggle: (id: number) => void;
}

/** Renders nothing without repositories. */
export function RepoFilterSection({ allTickets, selected, onToggle }: RepoFilterSectionProps) {
  const t = useTranslations();
  const [expanded, setExpanded] = useState(false);
  const [showAll, setShowAll] = useState(false);
  const repositories = useRepositories();
  const fetched = useRepositoryStore((state) => state.fetched);
  useEffect(() => void useRepositoryStore.getState().ensureRepositories(), []);
  const changeExpanded = (isExpanded: boolean) => {
    setExpanded(isExpanded);
    if (isExpanded) void useRepositoryStore.getState().fetchRepositories();
  };
  // There is no event about a deleted repository, but its tickets are updated. Since there may be thousands of repositories,
  // they are fetched again only while the section is open or a repository is selected.
  const isUsed = expanded || selected.some((id) => id !== NO_REPOSITORY_ID);
  useRenewal(() => (isUsed ? useRepositoryStore.getState().fetchRepositories({ silent: true }) : undefined), {
    onEvent: ({ type }) => isUsed && type === 'ticket:updated',
  });
  const counts = useMemo(
    () => countBy(allTickets, ({ repository_id }) => repository_id || NO_REPOSITORY_ID),
    [allTickets],
  );
  const rows = useMemo(() => repositoryRows(repositories, counts), [repositories, counts]);
  // The filter of a deleted repository would stay active, without a row to turn it off.
  useEffect(() => {
    if (!fetched) return;
    const offered = new Set([NO_REPOSITORY_ID, ...rows.map(({ id }) => id)]);
    for (const id of selected) if (!offered.has(id)) onToggle(id);
  }, [fetched, rows, selected, onToggle]);
  if (rows.length === 0) return null;
  return (
    <FilterSection
      title={t('tickets.filters.repository')}
      expanded={expanded}
      onExpandedChange={changeExpanded}
      selectedCount={selected.length}
      showBorder
    >
      <FilterRow
        icon={<CircleSlash className="size-3.5 text-muted-foreground" />}
        label={t('tickets.filters.noRepository')}
        muted
        count={counts.get(NO_REPOSITORY_ID)}
        checked={selected.includes(NO_REPOSITORY_ID)}
        onToggle={() => onToggle(NO_REPOSITORY_ID)}
      />
      {rows.slice(0, showAll ? undefined : INITIAL_VISIBLE_COUNT).map(({ id, name }) => (
        <FilterRow
          key={id}
          icon={<GitBranch className="size-3.5 text-muted-foreground" />}
          label={name}
          count={counts.get(id)}
          checked={selected.includes(id)}
          onToggle={() => onToggle(id)}
        />
      ))}
      {rows.length > INITIAL_VISIBLE_COUNT && (
        <Button variant="link" size="sm" className="px-2" onClick={() => setShowAll(!showAll)}>
          {t(showAll ? 'tickets.filters.showLess' : 'tickets.filters.showMore')}
        </Button>
      )}
    </FilterSection>
  );
}
