// The six kinds of chart. This file imports the chart library, so it is loaded when the first chart is shown.

import type { ReactNode } from 'react';
import {
  Area,
  AreaChart,
  Bar,
  BarChart,
  CartesianGrid,
  Cell,
  Line,
  LineChart,
  Pie,
  PieChart,
  PolarAngleAxis,
  PolarGrid,
  PolarRadiusAxis,
  Radar,
  RadarChart,
  Scatter,
  ScatterChart,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import { axisLook, gridLook, seriesLook, tooltipLook } from '@/components/ui/chart-look.tsx';
import { type ChartRow, type ChartSpec, colorAt, mergeSeries, numberOf } from '@/lib/blocks/chart-spec.ts';
import { seriesNames, slicesOf } from './chart-legend.ts';

/**
 * `palette` is chosen by the caller to suit the theme, so the same spec can be drawn in other
 * colours without being changed.
 */
export interface ChartDrawingProps {
  spec: ChartSpec;
  palette: readonly string[];
}

/**
 * The chart takes its size from the element around it, which therefore needs a definite height, as
 * `ChartPreview` gives it.
 */
const fills = { responsive: true, className: 'size-full' };
/**
 * One element can serve several charts because React elements are immutable. The scatter chart
 * builds its own, with a dashed cursor.
 */
const tooltip = <Tooltip {...tooltipLook((value) => value.toLocaleString())} />;
/** Values are found by their index, since the name of a series may contain any character. */
const valueAt = (index: number) => (row: ChartRow) => row.values[index];

/** The properties that the series of all kinds share. */
function seriesParts({ spec, palette }: ChartDrawingProps) {
  // Read by index below, so there has to be one name for each series, in the same order.
  const names = seriesNames(spec);
  // `key` is also the position of the series in the spec, and the scatter chart uses it to look up
  // the data. Callers take `key` and `color` out before spreading the rest: React wants `key`
  // passed explicitly, and the colour becomes a stroke, a fill or both.
  return spec.series.map((series, index) => ({
    key: index,
    name: names[index]!,
    dataKey: valueAt(index),
    color: colorAt(series, index, palette),
  }));
}

/** There is no room for more names below a chart. */
const MOST_NAMES = 50;

/**
 * The names to label; the library leaves out those without room. It measures each of them, which would take seconds for
 * thousands.
 */
function namesBelow(rows: readonly ChartRow[]): string[] {
  // Up to 50 rows give a step of 1, so every name stays. 120 rows give ceil(2.4) = 3 and thus 40
  // names. For no rows the step is 0, but then the filter never gets to divide by it.
  const step = Math.ceil(rows.length / MOST_NAMES);
  return rows.filter((_row, index) => index % step === 0).map(({ category }) => category);
}

/**
 * A missing or empty text gives undefined, so the axis gets no label.
 */
const caption = (value: string | undefined, more: object) =>
  value ? { value, fill: 'var(--muted-foreground)', fontSize: 12, ...more } : undefined;

function BarVariant(props: ChartDrawingProps) {
  const { x_key = 'name', x_label, y_label, series } = props.spec;
  // Each row holds the values of the series by position, which is how `valueAt` finds them.
  const rows = mergeSeries(series, x_key);
  // The extra margin makes room for the label below the axis.
  return (
    <BarChart {...fills} data={rows} margin={{ bottom: x_label ? 12 : 0 }}>
      <CartesianGrid {...gridLook} />
      <XAxis
        {...axisLook}
        ticks={namesBelow(rows)}
        dataKey="category"
        label={caption(x_label, { position: 'insideBottom', offset: -8 })}
      />
      <YAxis {...axisLook} label={caption(y_label, { position: 'insideLeft', angle: -90 })} />
      {tooltip}
      {seriesParts(props).map(({ key, color, ...part }) => (
        <Bar key={key} {...seriesLook} {...part} fill={color} />
      ))}
    </BarChart>
  );
}

function LineVariant(props: ChartDrawingProps) {
  const { x_key = 'name', series } = props.spec;
  const rows = mergeSeries(series, x_key);
  // Monotone curves don't overshoot between points, so the line shows no peak that the data lacks.
  return (
    <LineChart {...fills} data={rows}>
      <CartesianGrid {...gridLook} />
      <XAxis {...axisLook} ticks={namesBelow(rows)} dataKey="category" />
      <YAxis {...axisLook} />
      {tooltip}
      {seriesParts(props).map(({ key, color, ...part }) => (
        <Line
          key={key}
          {...seriesLook}
          {...part}
          type="monotone"
          stroke={color}
          strokeWidth={2}
          dot={false}
        />
      ))}
    </LineChart>
  );
}

function AreaVariant(props: ChartDrawingProps) {
  const { x_key = 'name', series } = props.spec;
  const rows = mergeSeries(series, x_key);
  // The fill is translucent so that an area behind another remains visible.
  return (
    <AreaChart {...fills} data={rows}>
      <CartesianGrid {...gridLook} />
      <XAxis {...axisLook} ticks={namesBelow(rows)} dataKey="category" />
      <YAxis {...axisLook} />
      {tooltip}
      {seriesParts(props).map(({ key, color, ...part }) => (
        <Area
          key={key}
          {...seriesLook}
          {...part}
          type="monotone"
          stroke={color}
          fill={color}
          fillOpacity={0.35}
        />
      ))}
    </AreaChart>
  );
}

function PieVariant({ spec, palette }: ChartDrawingProps) {
  // Colours belong to slices here, not to series, so `seriesParts` isn't used. Cells are matched
  // to slices by position and must come from the same array.
  const slices = slicesOf(spec, palette);
  return (
    <PieChart {...fills}>
      {tooltip}
      <Pie {...seriesLook} data={slices} dataKey="value" nameKey="name" outerRadius="75%" label>
        {slices.map(({ color }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: slices have no ids
          <Cell key={index} fill={color} stroke="var(--background)" />
        ))}
      </Pie>
    </PieChart>
  );
}

function ScatterVariant(props: ChartDrawingProps) {
  // The keys have to stand before the labels, whose defaults refer to them: with `x_key` 'age' and
  // no `x_label`, the axis is named 'age'.
  const { x_key = 'x', y_key = 'y', x_label = x_key, y_label = y_key, series } = props.spec;
  // Series aren't merged by category, as each has its own points. A point is dropped when either
  // coordinate is null, rather than being drawn at 0.
  return (
    <ScatterChart {...fills}>
      <CartesianGrid {...gridLook} />
      <XAxis {...axisLook} type="number" dataKey="x" name={x_label} />
      <YAxis {...axisLook} type="number" dataKey="y" name={y_label} />
      <Tooltip {...tooltipLook()} cursor={{ strokeDasharray: '3 3' }} />
      {seriesParts(props).map(({ key, name, color }) => (
        <Scatter
          key={key}
          {...seriesLook}
          name={name}
          fill={color}
          data={series[key]!.data.map((row) => ({ x: numberOf(row[x_key]), y: numberOf(row[y_key]) })).filter(
            ({ x, y }) => x !== null && y !== null,
          )}
        />
      ))}
    </ScatterChart>
  );
}

function RadarVariant(props: ChartDrawingProps) {
  const { x_key = 'axis', series } = props.spec;
  // The categories become the corners, and each series is one outline across them.
  return (
    <RadarChart {...fills} data={mergeSeries(series, x_key)}>
      <PolarGrid stroke="var(--border)" />
      <PolarAngleAxis dataKey="category" tick={axisLook.tick} />
      <PolarRadiusAxis tick={axisLook.tick} axisLine={false} />
      {tooltip}
      {seriesParts(props).map(({ key, color, ...part }) => (
        <Radar key={key} {...seriesLook} {...part} stroke={color} fill={color} fillOpacity={0.35} />
      ))}
    </RadarChart>
  );
}

/**
 * Typed by the spec's `type`, so adding a kind there without a variant here fails to compile.
 */
const VARIANTS: Readonly<Record<ChartSpec['type'], (props: ChartDrawingProps) => ReactNode>> = {
  bar: BarVariant,
  line: LineVariant,
  area: AreaVariant,
  pie: PieVariant,
  scatter: ScatterVariant,
  radar: RadarVariant,
};

export default function ChartDrawing(props: ChartDrawingProps) {
  // The same type gives the same component, so changed data updates the chart instead of mounting
  // it anew.
  const Variant = VARIANTS[props.spec.type];
  return <Variant {...props} />;
}
