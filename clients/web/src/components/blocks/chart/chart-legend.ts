// The names and colours in the legend of a chart.

import { type ChartSpec, colorAt, numberOf } from '@/lib/blocks/chart-spec.ts';

/**
 * An empty name counts as missing. The first unnamed series is "Series 1" in a scatter or radar
 * chart, but "series_0" in the other types.
 */
export function seriesNames({ type, series }: ChartSpec): string[] {
  const isCounted = type === 'scatter' || type === 'radar';
  return series.map(({ name }, index) => name || (isCounted ? `Series ${index + 1}` : `series_${index}`));
}

/** A pie shows only the first series. */
export function slicesOf({ series }: ChartSpec, palette: readonly string[]) {
  // A chart without series gives an empty list of slices.
  const rows = series[0]?.data ?? [];
  return rows.map((row, index) => ({
    name: String(row.name ?? ''),
    value: numberOf(row.value) ?? 0,
    color: colorAt(row, index, palette),
  }));
}

/**
 * A pie has one entry for each row of its first series, the other types have one for each series.
 */
export function legendOf(spec: ChartSpec, palette: readonly string[]): { name: string; color: string }[] {
  if (spec.type === 'pie') return slicesOf(spec, palette);
  return seriesNames(spec).map((name, index) => ({
    name,
    color: colorAt(spec.series[index], index, palette),
  }));
}
