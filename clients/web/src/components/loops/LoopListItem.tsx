// A loop in the side panel: its state, its trigger and the results of its runs.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import { Bot, Clock, Repeat, Zap } from 'lucide-react';
import { memo } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { chosenRowLook, rowLook } from '@/components/ui/row-look.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { LoopDot } from './LoopDot.tsx';
import { successRate } from './loop-looks.ts';

export interface LoopListItemProps {
  loop: CachedLoop;
  /**
   * Gets the slug as an argument, so the list can hand one and the same function to all its rows.
   */
  onClick: (slug: string) => void;
  isActive: boolean;
}

/**
 * Shared by both lines of small facts, so that their height and icon size stay equal.
 */
const factsLook =
  'flex h-4.5 items-center gap-1 font-normal text-muted-foreground text-xs [&>svg]:size-3 [&>svg]:shrink-0';
/**
 * One constant element serves both lines. It is hidden from screen readers, which would otherwise
 * read out the bar.
 */
const separator = (
  <span aria-hidden="true" className="px-0.5 opacity-40">
    |
  </span>
);

/**
 * `memo` skips a row whose props are unchanged by identity. It depends on the parent passing a
 * stable `onClick`; an inline function there would render each row again whenever the list
 * renders.
 */
export const LoopListItem = memo(({ loop, onClick, isActive }: LoopListItemProps) => {
  const t = useTranslations('loops');
  // May be undefined, and then the separator and the percentage are both left out. The check is
  // against undefined, so a rate of 0 still appears as "0%". The rate shows only beside a last run
  // time.
  const rate = successRate(loop);
  // Any mode other than `autopilot` gets the icon and text of the direct mode.
  const isAutopilot = loop.execution_mode === 'autopilot';
  return (
    <button
      type="button"
      aria-current={isActive || undefined}
      onClick={() => onClick(loop.slug)}
      className={cn(rowLook, 'h-auto w-full items-start py-1.5', isActive && chosenRowLook)}
    >
      <span className="flex h-5 w-4 shrink-0 items-center justify-center">
        <LoopDot loop={loop} />
      </span>
      <span className="min-w-0 flex-1">
        <span className="block truncate" title={loop.name}>
          {loop.name}
        </span>
        <span className={factsLook}>
          {loop.cron_expression ? (
            <>
              <Clock />
              <span className="truncate font-mono" title={loop.cron_expression}>
                {loop.cron_expression}
              </span>
            </>
          ) : (
            <>
              <Repeat />
              {t('onDemand')}
            </>
          )}
          {separator}
          {isAutopilot ? <Bot /> : <Zap />}
          {t(isAutopilot ? 'modeAutoShort' : 'modeDirect')}
        </span>
        {loop.last_run_at && (
          <span className={cn(factsLook, 'tabular-nums')}>
            <Clock />
            <RelativeTime time={loop.last_run_at} />
            {rate !== undefined && (
              <>
                {separator}
                {rate}%
              </>
            )}
          </span>
        )}
      </span>
    </button>
  );
});
