// The columns and the action in the table of a runner's pods.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { Check, GitBranch, RotateCcw, Ticket, X } from 'lucide-react';
import { AgentStatusBadge } from '@/components/ui/AgentStatusBadge.tsx';
import { Button } from '@/components/ui/Button.tsx';
import type { TableColumn } from '@/components/ui/DataTable.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';
import type { Tone } from '@/theme/tones.ts';
import { canResume, sandboxState } from './runner-pods.ts';

const POD_TONES: Readonly<Record<string, Tone>> = {
  running: 'success',
  initializing: 'info',
  error: 'destructive',
  paused: 'warning',
};

export function podColumns(
  t: Translator,
  sandboxes: ReadonlyMap<string, CachedSandboxStatus>,
): TableColumn<CachedPod>[] {
  const text = (key: string) => t(`runners.detail.${key}`);
  return [
    { id: 'key', header: text('podKey'), cell: (pod) => pod.pod_key, className: 'font-mono' },
    {
      id: 'status',
      header: text('status'),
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
      cell: (pod) => <SandboxCell pod={pod} sandbox={sandboxes.get(pod.pod_key)} t={t} />,
    },
    {
      id: 'branch',
      header: text('branch'),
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

interface PodActionProps {
  pod: CachedPod;
  sandbox: CachedSandboxStatus | undefined;
  onResume: (pod: CachedPod) => void;
}

export function PodAction({ pod, sandbox, onResume }: PodActionProps) {
  const t = useTranslations('runners.detail');
  const next = pod.resumed_by_pod_key;
  if (next) {
    return (
      <span className="text-muted-foreground text-xs" title={next}>
        {t('alreadyResumedBadge', { podKey: getShortPodKey(next) })}
      </span>
    );
  }
  if (!canResume(pod, sandbox)) return null;
  return (
    <Tooltip content={t('resumeTooltip')}>
      <Button type="button" variant="outline" size="sm" className="h-7" onClick={() => onResume(pod)}>
        <RotateCcw />
        {t('resume')}
      </Button>
    </Tooltip>
  );
}

interface SandboxCellProps {
  pod: CachedPod;
  sandbox: CachedSandboxStatus | undefined;
  t: Translator;
}

function SandboxCell({ pod, sandbox, t }: SandboxCellProps) {
  const state = sandboxState(pod, sandbox);
  if (!state) return '-';
  return (
    <span className="flex items-center gap-1.5 whitespace-nowrap">
      {state === 'notExists' ? (
        <X className="size-4 text-muted-foreground" />
      ) : (
        <Check className="size-4 text-success" />
      )}
      {t(`runners.detail.${state}`)}
    </span>
  );
}

function TicketCell({ ticket }: Pick<CachedPod, 'ticket'>) {
  if (!ticket) return '-';
  return (
    <span className="flex max-w-48 gap-1.5">
      <Ticket className="mt-0.5 size-3.5 shrink-0 text-muted-foreground" />
      <span className="min-w-0">
        <span className="block">{ticket.slug}</span>
        {ticket.title && (
          <span className="block truncate text-muted-foreground text-xs" title={ticket.title}>
            {ticket.title}
          </span>
        )}
      </span>
    </span>
  );
}
