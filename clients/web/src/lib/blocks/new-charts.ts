// The kinds of chart that can be added, each with sample data.

import type { JsonObject } from '@corvantile/state/messages/json-text.ts';

/**
 * ChartSubType is derived from this list. A kind added here doesn't compile until HINTS has an
 * entry for it, but chartInitialData accepts it silently through its default case.
 */
export const CHART_SUB_TYPES = ['bar', 'line', 'pie', 'area', 'scatter', 'radar'] as const;
export type ChartSubType = (typeof CHART_SUB_TYPES)[number];

const HINTS: Readonly<Record<ChartSubType, string>> = {
  bar: 'Vertical bar chart',
  line: 'Line chart over a sequence',
  pie: 'Proportions across a whole',
  area: 'Stacked area over time',
  scatter: 'Two-dimensional points',
  radar: 'Multi-axis radar / spider',
};

/**
 * Turns pairs into records with the given keys: `rows('x', 'y', [[10, 20]])` gives `[{ x: 10, y:
 * 20 }]`.
 */
const rows = (key: string, value: string, entries: readonly (readonly [string | number, number])[]) =>
  entries.map((entry) => ({ [key]: entry[0], [value]: entry[1] }));

/**
 * The sample arrays are created once, and chartInitialData returns the same ones on each call.
 * Editing them in place would alter the sample for later charts.
 */
const MONTHS = rows('month', 'value', [
  ['Jan', 12000],
  ['Feb', 15000],
  ['Mar', 18200],
  ['Apr', 16500],
]);
const SHARES = rows('name', 'value', [
  ['A', 40],
  ['B', 30],
  ['C', 20],
  ['D', 10],
]);
const POINTS = rows('x', 'y', [
  [10, 20],
  [15, 35],
  [25, 30],
  [40, 55],
]);
const SKILLS = rows('axis', 'value', [
  ['Speed', 80],
  ['Quality', 70],
  ['Coverage', 60],
  ['Cost', 90],
]);

export function chartLabel(kind: ChartSubType): string {
  return `Chart / ${kind[0]!.toUpperCase()}${kind.slice(1)}`;
}

export function chartHint(kind: ChartSubType): string {
  return HINTS[kind];
}

/**
 * Each `x_key` or `y_key` has to match a key passed to `rows` for that sample, such as 'axis' for
 * SKILLS.
 */
export function chartInitialData(kind: ChartSubType): JsonObject {
  switch (kind) {
    case 'pie':
      return { type: kind, title: 'Market share', series: [{ name: 'Share', data: SHARES }] };
    case 'scatter':
      return {
        type: kind,
        title: 'Sample scatter',
        x_key: 'x',
        y_key: 'y',
        series: [{ name: 'Points', color: '#059669', data: POINTS }],
      };
    case 'radar':
      return {
        type: kind,
        title: 'Capability radar',
        x_key: 'axis',
        series: [{ name: 'Team A', color: '#4f46e5', data: SKILLS }],
      };
    // Bar, line and area share the monthly sample and differ only in `type` and title, such as
    // "Sample bar chart".
    default:
      return {
        type: kind,
        title: `Sample ${kind} chart`,
        x_key: 'month',
        series: [{ name: 'Revenue', color: '#4f46e5', data: MONTHS }],
      };
  }
}
