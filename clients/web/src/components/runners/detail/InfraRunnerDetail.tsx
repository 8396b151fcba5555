// The detail view of a runner: its facts, its pods, and the actions of an admin.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { Pencil, Power, PowerOff, RefreshCw, Server, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { MissingRecord } from '@/components/ui/MissingRecord.tsx';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useLocalNodeId } from '@/lib/runners/local-runner-onboarding.ts';
import { runnerName } from '@/lib/runners/runner-status.ts';
import { EditRunnerDialog } from '../settings/EditRunnerDialog.tsx';
import { ThisMachineTag } from '../ThisMachineTag.tsx';
import { RunnerOverviewTab } from './RunnerOverviewTab.tsx';
import { RunnerPodsTab } from './RunnerPodsTab.tsx';
import { statusIcon } from './runner-status-icon.tsx';
import { useRunnerDetail } from './use-runner-detail.ts';
import { useRunnerPods } from './use-runner-pods.ts';

/**
 * Turns the load state of one runner into a page: a spinner, an error with a retry, a note that
 * the runner is missing, or the header with its tabs. `useRunnerDetail` supplies that state and
 * the actions behind the buttons, while this component adds the open tab and the edit dialog. The
 * early returns rule out one state after the other, so the page at the end can rely on a loaded
 * runner. Each value here is a tab's id and also the end of its translation key, and needs a
 * matching `TabsContent` below.
 */
const TABS = ['overview', 'pods'] as const;

export interface InfraRunnerDetailProps {
  runnerId: number;
  /**
   * Used by the view of a missing runner; the delete button doesn't call it.
   */
  onBack: () => void;
}

/** Give it the runner's id as its key: its state belongs to one runner. */
export function InfraRunnerDetail({ runnerId, onBack }: InfraRunnerDetailProps) {
  const t = useTranslations();
  const detail = useRunnerDetail(t, runnerId);
  const [tab, setTab] = useState<string>('overview');
  // Holds the runner as it was when the edit button was clicked, so a refresh in the meantime
  // doesn't swap the record under the open dialog. Undefined means that the dialog is closed.
  const [editing, setEditing] = useState<CachedRunner>();
  const localNodeId = useLocalNodeId();
  const { state, loadRunner } = detail;
  // The pods hook needs its argument before the load state is checked, so the runner is undefined
  // until it is loaded.
  const runner = state.kind === 'loaded' ? state.runner : undefined;
  // Called ahead of the early returns because it is a hook. The last argument is true only while
  // the pods tab is open.
  const pods = useRunnerPods(t, runner, tab === 'pods');

  // A runner that is being deleted can go missing before the deletion is over. The spinner bridges
  // that time, so the user doesn't see their own deletion reported as a runner that wasn't found.
  if (state.kind === 'loading' || (state.kind === 'missing' && detail.deleting))
    return <CenteredSpinner className="h-60" />;
  if (state.kind === 'failed') {
    return <ErrorState size="full" what="runner" description={state.reason} onRetry={loadRunner} />;
  }
  // Both checks are needed for the types: the first makes `runner` defined, the second leaves
  // `loaded` as the only state, which the overview tab needs for its relay connections and latest
  // version.
  if (!runner || state.kind === 'missing') {
    return (
      <MissingRecord
        icon={Server}
        title={t('runners.detail.notFound')}
        backText={t('common.back')}
        onBack={onBack}
      />
    );
  }
  // The edit dialog is mounted only while a runner is being edited, so it starts afresh each time.
  // Its save ignores the runner it is given, because `detail` already belongs to this one. Both
  // dialogs stand outside the tabs and so don't depend on which tab is open.
  return (
    <>
      <PageHeader
        before={<Server className="size-5 text-muted-foreground" />}
        title={runnerName(runner)}
        after={runner.node_id === localNodeId && <ThisMachineTag />}
        description={
          <span className="flex items-center gap-1.5">
            {statusIcon(runner.status)}
            <span className="first-letter:uppercase">{runner.status || t('common.unknown')}</span>
            {!runner.is_enabled && <span className="text-destructive">({t('runners.detail.disabled')})</span>}
          </span>
        }
        actions={
          <>
            <Button variant="outline" size="sm" disabled={detail.refreshing} onClick={detail.handleRefresh}>
              <RefreshCw className={cn(detail.refreshing && 'animate-spin')} />
              {t('common.refresh')}
            </Button>
            <Button variant="outline" size="sm" onClick={() => setEditing(runner)}>
              <Pencil />
              {t('common.edit')}
            </Button>
            <Button
              size="sm"
              variant={runner.is_enabled ? 'outline' : 'default'}
              loading={detail.toggling}
              onClick={detail.handleToggleEnabled}
            >
              {!detail.toggling && (runner.is_enabled ? <PowerOff /> : <Power />)}
              {t(runner.is_enabled ? 'runners.detail.disable' : 'runners.detail.enable')}
            </Button>
            <Button variant="destructive" size="sm" loading={detail.deleting} onClick={detail.handleDelete}>
              {!detail.deleting && <Trash2 />}
              {t('common.delete')}
            </Button>
          </>
        }
      />
      <Tabs value={tab} onValueChange={setTab} className="mt-4">
        <TabsList>
          {TABS.map((each) => (
            <TabsTrigger key={each} value={each}>
              {t(`runners.detail.tabs.${each}`)}
            </TabsTrigger>
          ))}
        </TabsList>
        <TabsContent value="overview" className="@container mt-4">
          <RunnerOverviewTab
            runner={runner}
            relayConnections={state.relayConnections}
            latestRunnerVersion={state.latestRunnerVersion}
            onUpgraded={loadRunner}
          />
        </TabsContent>
        <TabsContent value="pods" className="mt-4">
          <RunnerPodsTab runner={runner} pods={pods} />
        </TabsContent>
      </Tabs>
      {editing && (
        <EditRunnerDialog
          runner={editing}
          onClose={() => setEditing(undefined)}
          onSave={(_, change) => detail.saveChange(change)}
          t={t}
        />
      )}
      <ConfirmDialog {...detail.deleteDialog} />
    </>
  );
}
