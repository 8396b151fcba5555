// A run of a loop: its state, its result and a link to its pod.
import type { CachedLoopRun } from '@corvantile/state/loop/loop-records.ts';
import { memo } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { formatDuration } from '@/lib/time/duration-text.ts';
import { TONES, type Tone } from '@/theme/tones.ts';
import { isUnderWay, promptGlimpse, runStatusKey, runTone, triggerKey } from '../loop-looks.ts';

/**
 * Draws one run as a card whose colours, texts and buttons follow from the run's record. The
 * status is turned into a tone once, and the tone picks the border, the dot and the text colour.
 * RunPlace and RunOutcome fill the middle and get their text colour from the card. Cancelling
 * needs a callback and a run that is under way, and the link to the pod needs a callback and a pod
 * key. The card is wrapped in `memo`, so it skips a render only as long as the parent passes the
 * same run and the same callbacks.
 */
export interface LoopRunCardProps {
  run: CachedLoopRun;
  onOpen?: (run: CachedLoopRun) => void;
  onCancel?: (runId: number) => void;
}

/** Runs that are under way or need attention are highlighted. */
const CARD_LOOKS: Partial<Record<Tone, string>> = {
  info: 'border-info/40 bg-info/10 text-info',
  warning: 'border-warning/40 bg-warning/10 text-warning',
  destructive: 'border-(--destructive)/40',
};

/** Which parts are shown depends on the width of the list, through container queries. */
export const LoopRunCard = memo(({ run, onOpen, onCancel }: LoopRunCardProps) => {
  const t = useTranslations();
  const tone = runTone(run.status);
  // On a tinted card the texts inherit the colour of the tone from CARD_LOOKS, which the muted
  // class would override. A destructive card only has a coloured border, so it doesn't count as
  // tinted and keeps its muted texts.
  const isTinted = tone === 'info' || tone === 'warning';
  const mutedText = isTinted ? '' : 'text-muted-foreground';
  // In the second line a duration of 0 or none drops out together with its separator. The cancel
  // button sets `text-foreground` so as not to take on the colour of a tinted card.
  return (
    <article
      aria-label={`#${run.run_number}`}
      className={cn(
        'flex min-h-14 flex-wrap items-center gap-x-3 gap-y-1 rounded-md border px-3 py-2',
        CARD_LOOKS[tone],
      )}
    >
      <span className={cn('size-2 shrink-0 rounded-full', TONES[tone].dotColor)} />
      <div className="min-w-0 flex-1 @3xl:w-44 @3xl:flex-none">
        <p
          className={cn(
            'truncate font-medium tabular-nums',
            tone === 'destructive' && 'text-destructive',
            run.status === 'skipped' && 'text-muted-foreground',
          )}
        >
          #{run.run_number} · {t(runStatusKey(run.status))}
        </p>
        <p className={cn('truncate text-xs tabular-nums', mutedText)}>
          <RelativeTime time={run.started_at} missing="—" />
          {run.duration_sec ? ` · ${formatDuration(run.duration_sec)}` : ''} ·{' '}
          {t(triggerKey(run.trigger_type))}
        </p>
      </div>
      <RunPlace run={run} className={mutedText} />
      <RunOutcome run={run} className={mutedText} />
      <div className="flex shrink-0 gap-2">
        {onCancel && isUnderWay(run.status) && (
          <Button variant="outline" size="sm" className="text-foreground" onClick={() => onCancel(run.id)}>
            {t('common.cancel')}
          </Button>
        )}
        {onOpen && run.pod_key && (
          <Button variant="ghost" size="sm" onClick={() => onOpen(run)}>
            {t('loops.openRun')} →
          </Button>
        )}
      </div>
    </article>
  );
});

interface RunPartProps {
  run: CachedLoopRun;
  /**
   * The muted text colour, or an empty string on a tinted card, where the colour is inherited.
   */
  className: string;
}

function RunPlace({ run, className }: RunPartProps) {
  // The column has a fixed width and shows '—' without a pod, so that the columns of neighbouring
  // cards stay in line. The controller key is looked at only when there is a pod key.
  return (
    <div className={cn('@2xl:block hidden w-24 shrink-0 text-xs', className)}>
      {run.pod_key ? (
        <>
          <p className="truncate font-mono" title={run.pod_key}>
            {run.pod_key}
          </p>
          <p>{run.autopilot_controller_key ? 'autopilot' : 'pod'}</p>
        </>
      ) : (
        '—'
      )}
    </div>
  );
}

/** Below the rest, with the whole width of the card, until there is room beside it. */
function RunOutcome({ run, className }: RunPartProps) {
  const t = useTranslations('loops');
  // Uses `||` and not `??`, so that an empty string falls through as well: with a summary of ''
  // and the error message 'timeout', the card shows 'timeout'. When a run has both, the summary
  // wins.
  const outcome = run.exit_summary || run.error_message || t('noArtifact');
  return (
    <div
      className={cn(
        'order-last @3xl:order-none @sm:block hidden min-w-0 @3xl:flex-1 basis-full @3xl:pl-0 pl-5 text-xs',
        className,
      )}
    >
      <p className="line-clamp-4 break-words" title={outcome}>
        {outcome}
      </p>
      {run.resolved_prompt && (
        <p className="truncate font-mono" title={run.resolved_prompt}>
          {promptGlimpse(run.resolved_prompt)}
        </p>
      )}
    </div>
  );
}
