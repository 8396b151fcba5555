// The usage dashboard's filters, which are kept in the address, and the figures for them.
import { useEffect, useRef, useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { usePathname, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { getDashboard, type TokenUsageDashboard } from '@/lib/usage/token-usage-client.ts';
import {
  getTimeRangeDates,
  readFilters,
  type UsageFilterValues,
  withFilters,
} from '@/lib/usage/usage-filters.ts';

/**
 * Loads the dashboard for the current filters and returns both, together with the agents to choose
 * from. A change of a filter updates the state, which starts a new load and is written to the
 * address. Meanwhile the previous figures stay available, so `dashboard` may briefly belong to the
 * filters before.
 */
export function useUsageDashboard() {
  const [filters, setFilters] = useFiltersInAddress();
  const { timeRange, granularity, agent } = filters;
  const { data, loading, error, refetch } = useAsyncData(
    async () => {
      const { start, end } = getTimeRangeDates(timeRange);
      const dashboard = await getDashboard({
        orgSlug: currentOrgSlug(),
        startTime: start,
        endTime: end,
        granularity,
        agentSlug: agent,
      });
      // The agent travels with its figures, because `agent` may already have changed while older
      // data is still shown.
      return { agent, dashboard };
    },
    [timeRange, granularity, agent],
    { keepPreviousData: true, renewal: { onlyAfterFailure: true } },
  );
  /** The last figures without an agent filter, from which the other agents can still be chosen. */
  const unfiltered = useRef<TokenUsageDashboard>(undefined);
  if (data && !data.agent) unfiltered.current = data.dashboard;
  // Empty until a load without an agent filter has succeeded. The set removes repeated slugs.
  const agents = new Set(unfiltered.current?.by_agent.map(({ agent_slug }) => agent_slug));

  return {
    filters,
    setFilters,
    dashboard: data?.dashboard,
    agents: [...agents].filter(Boolean),
    loading,
    hasFailed: error !== undefined,
    load: refetch,
  };
}

/**
 * The address is read once, on mounting. From then on the state leads, and the address follows it.
 */
function useFiltersInAddress() {
  const router = useRouter();
  const path = usePathname();
  const query = useSearchParams();
  const [filters, setFilters] = useState<UsageFilterValues>(() => readFilters(query));
  useEffect(() => {
    const wanted = withFilters(query, filters);
    // The comparison ends the cycle, as the effect runs again after its own change of the query.
    // Replacing adds no entry to the browser's history.
    if (wanted !== query.toString()) router.replace(wanted ? `${path}?${wanted}` : path, { scroll: false });
  }, [filters, query, path, router]);
  return [filters, setFilters] as const;
}
