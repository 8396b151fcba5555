// The pods that ran on a runner, and the way to go on where one of them stopped.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { Check, FolderSync, GitBranch, RefreshCw, RotateCcw, Ticket, X } from 'lucide-react';
import { useState } from 'react';
import { AgentStatusBadge } from '@/components/ui/AgentStatusBadge.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';
import type { Tone } from '@/theme/tones.ts';
import { type Column, PlainTable } from './PlainTable.tsx';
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
      {!page ? (
        failure ? (
          <ErrorState title="The pods could not be loaded" description={failure} onRetry={pods.loadPods} />
        ) : (
          <SkeletonRows rowClassName="h-11" className="rounded-md border p-2" />
        )
      ) : (
        <>
          <div className="overflow-hidden rounded-md border">
            <PlainTable
              rows={page.pods}
              keyOf={(pod) => pod.pod_key}
              empty={t('runners.detail.noPods')}
              columns={podColumns(t, sandboxes, setResuming)}
            />
          </div>
          <Paging pods={pods} />
        </>
      )}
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
  onResume: (pod: CachedPod) => void,
): Column<CachedPod>[] {
  const text = (key: string) => t(`runners.detail.${key}`);
  return [
    { title: text('podKey'), cell: (pod) => pod.pod_key, className: 'font-mono text-sm' },
    {
      title: text('status'),
      cell: ({ status }) => <StateTag tone={POD_TONES[status]}>{status || t('common.unknown')}</StateTag>,
    },
    {
      title: 'Agent Status',
      cell: (pod) => <AgentStatusBadge agentStatus={pod.agent_status ?? ''} podStatus={pod.status} />,
    },
    {
      title: text('sandbox'),
      cell: (pod) => <SandboxCell pod={pod} sandbox={sandboxes.get(pod.pod_key)} t={t} />,
    },
    {
      title: text('branch'),
      cell: ({ branch_name }) =>
        branch_name ? (
          <span className="flex items-center gap-1.5">
            <GitBranch className="size-3.5 shrink-0 text-muted-foreground" />
            {branch_name}
          </span>
        ) : (
          '-'
        ),
    },
    { title: text('ticket'), cell: ({ ticket }) => <TicketCell ticket={ticket} /> },
    {
      title: text('createdAt'),
      cell: ({ created_at }) => <RelativeTime time={created_at} format="words" missing="-" />,
    },
    {
      title: text('actions'),
      className: 'text-right',
      cell: (pod) => {
        const next = pod.resumed_by_pod_key;
        if (next)
          return (
            <span className="whitespace-nowrap text-muted-foreground text-xs" title={next}>
              {t('runners.detail.alreadyResumedBadge', { podKey: getShortPodKey(next) })}
            </span>
          );
        if (!canResume(pod, sandboxes.get(pod.pod_key))) return null;
        return (
          <Tooltip content={text('resumeTooltip')}>
            <Button type="button" variant="outline" size="sm" onClick={() => onResume(pod)}>
              <RotateCcw />
              {text('resume')}
            </Button>
          </Tooltip>
        );
      },
    },
  ];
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
