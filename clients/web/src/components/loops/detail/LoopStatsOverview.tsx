// The statistics of a loop's runs.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import type { ReactNode } from 'react';
import { Card } from '@/components/ui/Card.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { formatDuration } from '@/lib/time/duration-text.ts';
import { TONES, type Tone } from '@/theme/tones.ts';
import { successRate } from '../loop-looks.ts';

/**
 * Sums up a loop's runs in a card: three figures at the top, and below them a count for each of
 * some states. The numbers come from the loop's record, and none is counted from the list of
 * loaded runs. The rows of the breakdown are data, each with a translation key, a tone for its dot
 * and a function that reads its count, and LoopStatsOverview maps over them. A count that is
 * absent from the record is shown as 0.
 */
const BREAKDOWN_ROWS: readonly {
  label: string;
  tone: Tone;
  count: (loop: CachedLoop) => number | undefined;
}[] = [
  { label: 'statusCompleted', tone: 'success', count: (loop) => loop.successful_runs },
  { label: 'statusRunning', tone: 'warning', count: (loop) => loop.active_run_count },
  { label: 'statusFailed', tone: 'destructive', count: (loop) => loop.failed_runs },
];

export function LoopStatsOverview({ loop }: { loop: CachedLoop }) {
  const t = useTranslations('loops');
  // Undefined means that there is no rate, and the percentage is left out. The check is against
  // undefined because a rate of 0 is a real result and has to appear as 0%.
  const rate = successRate(loop);
  // Rounded before it is compared with 0: an average of 0.4 seconds becomes 0 and is shown as '—',
  // like a missing one, while 0.5 becomes 1.
  const average = Math.round(loop.avg_duration_sec ?? 0);
  return (
    <Card title={t('overviewTitle')}>
      <dl className="grid grid-cols-3 gap-3">
        <Figure label={t('totalRuns')}>{loop.total_runs}</Figure>
        <Figure label={t('success')}>
          {loop.successful_runs}
          {rate !== undefined && (
            <span className="font-normal text-muted-foreground text-xs"> · {rate}%</span>
          )}
        </Figure>
        <Figure label={t('avgDuration')}>{average > 0 ? formatDuration(average) : '—'}</Figure>
      </dl>
      <dl className="mt-3 flex flex-col border-t pt-2">
        {BREAKDOWN_ROWS.map(({ label, tone, count }) => (
          <div key={label} className="flex h-7 items-center gap-2">
            <dt className="flex flex-1 items-center gap-2">
              <span className={cn('size-2 rounded-full', TONES[tone].dotColor)} />
              {t(label)}
            </dt>
            <dd className="tabular-nums">{count(loop) ?? 0}</dd>
          </div>
        ))}
      </dl>
    </Card>
  );
}

/**
 * Label and value are pushed to opposite ends, so the values stay level when one label wraps.
 */
function Figure({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex min-w-0 flex-col justify-between">
      <dt className="break-words text-muted-foreground text-xs">{label}</dt>
      <dd className="truncate font-semibold text-base tabular-nums">{children}</dd>
    </div>
  );
}
