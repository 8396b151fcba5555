/*
 * Checks how hand-written chart data becomes rows to draw: what is tolerated, what yields no
 * chart, and which message an edited text gets.
 */
import { expect, it } from 'vitest';
import { mergeSeries, normalizeChartSpec, validate } from './chart-spec.ts';

const month = (name: string, more: object) => ({ month: name, ...more });

it('merges series by category, with gaps for missing values', () => {
  const spec = normalizeChartSpec({
    type: 'bar',
    series: [
      { name: 'A', data: [month('Jan', { value: 1, A: 9 }), month('Feb', { A: 2 })] },
      {
        name: 'B',
        data: [month('Feb', { value: 3 }), month('Mar', { value: 'many' }), month('Jan', { value: '4' })],
      },
    ],
  });
  // Jan of A is 1 because `value` goes before the key named like the series; Feb has no `value`,
  // so A's own key gives 2. In Mar, A has no row and 'many' is no number, so both are null.
  expect(mergeSeries(spec!.series, 'month')).toEqual([
    { category: 'Jan', values: [1, 4] },
    { category: 'Feb', values: [2, 3] },
    { category: 'Mar', values: [null, null] },
  ]);
});

it.each([
  ['no data', undefined],
  ['no list of series', { type: 'bar', series: {} }],
  ['an unknown kind', { type: 'donut', series: [] }],
])('draws nothing for %s', (_what, data) => {
  expect(normalizeChartSpec(data)).toBeUndefined();
});

it('leaves out invalid series and rows', () => {
  const spec = normalizeChartSpec({
    type: 'pie',
    series: [null, 7, { data: 'x' }, { data: [null, 3, { name: 'a' }] }],
  });
  // Invalid series stay as empty ones, so the fourth keeps index 3, on which a fallback key such
  // as `series_3` depends.
  expect(spec?.series.map(({ data }) => data)).toEqual([[], [], [], [{ name: 'a' }]]);
});

// The parser's own wording differs between engines, so only the prefix is fixed.
it.each([
  ['{', /^Invalid JSON: ./],
  ['[]', 'Top-level must be a JSON object'],
  ['null', 'Top-level must be a JSON object'],
  ['{"type":"donut","series":[]}', 'Field "type" must be one of bar/line/pie/area/scatter/radar'],
  ['{"type":"bar","series":{}}', 'Field "series" must be an array'],
])('refuses %s', (text, message) => {
  expect(validate(text)).toEqual({
    ok: false,
    message: typeof message === 'string' ? message : expect.stringMatching(message),
  });
});
