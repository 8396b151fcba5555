// The columns in the table of a runner's pods.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { GitBranch } from 'lucide-react';
import { AgentStatusBadge } from '@/components/ui/AgentStatusBadge.tsx';
import type { TableColumn } from '@/components/ui/DataTable.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';
import type { Tone } from '@/theme/tones.ts';
import { SandboxCell, TicketCell } from './pod-cells.tsx';

/**
 * Builds the column definitions for the table of pods from a translator and the known sandbox
 * states. It keeps no state, so a call with a new map gives cells that read the new states. Simple
 * cells are written in place, and those for sandbox and ticket are left to their own components.
 */
const POD_TONES: Readonly<Record<string, Tone>> = {
  running: 'success',
  initializing: 'info',
  error: 'destructive',
  paused: 'warning',
};

/**
 * A plain function and not a hook, so the caller passes in the translator.
 */
export function podColumns(
  t: Translator,
  sandboxes: ReadonlyMap<string, CachedSandboxStatus>,
): TableColumn<CachedPod>[] {
  // Adds the prefix: text('branch') looks up 'runners.detail.branch'.
  const text = (key: string) => t(`runners.detail.${key}`);
  return [
    { id: 'key', header: text('podKey'), cell: (pod) => pod.pod_key, className: 'font-mono' },
    {
      id: 'status',
      header: text('status'),
      // A status without an entry in POD_TONES, such as 'terminated', passes an undefined tone and
      // leaves the look to StateTag. An empty status shows the text for unknown.
      cell: ({ status }) => <StateTag tone={POD_TONES[status]}>{status || t('common.unknown')}</StateTag>,
    },
    {
      id: 'agent',
      header: 'Agent Status',
      cell: (pod) => <AgentStatusBadge agentStatus={pod.agent_status ?? ''} podStatus={pod.status} />,
    },
    {
      id: 'sandbox',
      header: text('sandbox'),
      // The lookup gives undefined for a pod whose sandbox wasn't queried, which sandboxState
      // accepts.
      cell: (pod) => <SandboxCell pod={pod} sandbox={sandboxes.get(pod.pod_key)} t={t} />,
    },
    {
      id: 'branch',
      header: text('branch'),
      // Long names are cut at the column's width, so the title attribute carries the whole name.
      cell: ({ branch_name }) =>
        branch_name ? (
          <span className="flex max-w-40 items-center gap-1.5" title={branch_name}>
            <GitBranch className="size-3.5 shrink-0 text-muted-foreground" />
            <span className="truncate">{branch_name}</span>
          </span>
        ) : (
          '-'
        ),
    },
    { id: 'ticket', header: text('ticket'), cell: ({ ticket }) => <TicketCell ticket={ticket} /> },
    {
      id: 'created',
      header: text('createdAt'),
      cell: ({ created_at }) => <RelativeTime time={created_at} format="words" missing="-" />,
    },
  ];
}
