// The data of a chart block. Users and agents write it by hand, so invalid parts are left out.

import { isJsonObject, parseJson } from '@corvantile/state/messages/json-text.ts';
import { CHART_SUB_TYPES, type ChartSubType } from './new-charts.ts';

export const PALETTE_LIGHT = ['#2563eb', '#059669', '#d97706', '#9333ea', '#dc2626', '#0891b2'];
export const PALETTE_DARK = ['#60a5fa', '#34d399', '#fbbf24', '#c084fc', '#f87171', '#22d3ee'];

export interface ChartSeries {
  name?: string | undefined;
  color?: string | undefined;
  data: readonly Record<string, unknown>[];
}

export interface ChartSpec {
  type: ChartSubType;
  title?: string | undefined;
  x_key?: string | undefined;
  y_key?: string | undefined;
  x_label?: string | undefined;
  y_label?: string | undefined;
  series: readonly ChartSeries[];
}

const isChartType = (value: unknown): value is ChartSubType =>
  CHART_SUB_TYPES.includes(value as ChartSubType);

/** Texts and numbers can be names, other values can't. */
function textOf(value: unknown): string | undefined {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : undefined;
}

function seriesOf(item: unknown): ChartSeries {
  const { name, color, data } = isJsonObject(item) ? item : {};
  return {
    name: textOf(name),
    color: textOf(color),
    data: Array.isArray(data) ? data.filter(isJsonObject) : [],
  };
}

/** Undefined when the data doesn't describe a chart. */
export function normalizeChartSpec(raw: unknown): ChartSpec | undefined {
  if (!isJsonObject(raw) || !isChartType(raw.type) || !Array.isArray(raw.series)) return undefined;
  return {
    type: raw.type,
    title: textOf(raw.title),
    x_key: textOf(raw.x_key),
    y_key: textOf(raw.y_key),
    x_label: textOf(raw.x_label),
    y_label: textOf(raw.y_label),
    series: raw.series.map(seriesOf),
  };
}

export function colorAt(
  series: { color?: unknown } | undefined,
  index: number,
  palette: readonly string[],
): string {
  return textOf(series?.color) || palette[index % palette.length]!;
}

/** A category with the value of each series; null leaves a gap. */
export interface ChartRow {
  category: string;
  values: (number | null)[];
}

export function numberOf(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : null;
}

/** Categories in the order of their first occurrence. If a series has two rows for a category, the later one counts. */
export function mergeSeries(series: readonly ChartSeries[], categoryKey: string): ChartRow[] {
  const rows = new Map<string, ChartRow>();
  for (const [index, { name, data }] of series.entries()) {
    for (const entry of data) {
      const category = textOf(entry[categoryKey]) ?? '';
      const row = rows.get(category) ?? { category, values: series.map(() => null) };
      rows.set(category, row);
      row.values[index] = numberOf(entry.value ?? entry[name ?? `series_${index}`]);
    }
  }
  return [...rows.values()];
}

export type Checked = { ok: true; spec: Record<string, unknown> } | { ok: false; message: string };

const refused = (message: string): Checked => ({ ok: false, message });

/** Checks whether an edited text can be saved as a chart. */
export function validate(text: string): Checked {
  let spec: unknown;
  try {
    spec = JSON.parse(text);
  } catch (error) {
    return refused(`Invalid JSON: ${(error as Error).message}`);
  }
  if (!isJsonObject(spec)) return refused('Top-level must be a JSON object');
  if (!isChartType(spec.type)) return refused('Field "type" must be one of bar/line/pie/area/scatter/radar');
  if (!Array.isArray(spec.series)) return refused('Field "series" must be an array');
  return { ok: true, spec };
}

/** The chart for the preview of an edited text; undefined while the text is not valid JSON. */
export function readDraft(text: string): Record<string, unknown> | undefined {
  const draft = parseJson(text);
  return isJsonObject(draft) ? draft : undefined;
}
