// The charts of the usage dashboard, loaded together with their library.
import { memo } from 'react';
import {
  Area,
  AreaChart,
  Bar,
  BarChart,
  type BarShapeProps,
  CartesianGrid,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import { axisLook, gridLook, seriesLook, tooltipLook } from '@/components/ui/chart-look.tsx';
import { cutText } from '@/lib/i18n/cut-text.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { TOKEN_KINDS } from '@/lib/usage/token-kinds.ts';
import type { AgentUsageRecord, TokenPointRecord } from '@/lib/usage/token-usage-client.ts';
import { formatDate, formatTokenCount } from '@/lib/usage/usage-texts.ts';

/**
 * Draws token counts with Recharts, either as stacked areas over time or as stacked horizontal
 * bars by agent. The default export picks the chart by the prop that is given, and both charts
 * take their series from `TOKEN_KINDS` and share one tooltip setting. As the component is
 * memoized, it renders again only when a prop changes, so callers should pass the same arrays as
 * long as the data is the same.
 */
export interface UsageChartsProps {
  t: Translator;
  /** One or the other. */
  points?: readonly TokenPointRecord[];
  agents?: readonly AgentUsageRecord[];
}

/** Fills its frame. */
export default memo(function UsageChart({ points, agents, t }: UsageChartsProps) {
  // An empty list counts as given too. If both props are passed, `points` wins; with neither,
  // nothing is drawn.
  if (points) return <AreasOverTime points={points} t={t} />;
  return agents && <BarsByAgent agents={agents} t={t} />;
});

/**
 * Made once for both charts, so renders don't build it anew.
 */
const tooltip = tooltipLook(formatTokenCount);

/**
 * The common `stackId` puts the areas on top of each other: kinds with 10, 20 and 5 tokens end at
 * 10, 30 and 35, so the upper edge is their sum.
 */
function AreasOverTime({ points, t }: { points: readonly TokenPointRecord[]; t: Translator }) {
  const data = points.map((point) => ({ ...point, label: formatDate(point.period) }));
  return (
    // The margin has room for half of the last date.
    <AreaChart
      responsive
      className="size-full"
      data={data}
      margin={{ top: 5, right: 40, bottom: 5, left: 5 }}
      accessibilityLayer={false}
    >
      <CartesianGrid {...gridLook} />
      <XAxis dataKey="label" {...axisLook} interval="equidistantPreserveStart" minTickGap={16} />
      <YAxis {...axisLook} width={64} tickFormatter={formatTokenCount} />
      <Tooltip {...tooltip} />
      {TOKEN_KINDS.map(({ field, labelKey, color }) => (
        <Area
          key={field}
          {...seriesLook}
          dataKey={field}
          name={t(`settings.usagePage.${labelKey}`)}
          stackId="all"
          type="monotone"
          stroke={color}
          fill={color}
          fillOpacity={0.3}
        />
      ))}
    </AreaChart>
  );
}

const LONGEST_LABEL = 20;

/**
 * A name of 20 characters stays whole. From 21 on, `cutText` is given 19 as its limit, which
 * leaves one place for the ellipsis.
 */
function shortened(name: string): string {
  return name.length > LONGEST_LABEL ? `${cutText(name, LONGEST_LABEL - 1)}…` : name;
}

/**
 * `layout="vertical"` makes the bars run sideways, hence the numbers on the x axis and the agents
 * on the y axis. The list is copied because the prop is readonly.
 */
function BarsByAgent({ agents, t }: { agents: readonly AgentUsageRecord[]; t: Translator }) {
  return (
    <BarChart
      responsive
      className="size-full"
      data={agents.slice()}
      layout="vertical"
      margin={{ left: 80, right: 24 }}
      accessibilityLayer={false}
    >
      <CartesianGrid {...gridLook} />
      <XAxis
        type="number"
        {...axisLook}
        interval="equidistantPreserveStart"
        minTickGap={16}
        tickFormatter={formatTokenCount}
      />
      <YAxis type="category" dataKey="agent_slug" {...axisLook} width={70} tickFormatter={shortened} />
      <Tooltip {...tooltip} />
      {TOKEN_KINDS.map(({ field, labelKey, color }) => (
        <Bar
          key={field}
          {...seriesLook}
          dataKey={field}
          name={t(`settings.usagePage.${labelKey}`)}
          stackId="all"
          fill={color}
          maxBarSize={28}
          shape={Segment}
        />
      ))}
    </BarChart>
  );
}

/** In place of the library's own bar, which measures its outline and renders a second time. */
function Segment({ x, y, width, height, fill }: BarShapeProps) {
  // The position and size passed in already belong to this piece of the stack, so a plain
  // rectangle is enough.
  return <rect x={x} y={y} width={width} height={height} fill={fill} />;
}
