// Shown in a pane while its pod starts, and when it has ended in order.
import { CircleCheck, Clock, LoaderCircle } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { Progress } from '@/components/ui/Progress.tsx';
import type { PodInitProgress } from '@/lib/pods/pod-store.ts';
import { formatElapsed, useElapsedSeconds } from './elapsed-time.ts';
import { PaneStateMessage } from './PaneStateMessage.tsx';
import { hasEnded } from './use-pod-status.ts';

/**
 * Draws the wait for a pod from its status, the progress of its start and a count of seconds.
 * Progress, where there is some, supplies the title and a bar; otherwise the bare status is shown.
 * The limit here, in seconds, decides when the wait counts as slow, which adds a warning and lets
 * the user close the pane.
 */
const SLOW_INIT_THRESHOLD_SEC = 120;

export interface PaneLoadingStateProps {
  podStatus: string;
  initProgress?: PodInitProgress;
  onClose?: () => void;
}

/**
 * The progress stays inside "start", so that the name initProgress is free for the value that is
 * checked against the status below.
 */
export function PaneLoadingState({ podStatus, onClose, ...start }: PaneLoadingStateProps) {
  const elapsed = useElapsedSeconds();
  const isCompleted = podStatus === 'completed';
  /** The progress of its start is outdated once the pod has ended. */
  const initProgress = hasEnded({ podStatus }) ? undefined : start.initProgress;
  // At 119 seconds a start is not slow yet, at 120 it is. A completed pod never is, however long
  // its pane stays open.
  const isSlow = !isCompleted && elapsed >= SLOW_INIT_THRESHOLD_SEC;
  // During an ordinary start onClose is held back, even if the caller gave one. The status
  // "unknown" offers it at once.
  const mayClose = podStatus === 'unknown' || isCompleted || isSlow;
  return (
    <PaneStateMessage
      icon={
        isCompleted ? (
          <CircleCheck className="text-success" />
        ) : (
          <LoaderCircle className="animate-spin text-muted-foreground" />
        )
      }
      title={isCompleted ? 'Pod completed' : initProgress?.message || 'Waiting for Pod to be ready...'}
      onClose={mayClose ? onClose : undefined}
      isCloseRed
    >
      {initProgress ? (
        <div className="flex w-64 max-w-full flex-col gap-2">
          <Progress value={initProgress.progress} aria-label={initProgress.phase} />
          <p className="text-muted-foreground text-xs tabular-nums">
            {initProgress.phase} - {initProgress.progress}%
          </p>
        </div>
      ) : (
        <p className="text-muted-foreground text-xs">
          Status: <span className={cn(isCompleted ? 'text-success' : 'text-warning')}>{podStatus}</span>
        </p>
      )}
      {!isCompleted && (
        <p className="flex items-center gap-1.5 text-muted-foreground text-xs tabular-nums">
          <Clock className="size-3.5" />
          {formatElapsed(elapsed)}
        </p>
      )}
      {isSlow && (
        <p className="max-w-md text-warning text-xs">
          Taking longer than expected. The runner may be cloning a large repository or experiencing
          connectivity issues.
        </p>
      )}
    </PaneStateMessage>
  );
}
