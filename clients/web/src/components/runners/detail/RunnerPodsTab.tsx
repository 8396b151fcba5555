// The pods that ran on a runner; those that have ended can be resumed.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { FolderSync, RefreshCw } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { DataTable } from '@/components/ui/DataTable.tsx';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import { useEnabledFocus } from '@/components/ui/use-enabled-focus.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { PodAction } from './PodAction.tsx';
import { podColumns } from './pod-columns.tsx';
import { ResumeDialog } from './ResumeDialog.tsx';
import { canResume, PAGE_SIZE } from './runner-pods.ts';
import type { RunnerPods } from './use-runner-pods.ts';

/**
 * Shows one page of a runner's pods with a status filter, refresh buttons, paging and a dialog for
 * resuming. The filter, offset, rows and sandbox states live in the object made by useRunnerPods:
 * controls call its functions, and the result comes back through the props. Only the pod chosen
 * for resuming is local state, which a row's action sets, the dialog receives and closing clears.
 */
const STATUS_OPTIONS = [
  ['', 'runners.detail.allStatus'],
  ['running', 'pods.status.running'],
  ['terminated', 'pods.status.terminated'],
  ['error', 'pods.status.error'],
] as const;

/**
 * Sandboxes can be queried only while the runner is online; the button is disabled otherwise, and
 * refreshSandboxes checks the same condition again.
 */
export function RunnerPodsTab({ runner, pods }: { runner: CachedRunner; pods: RunnerPods }) {
  const t = useTranslations();
  // Undefined while no pod is chosen. The pod's key is also the React key of ResumeDialog, so
  // choosing another pod mounts a new dialog and no state of the former one carries over.
  const [resuming, setResuming] = useState<CachedPod>();
  const { page, failure, loading, sandboxes } = pods;
  // The actions column appears only if some pod on this page was already resumed or can be resumed
  // now. The sandbox map is empty until the user queries it, so before that canResume is false for
  // each pod and only resumed ones bring the column.
  const hasActions = page?.pods.some(
    (pod) => pod.resumed_by_pod_key || canResume(pod, sandboxes.get(pod.pod_key)),
  );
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
        size="tall"
        empty={t('runners.detail.noPods')}
        error={
          failure === undefined ? undefined : { what: 'pods', description: failure, onRetry: pods.loadPods }
        }
        columns={podColumns(t, sandboxes)}
        actionsLabel={t('runners.detail.actions')}
        actions={
          hasActions
            ? (pod) => <PodAction pod={pod} sandbox={sandboxes.get(pod.pod_key)} onResume={setResuming} />
            : undefined
        }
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
  const buttons = useRef<HTMLDivElement>(null);
  // Stays above the early return, because React needs the same hooks in the same order on each
  // render. The ref is null while no paging row is shown.
  useEnabledFocus(buttons);
  // A total of 20 fits on one page and shows no paging; 21 does.
  if (!page || page.total <= PAGE_SIZE) return null;
  // The offset is that of the loaded page, not the one asked for, since loadPage may have fallen
  // back to an earlier page. With offset 40 of 45, the text says 41 to 45, Next is disabled
  // because 60 >= 45, and Previous goes to 20.
  const { offset, total } = page;
  return (
    <div ref={buttons} className="flex items-center gap-2">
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
