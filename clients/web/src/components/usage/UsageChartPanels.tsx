// The panels of the usage charts: title, legend, and the chart once its code is there.
import { ChartFrame } from '@/components/ui/ChartFrame.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { TOKEN_KINDS } from '@/lib/usage/token-kinds.ts';
import type { AgentUsageRecord, TokenPointRecord } from '@/lib/usage/token-usage-client.ts';
import { UsageChart } from './usage-chart.ts';

/**
 * Puts a title, a legend and a fixed height around the chart that is loaded on demand. Both
 * exported panels hand their records to the same `UsageChart`, and which prop they fill decides
 * the kind of chart. Without records, a low frame with a text takes its place and the chart isn't
 * rendered.
 */
export function UsageTimeSeriesChart({ data, t }: { data: readonly TokenPointRecord[]; t: Translator }) {
  return (
    <ChartPanel
      title={t('settings.usagePage.timeSeriesTitle')}
      height={300}
      isEmpty={data.length === 0}
      t={t}
    >
      <UsageChart points={data} t={t} />
    </ChartPanel>
  );
}

export function UsageByAgentChart({ data, t }: { data: readonly AgentUsageRecord[]; t: Translator }) {
  return (
    <ChartPanel
      title={t('settings.usagePage.byAgentTitle')}
      height={agentChartHeight(data.length)}
      isEmpty={data.length === 0}
      t={t}
    >
      <UsageChart agents={data} t={t} />
    </ChartPanel>
  );
}

/**
 * Grows by 50 pixels with each row, within bounds: 2 rows give 160, which is raised to 200, 5 give
 * 310, and from 11 rows on (610) it stays at 600.
 */
function agentChartHeight(rows: number): number {
  return Math.min(600, Math.max(200, rows * 50 + 60));
}

interface ChartPanelProps {
  title: string;
  height: number;
  isEmpty: boolean;
  t: Translator;
  children: React.ReactNode;
}

function ChartPanel({ title, height, isEmpty, t, children }: ChartPanelProps) {
  if (isEmpty) return <ChartFrame title={title} height={80} emptyText={t('settings.usagePage.noData')} />;
  // The names and colours come from the same list as the series in the chart, so the two can't
  // disagree.
  const legend = TOKEN_KINDS.map(({ labelKey, color }) => ({
    name: t(`settings.usagePage.${labelKey}`),
    color,
  }));
  return (
    <ChartFrame title={title} height={height} legend={legend}>
      {/* The charts measure themselves often. The containment keeps the page around them from being laid out each time. */}
      <div role="img" aria-label={title} className="size-full [contain:size_layout]">
        {children}
      </div>
    </ChartFrame>
  );
}
