// The side panel of the loops: search, create, and an overview of their states.

import { Repeat } from 'lucide-react';
import { useCallback, useMemo, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { LongList } from '@/components/ui/LongList.tsx';
import { PanelTools } from '@/components/ui/PanelTools.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { usePathname, useRouter } from '@/lib/navigation/navigation.ts';
import { LoopCreateDialog } from './form/LoopCreateDialog.tsx';
import { LoopListItem } from './LoopListItem.tsx';
import { loopInPath, loopsMatching } from './loop-list.ts';
import { reloadLoops, useLoopList } from './use-loop-list.ts';

/**
 * Holds the search text because two children need it: `PanelTools` edits it and `LoopRows` filters
 * by it. Typing therefore renders both, while the list's own data stays inside `LoopRows`.
 */
export default function LoopsSidebarContent({ className }: { className?: string }) {
  const t = useTranslations();
  const [search, setSearch] = useState('');
  // Cleared in two ways: by the dialog through `onOpenChange`, and by `onCreated` after a loop was
  // made.
  const [creating, setCreating] = useState(false);

  return (
    <div className={cn('flex h-full flex-col', className)}>
      <PanelTools
        search={search}
        onSearchChange={setSearch}
        searchPlaceholder={t('loops.searchPlaceholder')}
        addLabel={t('loops.createLoop')}
        onAdd={() => setCreating(true)}
        onRefresh={reloadLoops}
      />
      <LoopRows search={search} />
      <LoopCreateDialog open={creating} onOpenChange={setCreating} onCreated={() => setCreating(false)} />
    </div>
  );
}

function LoopRows({ search }: { search: string }) {
  const t = useTranslations('loops');
  const router = useRouter();
  const { orgSlug, loops, isKnown, failure } = useLoopList();
  // Filters again only when the loops or the search text change, not when the user merely opens
  // another loop.
  const visible = useMemo(() => loopsMatching(loops, search), [loops, search]);
  // Taken from the address rather than from a click, so the marked row also follows navigation
  // that starts elsewhere. It is compared with each loop's slug below.
  const active = loopInPath(usePathname());
  // Keeps its identity between renders, which the memoised `LoopListItem` needs to skip unchanged
  // rows.
  const open = useCallback((slug: string) => router.push(`/${orgSlug}/loops/${slug}`), [router, orgSlug]);

  // Skeleton and error appear only while the list is unknown. Once it is known, a later failure
  // isn't shown here and the rows stay.
  if (!isKnown) {
    if (!failure) return <SkeletonRows withIcon rowClassName="h-14" className="flex-1 p-2" />;
    return (
      <ErrorState
        size="compact"
        className="flex-1"
        what="loops"
        description={failure}
        retryLabel={t('retry')}
        onRetry={reloadLoops}
      />
    );
  }
  // The count is that of the matches: with 12 loops of which 3 match, it says 3. With no rows, the
  // text depends on whether a search is active.
  return (
    <>
      <p className="shrink-0 px-4 pb-1 text-muted-foreground text-xs tabular-nums">
        {t('loopCount', { count: visible.length })}
      </p>
      {visible.length > 0 ? (
        <LongList
          className="min-h-0 flex-1 px-2 pb-2"
          items={visible}
          keyOf={(loop) => loop.slug}
          rowHeight={68}
          row={(loop) => <LoopListItem loop={loop} isActive={loop.slug === active} onClick={open} />}
        />
      ) : (
        <EmptyState
          size="compact"
          icon={<Repeat strokeWidth={1.5} />}
          title={t(search ? 'noMatch' : 'emptyState')}
        />
      )}
    </>
  );
}
