// The usage dashboard's filters, which the address remembers, and the figures that they give.
import { useCallback, useEffect, useState } from 'react';
import { usePathname, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { useLiveRefetch } from '@/lib/realtime/use-live-refetch.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { getDashboard, type TokenUsageDashboard } from '@/lib/usage/token-usage-client.ts';
import {
  getTimeRangeDates,
  readFilters,
  type UsageFilterValues,
  withFilters,
} from '@/lib/usage/usage-filters.ts';

export function useUsageDashboard() {
  const [filters, setFilters] = useFiltersInAddress();
  const { timeRange, granularity, agent } = filters;
  const latest = useLatestOnly();
  const [dashboard, setDashboard] = useState<TokenUsageDashboard>();
  /** Of the last load without an agent filter, so that the others stay to choose from. */
  const [agents, setAgents] = useState<readonly string[]>([]);
  const [loading, setLoading] = useState(true);
  const [hasFailed, setHasFailed] = useState(false);

  const load = useCallback(async () => {
    const turn = latest.start();
    setLoading(true);
    setHasFailed(false);
    const { start, end } = getTimeRangeDates(timeRange);
    try {
      const reply = await getDashboard({
        orgSlug: currentOrgSlug(),
        startTime: start,
        endTime: end,
        granularity,
        agentSlug: agent,
      });
      if (!turn.accept()) return;
      setDashboard(reply);
      if (!agent) setAgents([...new Set(reply.by_agent.map(({ agent_slug }) => agent_slug))].filter(Boolean));
    } catch {
      if (!turn.wanted()) return;
      setHasFailed(true);
    }
    setLoading(false);
  }, [timeRange, granularity, agent, latest]);

  useEffect(() => {
    void load();
  }, [load]);
  // What a break has kept from loading is tried again after it.
  useLiveRefetch(
    () => {
      if (hasFailed) void load();
    },
    () => false,
  );

  return { filters, setFilters, dashboard, agents, loading, hasFailed, load };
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
