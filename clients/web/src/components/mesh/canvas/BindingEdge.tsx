// A binding between two pods, as a line with its scopes.
import { BaseEdge, type EdgeProps, getBezierPath } from '@xyflow/react';
import { memo } from 'react';
import { getBindingStatusInfo } from '@/lib/mesh/status-info.ts';
import { bindingLook } from './binding-look.ts';
import type { BindingCanvasEdge } from './mesh-layout.ts';

/**
 * An edge may come without data, so an empty object stands in and the look is worked out from
 * missing fields. `ends` keeps the rest of the props, with the id and the coordinates.
 */
export const BindingEdge = memo(({ data = {}, selected, ...ends }: EdgeProps<BindingCanvasEdge>) => {
  const { sourceX, sourceY, sourcePosition, targetX, targetY, targetPosition } = ends;
  // The label's coordinates come with the path, which keeps the label on the curve when a pod
  // moves.
  const [path, labelX, labelY] = getBezierPath({
    sourceX,
    sourceY,
    sourcePosition,
    targetX,
    targetY,
    targetPosition,
  });
  const { lineWidth, dashes, opacity, label } = bindingLook(data, selected);
  // The colour tells the binding's status, while width, dashes and opacity come from
  // `bindingLook`, which also takes the selection into account.
  const stroke = getBindingStatusInfo(data.status).lineColor;
  return (
    <g>
      {data.grantedScopes && <title>{data.grantedScopes.join(', ')}</title>}
      <BaseEdge
        id={ends.id}
        path={path}
        style={{ stroke, strokeWidth: lineWidth, strokeDasharray: dashes, opacity }}
        label={label}
        labelX={labelX}
        labelY={labelY}
        labelBgPadding={[6, 3]}
        labelBgBorderRadius={4}
        labelBgStyle={{ stroke: selected ? 'var(--canvas-selected)' : 'var(--border)' }}
      />
    </g>
  );
});
