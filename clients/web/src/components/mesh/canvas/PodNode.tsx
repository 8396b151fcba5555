// One pod on the mesh canvas.
import { Handle, type NodeProps, Position } from '@xyflow/react';
import { memo } from 'react';
import { useOrganizationSlug } from '@/components/shell/use-organization-slug.ts';
import { AgentStatusBadge } from '@/components/ui/AgentStatusBadge.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { getPodStatusInfo } from '@/lib/mesh/status-info.ts';
import { Link } from '@/lib/navigation/Link.tsx';
import { meshPodName } from '../mesh-pods.ts';
import type { PodCanvasNode } from './mesh-layout.ts';

/**
 * The name is shortened in the text itself, as its element has no clipping that would hold a
 * longer one back.
 */
const NAME_LENGTH = 16;

// Clipped or transformed elements are painted separately, which is slow with hundreds of pods: the short texts are not
// clipped, and the connection points are placed without a transformation.
const unclipped = '[&_.truncate]:overflow-visible';
/**
 * The 3px replace the usual translation by half of the handle's size: with `left` or `right` at
 * -3, a handle of 6px has its centre on the node's border.
 */
const handleLook = { transform: 'none', top: 'calc(50% - 3px)' };

/**
 * `memo` spares a pod from rendering while its props are the same, so a changed pod has to arrive
 * in a new `data` object.
 */
export const PodNode = memo(({ data: { pod }, selected }: NodeProps<PodCanvasNode>) => {
  const orgSlug = useOrganizationSlug();
  const { label, dotColor } = getPodStatusInfo(pod.status);
  const { model, ticket_slug, started_at } = pod;
  // The link to the ticket lies within a node that can be dragged and selected. `nodrag` and
  // `nopan` keep React Flow from starting a drag or a pan on it, and stopping the click keeps it
  // from reaching the node as well.
  return (
    <div
      title={startOf(started_at)}
      className={cn(
        'flex w-50 flex-col items-start gap-1.5 rounded-md border bg-(--canvas-node) px-3 py-2',
        selected ? 'border-primary ring-2 ring-primary/30' : 'border-(--canvas-node-border)',
      )}
    >
      <Handle type="target" position={Position.Left} style={{ ...handleLook, left: -3 }} />
      <div className="flex w-full items-center gap-2">
        <span
          role="img"
          aria-label={label}
          title={label}
          className={cn('size-2 shrink-0 rounded-full', dotColor)}
        />
        <span className="whitespace-nowrap font-medium">{meshPodName(pod, NAME_LENGTH)}</span>
      </div>
      <AgentStatusBadge agentStatus={pod.agent_status ?? ''} podStatus={pod.status} className={unclipped} />
      {(model || ticket_slug) && (
        <div className="flex w-full gap-1.5 text-muted-foreground text-xs">
          {model && <span className="min-w-0 truncate">{model}</span>}
          {model && ticket_slug && <span aria-hidden="true">|</span>}
          {ticket_slug && (
            <Link
              href={`/${orgSlug}/tickets/${ticket_slug}`}
              onClick={(event) => event.stopPropagation()}
              className="nodrag nopan focus-ring shrink-0 rounded-sm text-primary hover:underline"
            >
              {ticket_slug}
            </Link>
          )}
        </div>
      )}
      <Handle type="source" position={Position.Right} style={{ ...handleLook, right: -3 }} />
    </div>
  );
});

/**
 * A missing or unreadable time gives an invalid date, whose `getTime()` is NaN. Returning
 * undefined then leaves the tooltip out, where `toLocaleString` would have shown "Invalid Date".
 */
function startOf(time: string | undefined): string | undefined {
  const moment = new Date(time ?? '');
  return Number.isNaN(moment.getTime()) ? undefined : moment.toLocaleString();
}
