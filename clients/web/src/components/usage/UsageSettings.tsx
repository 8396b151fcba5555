// The settings tab that shows how many tokens the organisation's agents have consumed.
import { useEffect } from 'react';
import { Card } from '@/components/ui/Card.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { UsageByAgentChart, UsageTimeSeriesChart } from './UsageChartPanels.tsx';
import { UsageFilters } from './UsageFilters.tsx';
import { UsageLoadingSkeleton } from './UsageLoadingSkeleton.tsx';
import { UsageOverviewCards } from './UsageOverviewCards.tsx';
import { UsageByModelTable, UsageByUserTable } from './UsageTables.tsx';
import { UsageChart } from './usage-chart.ts';
import { useUsageDashboard } from './use-usage-dashboard.ts';

/**
 * Sets up the page's size container, on which the `@` breakpoints of the parts below depend, and
 * starts loading the chart code early. `Dashboard` gets filters and figures from
 * `useUsageDashboard` and passes them down to cards, charts and tables; changes of a filter go
 * back up through `setFilters`. The organisation's slug is the key of `Dashboard`, so switching to
 * another organisation mounts it anew and no figures of the previous one stay on screen.
 */
export default function UsageSettings({ t }: { t: Translator }) {
  const slug = useCurrentOrg()?.slug;
  // The code of the charts loads at the same time as the figures.
  useEffect(() => void UsageChart.load().catch(() => {}), []);
  return (
    <div data-wide-page className="@container">
      <Dashboard key={slug} t={t} />
    </div>
  );
}

/**
 * Without a summary, the whole page gives way to an error or a placeholder. With one, the page
 * stays, even while other figures load or after a load has failed.
 */
function Dashboard({ t }: { t: Translator }) {
  const { filters, setFilters, dashboard, agents, loading, hasFailed, load } = useUsageDashboard();
  const text = (key: string) => t(`settings.usagePage.${key}`);
  if (!dashboard?.summary) {
    // Checked before `loading`, so that the error stays in place if a new attempt runs while the
    // last failure still stands.
    if (hasFailed) {
      return (
        <Card>
          <ErrorState title={text('loadFailed')} retryLabel={text('retry')} onRetry={load} />
        </Card>
      );
    }
    // If nothing is loading and nothing failed, the reply had no summary. The page is then drawn
    // with zeros and empty lists.
    if (loading) return <UsageLoadingSkeleton />;
  }
  // After a later failure, the notice appears above the figures of the last successful load. Each
  // filter callback copies the other filters, since `setFilters` replaces the whole object.
  return (
    <div className="flex flex-col gap-4">
      <PageHeader title={text('title')} description={text('description')} />
      {hasFailed && <Notice>{text('loadFailed')}</Notice>}
      <UsageFilters
        {...filters}
        onTimeRangeChange={(timeRange) => setFilters({ ...filters, timeRange })}
        onGranularityChange={(granularity) => setFilters({ ...filters, granularity })}
        onAgentChange={(agent) => setFilters({ ...filters, agent })}
        agents={agents}
        t={t}
      />
      <UsageOverviewCards summary={dashboard?.summary} t={t} />
      <UsageTimeSeriesChart data={dashboard?.time_series ?? []} t={t} />
      <UsageByAgentChart data={dashboard?.by_agent ?? []} t={t} />
      <div className="grid @4xl:grid-cols-2 items-start gap-4">
        <UsageByUserTable data={dashboard?.by_user ?? []} t={t} />
        <UsageByModelTable data={dashboard?.by_model ?? []} t={t} />
      </div>
    </div>
  );
}
