// The filters of the usage dashboard: period, granularity and agent.
import { type ReactNode, useId } from 'react';
import { SearchSelect } from '@/components/ui/SearchSelect.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import { wrappingStripLook } from '@/components/ui/segment-look.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import {
  type Granularity,
  granularityOptions,
  type TimeRange,
  timeRangeOptions,
} from '@/lib/usage/usage-filters.ts';

/**
 * Shows the current filters and reports each choice through a callback of its own; it keeps no
 * filter state itself. The parent has to pass the new value back before a control shows it. Period
 * and granularity come from fixed option lists, whereas the agents come from the caller and may
 * still be missing at first. An empty `agent` stands for all agents.
 */
export interface UsageFiltersProps {
  timeRange: TimeRange;
  granularity: Granularity;
  agent: string;
  onTimeRangeChange: (timeRange: TimeRange) => void;
  onGranularityChange: (granularity: Granularity) => void;
  onAgentChange: (agent: string) => void;
  agents: readonly string[];
  t: Translator;
}

export function UsageFilters(props: UsageFiltersProps) {
  const { timeRange, granularity, agent, agents, t } = props;
  // Ties the visible label to the select, with an id that is unique on the page.
  const agentId = useId();
  const text = (key: string) => t(`settings.usagePage.filters.${key}`);
  // Translates the labels of an option list. The type parameter keeps the exact value type, so
  // that the callbacks receive a `TimeRange` or `Granularity` instead of any string.
  const labelled = <Value extends string>(options: readonly { value: Value; labelKey: string }[]) =>
    options.map(({ value, labelKey }) => ({ value, label: text(labelKey) }));
  // The chosen agent is offered even before the others are loaded.
  const known = !agent || agents.includes(agent) ? agents : [...agents, agent];
  // With `agents` of a and b and the chosen agent c, the select offers the entry for all agents,
  // then a, b and c. It is disabled only if no agent is chosen and none is known, because a chosen
  // one must remain removable.
  return (
    <div className="flex flex-wrap items-center gap-x-6 gap-y-3">
      <Filter label={text('timeRange')}>
        <SegmentedControl
          size="sm"
          label={text('timeRange')}
          value={timeRange}
          onValueChange={props.onTimeRangeChange}
          options={labelled(timeRangeOptions)}
          className={wrappingStripLook}
        />
      </Filter>
      <Filter label={text('granularity')}>
        <SegmentedControl
          size="sm"
          label={text('granularity')}
          value={granularity}
          onValueChange={props.onGranularityChange}
          options={labelled(granularityOptions)}
          className={wrappingStripLook}
        />
      </Filter>
      <Filter label={text('agent')} htmlFor={agentId}>
        <SearchSelect
          id={agentId}
          className="w-48"
          label={text('agent')}
          value={agent}
          onChange={props.onAgentChange}
          disabled={known.length === 0}
          searchText={t('common.search')}
          noMatchText={t('commandPalette.noResults')}
          options={[
            { value: '', text: text('allAgents') },
            ...known.map((slug) => ({ value: slug, text: slug })),
          ]}
        />
      </Filter>
    </div>
  );
}

interface FilterProps {
  label: string;
  /**
   * The id of the control, if a `label` element can point to it. Without it the caption is plain
   * text, and the control needs a label of its own, as the segmented controls have.
   */
  htmlFor?: string;
  children: ReactNode;
}

/**
 * Caption and control wrap as a pair, so that a narrow page moves whole filters to the next row
 * first.
 */
function Filter({ label, htmlFor, children }: FilterProps) {
  const look = 'shrink-0 text-muted-foreground';
  return (
    <div className="flex min-w-0 max-w-full flex-wrap items-center gap-x-2 gap-y-1">
      {htmlFor ? (
        <label htmlFor={htmlFor} className={look}>
          {label}:
        </label>
      ) : (
        <span className={look}>{label}:</span>
      )}
      {children}
    </div>
  );
}
