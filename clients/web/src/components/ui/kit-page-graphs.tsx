// The kit page's chart and graph canvas, which load their libraries.
import { Background, Controls, MiniMap, ReactFlow } from '@xyflow/react';
import '@xyflow/react/dist/style.css';
import './graph-canvas.css';
import { Area, AreaChart, CartesianGrid, Tooltip, XAxis, YAxis } from 'recharts';
import { ChartFrame } from './ChartFrame.tsx';
import { axisLook, gridLook, seriesLook, tooltipLook } from './chart-look.tsx';

/**
 * Shows a stacked chart and a small graph with made-up data, then the chart frame while loading,
 * empty and failed. `series` gives the names and colours to the legend, to the areas and to the
 * keys in `days`, so the three always match. The colours count from `--chart-1` to `--chart-4`.
 */
const series = ['Input', 'Output', 'Cache write', 'Cache read'].map((name, index) => ({
  name,
  color: `var(--chart-${index + 1})`,
}));
/**
 * The values look irregular but are the same on each load, and lie between 2000 and 6999. For
 * "Cache write" on the fourth day: 3 * 977 + 2 * 1300 = 5531, % 5000 = 531, so 2531.
 */
const days = Array.from({ length: 14 }, (_, day) => ({
  day: `${day + 1} May`,
  ...Object.fromEntries(series.map(({ name }, index) => [name, 2000 + ((day * 977 + index * 1300) % 5000)])),
}));

/**
 * A group has to stand before its children in the list. The positions of `a` and `b` count from
 * the corner of `g`, while `c` lies outside at 320, beyond the group's width of 240.
 */
const nodes = [
  { id: 'g', type: 'group', position: { x: 0, y: 0 }, data: {}, style: { width: 240, height: 200 } },
  { id: 'a', parentId: 'g', position: { x: 40, y: 40 }, data: { label: 'Build' }, selected: true },
  { id: 'b', parentId: 'g', position: { x: 40, y: 130 }, data: { label: 'Test' } },
  { id: 'c', position: { x: 320, y: 80 }, data: { label: 'Release' } },
];
/**
 * `source` and `target` must be ids from `nodes`. One edge has a label and the other is selected,
 * so both looks can be seen.
 */
const edges = [
  { id: 'ab', source: 'a', target: 'b', label: 'R · 2' },
  { id: 'bc', source: 'b', target: 'c', selected: true },
];

/**
 * The nodes and edges are given as defaults, so the canvas keeps their state itself and they can
 * be moved without handlers here. The shared `stackId` puts the areas on top of each other.
 */
export default function Graphs() {
  return (
    <section className="grid grid-cols-2 gap-4">
      <ChartFrame title="Tokens" legend={series} height={240}>
        <AreaChart responsive className="size-full" data={days}>
          <CartesianGrid {...gridLook} />
          <XAxis dataKey="day" {...axisLook} />
          <YAxis {...axisLook} />
          <Tooltip {...tooltipLook((value) => value.toLocaleString('en'))} />
          {series.map(({ name, color }) => (
            <Area
              key={name}
              {...seriesLook}
              dataKey={name}
              stackId="all"
              type="monotone"
              stroke={color}
              fill={color}
              fillOpacity={0.3}
            />
          ))}
        </AreaChart>
      </ChartFrame>
      <div className="rounded-md border">
        <ReactFlow defaultNodes={nodes} defaultEdges={edges} fitView aria-label="Graph">
          <Background gap={12} size={1} />
          <Controls />
          <MiniMap zoomable pannable />
        </ReactFlow>
      </div>
      <ChartFrame title="Loading" legend={series} height={160} loading />
      <div className="grid grid-cols-2 gap-4">
        <ChartFrame title="Empty" height={160} emptyText="No token usage data available" />
        <ChartFrame
          title="Failed"
          height={160}
          error={{ title: 'The usage could not be loaded', onRetry: () => {} }}
        />
      </div>
    </section>
  );
}
