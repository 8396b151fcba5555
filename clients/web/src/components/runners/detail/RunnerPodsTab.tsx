// The pods that ran on a runner, and the way to go on where one of them stopped.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { Check, FolderSync, GitBranch, RefreshCw, RotateCcw, Ticket, X } from 'lucide-react';
import { useState } from 'react';
import { AgentStatusBadge } from '@/components/ui/AgentStatusBadge.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { DataTable, type TableColumn } from '@/components/ui/DataTable.tsx';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';
import type { Tone } from '@/theme/tones.ts';
import { ResumeDialog } from './ResumeDialog.tsx';
import { canResume, PAGE_SIZE, sandboxState } from './runner-pods.ts';
import type { RunnerPods } from './use-runner-pods.ts';

const STATUS_OPTIONS = [
  ['', 'runners.detail.allStatus'],
  ['running', 'pods.status.running'],
  ['terminated', 'pods.status.terminated'],
  ['error', 'pods.status.error'],
] as const;

export function RunnerPodsTab({ runner, pods }: { runner: CachedRunner; pods: RunnerPods }) {
  const t = useTranslations();
  const [resuming, setResuming] = useState<CachedPod>();
  const { page, failure, loading, sandboxes } = pods;
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <NativeSelect
          aria-label={t('runners.detail.status')}
          className="w-36"
          value={pods.status}
          onChange={(event) => pods.setStatus(event.target.value)}
        >
          {STATUS_OPTIONS.map(([value, label]) => (
            <option key={value} value={value}>
              {t(label)}
            </option>
          ))}
        </NativeSelect>
        <div className="ml-auto flex flex-wrap gap-2">
          <Button
            type="button"
            variant="outline"
            size="sm"
            loading={pods.loadingSandbox}
            disabled={runner.status !== 'online'}
            onClick={pods.refreshSandboxes}
          >
            {!pods.loadingSandbox && <FolderSync />}
            {t('runners.detail.refreshSandbox')}
          </Button>
          <Button type="button" variant="outline" size="sm" disabled={loading} onClick={pods.loadPods}>
            <RefreshCw className={cn(loading && 'animate-spin')} />
            {t('common.refresh')}
          </Button>
        </div>
      </div>
      <DataTable
        label={t('runners.detail.tabs.pods')}
        items={page?.pods}
        keyOf={(pod) => pod.pod_key}
        loadingRows={8}
        empty={t('runners.detail.noPods')}
        error={
          failure === undefined
            ? undefined
            : { title: 'The pods could not be loaded', description: failure, onRetry: pods.loadPods }
        }
        columns={podColumns(t, sandboxes)}
        actionsLabel={t('runners.detail.actions')}
        actions={(pod) => <PodAction pod={pod} sandbox={sandboxes.get(pod.pod_key)} onResume={setResuming} />}
      />
      <Paging pods={pods} />
      <ResumeDialog
        key={resuming?.pod_key}
        runner={runner}
        pod={resuming}
        onClose={() => setResuming(undefined)}
      />
    </div>
  );
}

function Paging({ pods: { page, setOffset } }: { pods: RunnerPods }) {
  const t = useTranslations();
  if (!page || page.total <= PAGE_SIZE) return null;
  const { offset, total } = page;
  return (
    <div className="flex items-center gap-2">
      <p className="flex-1 text-muted-foreground text-xs tabular-nums">
        {t('runners.detail.showing', { from: offset + 1, to: Math.min(offset + PAGE_SIZE, total), total })}
      </p>
      <Button
        type="button"
        variant="outline"
        size="sm"
        disabled={offset === 0}
        onClick={() => setOffset(Math.max(0, offset - PAGE_SIZE))}
      >
        {t('common.previous')}
      </Button>
      <Button
        type="button"
        variant="outline"
        size="sm"
        disabled={offset + PAGE_SIZE >= total}
        onClick={() => setOffset(offset + PAGE_SIZE)}
      >
        {t('common.next')}
      </Button>
    </div>
  );
}

const POD_TONES: Readonly<Record<string, Tone>> = {
  running: 'success',
  initializing: 'info',
  error: 'destructive',
  paused: 'warning',
};

function podColumns(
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

function PodAction({ pod, sandbox, onResume }: PodActionProps) {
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
