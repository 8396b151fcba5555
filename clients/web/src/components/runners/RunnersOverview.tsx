// Totals over all runners: how many are online, and their load.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { Progress } from '@/components/ui/Progress.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { runnerFigures } from './runner-list.ts';

export interface RunnersOverviewProps {
  /**
   * All runners should be passed, not a filtered list, because the totals are taken from exactly
   * these.
   */
  runners: readonly CachedRunner[];
  /** Until then, an empty list doesn't mean that there are no runners. */
  isKnown: boolean;
}

export function RunnersOverview({ runners, isKnown }: RunnersOverviewProps) {
  const t = useTranslations('runners.overview');
  // A placeholder instead of zeros while the list isn't known; its fixed height holds the room for
  // the box.
  if (!isKnown) return <Skeleton className="mx-2 h-[46px]" />;
  // With 3 pods and a capacity of 8 the text reads "3/8 pods" and the bar gets 3 of 8. With no
  // capacity the bar is left out, since a share of zero can't be drawn.
  const { online, pods, capacity } = runnerFigures(runners);
  return (
    <section aria-label={t('title')} className="mx-2 rounded-md border px-3 py-2 text-xs">
      <p className="flex items-center gap-3 tabular-nums">
        <span className="flex-1 font-medium">{t('title')}</span>
        <span className="text-muted-foreground">
          {online} {t('online')}
        </span>
        <span className="text-muted-foreground">
          {pods}/{capacity} pods
        </span>
      </p>
      {capacity > 0 && (
        <Progress value={pods} max={capacity} aria-label={`${pods}/${capacity} pods`} className="mt-2 h-1" />
      )}
    </section>
  );
}
