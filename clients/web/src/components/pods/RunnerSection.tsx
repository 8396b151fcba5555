// The organisation's runners, at the bottom of the side panel.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { ChevronDown, ChevronRight, Server } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { LongList } from '@/components/ui/LongList.tsx';
import { NotLoaded } from '@/components/ui/NotLoaded.tsx';
import { rowLook } from '@/components/ui/row-look.ts';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useRunnerStore } from '@/lib/runners/runner-store.ts';

export interface RunnerSectionProps {
  runners: readonly CachedRunner[];
  loading: boolean;
  /** Whether the list has been fetched at least once. */
  known: boolean;
  /** Whether the list could not be fetched. */
  failed: boolean;
  expanded: boolean;
  onToggle: () => void;
  currentOrgSlug: string;
  t: Translator;
}

/**
 * Any status other than `online` counts as offline. The number in the heading and the colour of
 * the dots both use this test, so they can't disagree.
 */
const isOnline = ({ status }: CachedRunner) => status === 'online';

/**
 * The heading is there in every state, while the list is mounted only when expanded. The number of
 * runners online waits for `known`: before the first fetch the few runners heard of through events
 * would give too low a number. Of three runners with two online it shows 2.
 */
export function RunnerSection({
  runners,
  loading,
  known,
  failed,
  expanded,
  onToggle,
  currentOrgSlug,
  t,
}: RunnerSectionProps) {
  const Chevron = expanded ? ChevronDown : ChevronRight;
  return (
    <section className="shrink-0 border-t p-2">
      <button type="button" aria-expanded={expanded} onClick={onToggle} className={cn(rowLook, 'w-full')}>
        <Server />
        <span className="min-w-0 flex-1 truncate font-medium">
          {t('workspace.runners.title')}{' '}
          {known && (
            <span className="font-normal text-muted-foreground">
              ({runners.filter(isOnline).length} {t('workspace.runners.online')})
            </span>
          )}
        </span>
        <Chevron />
      </button>
      {expanded && (
        <RunnerList
          runners={runners}
          loading={loading}
          known={known}
          failed={failed}
          currentOrgSlug={currentOrgSlug}
          t={t}
        />
      )}
    </section>
  );
}

/**
 * Goes through the cases from least to most known: placeholder, failure, no runners, list. The
 * order matters, since an empty array may mean that nothing has been fetched yet, that the fetch
 * failed, or that there are no runners.
 */
function RunnerList({
  runners,
  loading,
  known,
  failed,
  currentOrgSlug,
  t,
}: Omit<RunnerSectionProps, 'expanded' | 'onToggle'>) {
  const router = useRouter();
  // Known runners stay while they are fetched again. Before the first reply, some may be known from events.
  if ((runners.length === 0 && loading) || !(known || failed)) {
    // As high as the real rows, so the section doesn't shift much when they arrive.
    return <SkeletonRows rows={4} withIcon rowClassName="h-7" />;
  }
  // After a first successful fetch, a later failure leaves the runners in place and isn't
  // mentioned here. If nothing has ever been fetched, runners known from events are not enough:
  // showing them alone would pass for the full list.
  if (failed && (runners.length === 0 || !known)) {
    // The store is read at the moment of the click, without subscribing, because only its action
    // is needed. The runners themselves come through the props.
    return <NotLoaded onRetry={() => void useRunnerStore.getState().fetchRunners()} className="px-2" />;
  }
  // Reached only when the list is known, not loading and not failed, so the empty array really
  // means that there are no runners.
  if (runners.length === 0) {
    return (
      <p className="flex h-7 items-center px-2 text-muted-foreground text-xs">
        {t('workspace.runners.noRunners')}
      </p>
    );
  }
  // `rowHeight` is the `h-7` of the button in pixels, 7 × 4 = 28, and the two have to change
  // together. The box is at most 128 pixels high, so a little over four and a half rows fit (128 /
  // 28 ≈ 4.6) and the cut row hints at more below.
  return (
    <LongList
      className="max-h-32"
      items={runners}
      keyOf={(runner) => runner.id}
      rowHeight={28}
      row={(runner) => (
        <button
          type="button"
          onClick={() => router.push(`/${currentOrgSlug}/infra?tab=runners&id=${runner.id}`)}
          className={cn(rowLook, 'h-7 w-full')}
        >
          <span className="flex w-4 shrink-0 justify-center">
            <span
              role="img"
              aria-label={runner.status}
              title={runner.status}
              className={cn(
                'size-2 rounded-full',
                isOnline(runner) ? 'bg-success' : 'bg-muted-foreground/50',
              )}
            />
          </span>
          <span className="min-w-0 flex-1 truncate" title={runner.node_id}>
            {runner.node_id}
          </span>
          <span className="shrink-0 text-muted-foreground text-xs tabular-nums">
            {runner.current_pods}/{runner.max_concurrent_pods}
          </span>
        </button>
      )}
    />
  );
}
