// The detail page of a loop: its runs, its settings and its actions.
import type { CachedLoop } from '@corvantile/state/loop/loop-records.ts';
import { Repeat } from 'lucide-react';
import { useRef, useState } from 'react';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { MissingRecord } from '@/components/ui/MissingRecord.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { wrappingStripLook } from '@/components/ui/segment-look.ts';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useLoopStore } from '@/lib/loops/loop-store.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { LoopCreateDialog } from '../form/LoopCreateDialog.tsx';
import { reloadLoops } from '../use-loop-list.ts';
import { LoopConfigSection } from './LoopConfigSection.tsx';
import { LoopHeader } from './LoopHeader.tsx';
import { LoopPromptPreview } from './LoopPromptPreview.tsx';
import { LoopRuns } from './LoopRuns.tsx';
import { LoopStatsOverview } from './LoopStatsOverview.tsx';
import { useLoopActions } from './use-loop-actions.ts';
import { type OpenLoop, openLoop, useOpenLoop } from './use-open-loop.ts';

/**
 * Shows the loop that belongs to a slug, or a spinner, an error or a page for a missing loop while
 * there is none to show. LoopDetailPane holds what has to outlast the loaded view: the actions,
 * the chosen tab and the loop being edited. The result of useOpenLoop decides between LoadedLoop
 * and NoLoop. The edit dialog is a sibling of both, so it stays mounted when the view behind it
 * changes. The entries of this list serve as tab values and as the ends of translation keys, and
 * each needs a TabsContent with the same value.
 */
const TABS = ['runs', 'prompt', 'autopilot'] as const;

export interface LoopDetailPaneProps {
  slug: string;
  orgSlug: string;
}

/** The chosen tab stays when the user opens another loop. */
export function LoopDetailPane({ slug, orgSlug }: LoopDetailPaneProps) {
  const open = useOpenLoop(slug);
  // Here and not in the header, since a deletion navigates on after the header is gone.
  const actions = useLoopActions(slug, orgSlug);
  const [tab, setTab] = useState<string>('runs');
  /** The loop as it was when the dialog opened. The dialog stays open if a colleague deletes the loop meanwhile. */
  const [editing, setEditing] = useState<CachedLoop>();

  // The dialog is open only while the loop being edited is the one in the address. If `editing`
  // holds loop `a` and the slug changes to `b`, the comparison turns false and the dialog closes
  // without a reset. With nothing in `editing` it's false too.
  return (
    <>
      {open.kind === 'loaded' ? (
        <LoadedLoop
          loop={open.loop}
          orgSlug={orgSlug}
          actions={actions}
          onEdit={() => setEditing(open.loop)}
          tab={tab}
          onTabChange={setTab}
        />
      ) : (
        <NoLoop open={open} slug={slug} orgSlug={orgSlug} />
      )}
      <LoopCreateDialog
        open={editing?.slug === slug}
        onOpenChange={() => {
          // The dialog is opened from outside, by setting `editing`, so a change reported here is
          // taken as closing and its argument is ignored. The fetch runs in the background and
          // doesn't hold up the closing.
          setEditing(undefined);
          // No event tells of a deletion.
          void useLoopStore.getState().fetchLoop(slug, { silent: true });
        }}
        onCreated={() => setEditing(undefined)}
        editLoop={editing}
      />
    </>
  );
}

interface NoLoopProps extends LoopDetailPaneProps {
  /**
   * Without 'loaded', the switch in NoLoop covers each kind that is left, and `reason` can be read
   * in the failed case.
   */
  open: Exclude<OpenLoop, { kind: 'loaded' }>;
}

function NoLoop({ open, slug, orgSlug }: NoLoopProps) {
  const t = useTranslations();
  const router = useRouter();
  switch (open.kind) {
    case 'loading':
      return <CenteredSpinner />;
    case 'failed':
      return (
        <ErrorState
          size="full"
          what="loop"
          description={open.reason}
          retryLabel={t('loops.retry')}
          onRetry={() => {
            // Both the single loop and the list are asked for again, since useOpenLoop takes the
            // record from either one. Whichever brings it first ends the error state.
            openLoop(slug);
            void reloadLoops();
          }}
        />
      );
    case 'missing':
      return (
        <MissingRecord
          icon={Repeat}
          title={t('loops.missing')}
          backText={t('loops.back')}
          onBack={() => router.push(`/${orgSlug}/loops`)}
        />
      );
  }
}

interface LoadedLoopProps {
  loop: CachedLoop;
  orgSlug: string;
  /**
   * Derived from the hook, so that an action added to useLoopActions can be used here without a
   * second declaration.
   */
  actions: ReturnType<typeof useLoopActions>;
  /**
   * Used by the header and by the prompt preview. It takes no loop, as the caller has already
   * bound the one that is shown.
   */
  onEdit: () => void;
  tab: string;
  onTabChange: (tab: string) => void;
}

function LoadedLoop({ loop, orgSlug, actions, onEdit, tab, onTabChange }: LoadedLoopProps) {
  const t = useTranslations('loops');
  // The element that scrolls the whole page. LoopRuns passes it on to its long list, which has no
  // scroll box of its own.
  const page = useRef<HTMLDivElement>(null);

  // The `key` on LoopRuns makes React mount it anew for each slug, so a list opened in full for
  // one loop starts short again for the next. The tab isn't reset by this, as its value comes from
  // above. ConfirmDialog has to be rendered here, since `actions.remove` waits for its answer.
  return (
    <div
      ref={page}
      className="h-full overflow-y-auto py-4 pr-1.5 pl-4 [scrollbar-gutter:stable] in-[.platform-mac]:pr-4"
    >
      <LoopHeader
        loop={loop}
        triggering={actions.triggering}
        onTrigger={actions.runNow}
        onEdit={onEdit}
        onEnable={() => actions.setEnabled(true)}
        onDisable={() => actions.setEnabled(false)}
        onDelete={() => actions.remove(loop)}
      />
      <Tabs value={tab} onValueChange={onTabChange} className="mt-4">
        <TabsList className={wrappingStripLook}>
          {TABS.map((each) => (
            <TabsTrigger key={each} value={each}>
              {t(`tabs.${each}`)}
            </TabsTrigger>
          ))}
        </TabsList>
        <TabsContent value="runs" className="mt-4 grid gap-4 xl:grid-cols-[minmax(0,1fr)_360px]">
          <LoopRuns
            key={loop.slug}
            slug={loop.slug}
            onOpen={actions.openRun}
            onCancel={actions.cancelRun}
            scroller={page}
          />
          <div className="flex min-w-0 flex-col gap-4">
            <LoopStatsOverview loop={loop} />
            <LoopPromptPreview loop={loop} onEdit={onEdit} />
          </div>
        </TabsContent>
        <TabsContent value="prompt" className="mt-4">
          <LoopConfigSection loop={loop} orgSlug={orgSlug} />
        </TabsContent>
        <TabsContent value="autopilot" className="mt-4">
          <p className="rounded-md border px-4 py-8 text-center text-muted-foreground">
            {t('tabs.autopilotEmpty')}
          </p>
        </TabsContent>
      </Tabs>
      <ConfirmDialog {...actions.deleteDialog} />
    </div>
  );
}
