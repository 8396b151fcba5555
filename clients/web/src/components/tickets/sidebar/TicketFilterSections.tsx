// The filters by status, priority and repository.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { CircleSlash, GitBranch } from 'lucide-react';
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { LongList } from '@/components/ui/LongList.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { getPriorityDisplayInfo, getStatusDisplayInfo } from '../display-info.tsx';
import { priorityOrder, statusOrder } from '../ticket-looks.ts';
import { FilterRow, FilterSection } from './FilterSection.tsx';
import { countBy, haveRepositoriesChanged, NO_REPOSITORY_ID, repositoryRows } from './repository-rows.ts';

/**
 * Applies to the repositories only. The button to show more appears from the sixth one on.
 */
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

/**
 * Each status in `statusOrder` has a row, even without tickets. The external totals replace the
 * counted ones as a whole: a status missing from them shows no number, not the number of loaded
 * tickets.
 */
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

/**
 * `toReversed` returns a copy. Reversing in place would change the order for other users of
 * `priorityOrder`.
 */
const FROM_THE_MOST_URGENT = priorityOrder.toReversed();

/**
 * There are no outside totals for priorities, so the numbers cover just the tickets passed in.
 */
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
  /** The scrolling element. */
  scroller: RefObject<HTMLElement | null>;
}

/** Renders nothing without repositories. */
export function RepoFilterSection({ allTickets, selected, onToggle, scroller }: RepoFilterSectionProps) {
  const t = useTranslations();
  const [expanded, setExpanded] = useState(false);
  // Kept here and not inside the section, so the longer list is still shown after collapsing and
  // reopening.
  const [showAll, setShowAll] = useState(false);
  const repositories = useRepositories();
  const fetched = useRepositoryStore((state) => state.fetched);
  // `void` makes the effect return undefined. React would take a returned promise for a cleanup
  // function.
  useEffect(() => void useRepositoryStore.getState().ensureRepositories(), []);
  // Each opening fetches the repositories anew; closing does not.
  const changeExpanded = (isExpanded: boolean) => {
    setExpanded(isExpanded);
    if (isExpanded) void useRepositoryStore.getState().fetchRepositories();
  };
  // A missing id is counted under 0. Tickets with the repositories 5, null and 5 give 2 for id 5
  // and 1 for `NO_REPOSITORY_ID`.
  const counts = useMemo(
    () => countBy(allTickets, ({ repository_id }) => repository_id || NO_REPOSITORY_ID),
    [allTickets],
  );
  // There may be thousands of repositories, so they are fetched again only while the section is open or one is selected.
  const isUsed = expanded || selected.some((id) => id !== NO_REPOSITORY_ID);
  // A ref, because remembering the previous counts must not cause another render.
  const countsBefore = useRef(counts);
  useEffect(() => {
    const isOutdated = haveRepositoriesChanged(countsBefore.current, counts, repositories);
    // Stored even when nothing is fetched, so each change is judged once. When the fetched
    // repositories arrive, the effect runs again with equal counts before and after, finds nothing
    // outdated, and so does not fetch in a loop. A change that passes while the section is closed
    // and unused is covered by the fetch on opening.
    countsBefore.current = counts;
    if (isUsed && isOutdated) void useRepositoryStore.getState().fetchRepositories({ silent: true });
  }, [counts, isUsed, repositories]);
  const rows = useMemo(() => repositoryRows(repositories, counts), [repositories, counts]);
  // The filter of a deleted repository would stay active, without a row to turn it off.
  useEffect(() => {
    // Before the first fetch the rows may be empty, and every selected repository would be
    // dropped.
    if (!fetched) return;
    // The row for no repository is not among `rows`, so its id is added by hand. With rows 3 and 5
    // and the selection 0 and 7, only 7 is toggled off. Inactive repositories have no row either,
    // so they are dropped from the selection too.
    const offered = new Set([NO_REPOSITORY_ID, ...rows.map(({ id }) => id)]);
    for (const id of selected) if (!offered.has(id)) onToggle(id);
  }, [fetched, rows, selected, onToggle]);
  // Must stay below the hooks, which React needs to run in the same order on each render. It also
  // lets the effect above clear the selection when no rows are left.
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
      <LongList
        items={showAll ? rows : rows.slice(0, INITIAL_VISIBLE_COUNT)}
        keyOf={({ id }) => id}
        rowHeight={28}
        gap={0}
        scroller={scroller}
        row={({ id, name }) => (
          <FilterRow
            icon={<GitBranch className="size-3.5 text-muted-foreground" />}
            label={name}
            count={counts.get(id)}
            checked={selected.includes(id)}
            onToggle={() => onToggle(id)}
          />
        )}
      />
      {rows.length > INITIAL_VISIBLE_COUNT && (
        <Button variant="link" size="sm" className="px-2" onClick={() => setShowAll(!showAll)}>
          {t(showAll ? 'tickets.filters.showLess' : 'tickets.filters.showMore')}
        </Button>
      )}
    </FilterSection>
  );
}
