// The usage dashboard's filters, which the address remembers, and the figures that they give.
import { useEffect, useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { usePathname, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { useRenewal } from '@/lib/realtime/use-renewal.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { getDashboard } from '@/lib/usage/token-usage-client.ts';
import {
  getTimeRangeDates,
  readFilters,
  type UsageFilterValues,
  withFilters,
} from '@/lib/usage/usage-filters.ts';

const NO_AGENTS: readonly string[] = [];

export function useUsageDashboard() {
  const [filters, setFilters] = useFiltersInAddress();
  const { timeRange, granularity, agent } = filters;
  /** Of the last figures without an agent filter, so that the others stay to choose from. */
  const [agents, setAgents] = useState(NO_AGENTS);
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
      return { agent, dashboard };
    },
    [timeRange, granularity, agent],
    { keepPreviousData: true },
  );
  useEffect(() => {
    if (!data || data.agent) return;
    setAgents([...new Set(data.dashboard.by_agent.map(({ agent_slug }) => agent_slug))].filter(Boolean));
  }, [data]);
  const hasFailed = error !== undefined;
  // What could not be loaded without a connection is fetched once it is back.
  useRenewal(() => (hasFailed ? refetch() : undefined), {});

  return { filters, setFilters, dashboard: data?.dashboard, agents, loading, hasFailed, load: refetch };
}

function useFiltersInAddress() {
  const router = useRouter();
  const path = usePathname();
  const query = useSearchParams();
  const [filters, setFilters] = useState<UsageFilterValues>(() => readFilters(query));
  useEffect(() => {
    const wanted = withFilters(query, filters);
    if (wanted !== query.toString()) router.replace(wanted ? `${path}?${wanted}` : path, { scroll: false });
  }, [filters, query, path, router]);
  return [filters, setFilters] as const;
}
