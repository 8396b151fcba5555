// All runners of the organisation as cards.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { Server } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { GradualList } from '@/components/ui/GradualList.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useRunnerStore, useRunners } from '@/lib/runners/runner-store.ts';
import { RunnerCard } from './RunnerCard.tsx';

export interface RunnersPanelProps {
  /**
   * Gets the whole runner rather than its id, because the edit dialog needs a copy to fall back
   * on.
   */
  onEdit: (runner: CachedRunner) => void;
  onGenerateToken: () => void;
  /**
   * Shows a spinner and sets `aria-busy`, but blocks nothing: a press in the meantime still
   * reaches `onGenerateToken`.
   */
  isGenerating: boolean;
  t: Translator;
}

export function RunnersPanel({ onEdit, onGenerateToken, isGenerating, t }: RunnersPanelProps) {
  // One dialog serves all the cards. `confirm` asks the question and resolves to the answer, and
  // `dialogProps` has to reach the `ConfirmDialog` below, or the question would have nowhere to
  // appear.
  const { confirm, dialogProps } = useConfirmDialog();
  const text = (key: string) => t(`settings.runnersSection.${key}`);
  // The error is the store's and not the panel's, so the settings tab can clear it too after a
  // save or a new token.
  const { error, clearError, deleteRunner } = useRunnerStore();

  // The order matters: nothing is sent until the user has agreed, and the old error goes only once
  // the deletion has succeeded.
  const askAndDelete = async (id: number) => {
    const confirmed = await confirm({
      variant: 'destructive',
      title: text('deleteDialog.title'),
      description: text('deleteDialog.description'),
      confirmText: text('deleteDialog.delete'),
      cancelText: text('deleteDialog.cancel'),
    });
    if (!confirmed) return;
    try {
      await deleteRunner(id);
      clearError();
    } catch (error) {
      // The card calls this without waiting for it, so an error that left this function would be
      // an unhandled rejection. The name `error` hides the store's `error` within this block.
      console.error('Failed to delete runner:', error);
    }
  };

  return (
    <Card
      flush
      title={text('title')}
      description={text('description')}
      actions={
        // It stays enabled: the dialog with the token gives the focus back to it.
        <Button type="button" variant="outline" size="sm" aria-busy={isGenerating} onClick={onGenerateToken}>
          {isGenerating && <Spinner size="sm" />}
          {text('generateToken')}
        </Button>
      }
    >
      {/* Below the header, whose button keeps its place: higher up, a toast would cover it. */}
      <Notice className="m-3" onDismiss={clearError}>
        {error}
      </Notice>
      <RunnerCards onEdit={onEdit} onDelete={askAndDelete} t={t} />
      <ConfirmDialog {...dialogProps} />
    </Card>
  );
}

interface RunnerCardsProps extends Pick<RunnersPanelProps, 'onEdit' | 't'> {
  onDelete: (id: number) => void;
}

/**
 * Runners that are there are shown in any case, so a later fetch that fails doesn't take the cards
 * away. Only an empty list needs explaining: there are none, they are still loading, or loading
 * failed.
 */
function RunnerCards({ onEdit, onDelete, t }: RunnerCardsProps): ReactNode {
  const runners = useRunners();
  const { fetched, failures, fetchRunners } = useRunnerStore();
  if (runners.length === 0) {
    // Has to come before the check for failures: a list that was fetched and is empty keeps its
    // empty state, even if a later attempt fails.
    if (fetched) {
      return (
        <EmptyState
          size="compact"
          icon={<Server strokeWidth={1.5} />}
          title={t('settings.runnersSection.noRunners')}
        />
      );
    }
    // Neither fetched nor failed means that the first answer is still to come. After a failure the
    // user can start the fetch again from the error state.
    if (!failures.list) return <SkeletonRows rows={3} rowClassName="h-16" className="px-2" />;
    return <ErrorState size="compact" what="runners" onRetry={() => void fetchRunners()} />;
  }
  return (
    <GradualList
      items={runners}
      row={(runner) => (
        <RunnerCard
          key={runner.id}
          runner={runner}
          onEdit={() => onEdit(runner)}
          onDelete={() => onDelete(runner.id)}
          t={t}
        />
      )}
    />
  );
}
