// The actions on the open loop and its runs, with their toasts.
import type { CachedLoop, CachedLoopRun } from '@corvantile/state/loop/loop-records.ts';
import { useCallback, useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { errorMessageOr, isAlreadyGone } from '@/lib/errors/api-error.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useLoopStore } from '@/lib/loops/loop-store.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';

/** No event tells of a deleted loop, so a "not found" is the first sign of it: fetches the loop again. */
function refetchIfMissing(failure: unknown, slug: string): void {
  if (isAlreadyGone(failure)) void useLoopStore.getState().fetchLoop(slug, { silent: true });
}

/**
 * The actions read the store through `getState()` when they are called, so this hook doesn't
 * render again on changes in the store. The caller has to render a dialog with `deleteDialog`, as
 * `remove` waits for its answer.
 */
export function useLoopActions(slug: string, orgSlug: string) {
  const t = useTranslations();
  const router = useRouter();
  const { confirm, dialogProps } = useConfirmDialog();
  // A list of slugs and not a flag, since the hook stays mounted when another loop is opened:
  // while `a` is being started, the button of `b` isn't loading.
  const [triggering, setTriggering] = useState<readonly string[]>([]);
  /** Undefined once the user has left: a reply may come after that, or when another loop is shown. */
  const shown = useRef<string>(undefined);
  useEffect(() => {
    shown.current = slug;
    return () => {
      shown.current = undefined;
    };
  }, [slug]);

  const runNow = async () => {
    setTriggering((slugs) => [...slugs, slug]);
    // A failure comes back as a value here, hence no `try` as in the other actions. A reply with
    // neither failure, skip nor run shows no toast.
    const { failure, skipped, reason, run } = await useLoopStore.getState().triggerLoop(slug);
    setTriggering((slugs) => slugs.filter((other) => other !== slug));
    if (failure !== undefined) {
      toast.error(t('loops.triggerFailed'), { description: refusalReason(failure, t, '') });
      refetchIfMissing(failure, slug);
    } else if (skipped) toast.info(t('loops.triggerSkipped'), { description: reason });
    else if (run) toast.success(t('loops.triggered'), { description: `Run #${run.run_number}` });
  };

  const setEnabled = async (enabled: boolean) => {
    const { enableLoop, disableLoop } = useLoopStore.getState();
    try {
      await (enabled ? enableLoop(slug) : disableLoop(slug));
      toast.success(t(enabled ? 'loops.enabled' : 'loops.disabled'));
    } catch (failure) {
      const description = refusalReason(failure, t, '');
      toast.error(t(enabled ? 'loops.enableFailed' : 'loops.disableFailed'), { description });
      refetchIfMissing(failure, slug);
    }
  };

  const remove = async (loop: CachedLoop) => {
    const confirmed = await confirm({
      variant: 'destructive',
      title: t('loops.deleteConfirm'),
      description: loop.name,
      confirmText: t('common.delete'),
      cancelText: t('common.cancel'),
    });
    if (!confirmed) return;
    try {
      await useLoopStore.getState().deleteLoop(loop.slug);
    } catch (failure) {
      // This case is recognised by the words of the error message. With any other wording the
      // general reason is shown.
      const hasActiveRuns = errorMessageOr(failure, '').includes('active runs');
      const description = hasActiveRuns ? t('loops.deleteHasActiveRuns') : refusalReason(failure, t, '');
      toast.error(t('loops.deleteFailed'), { description });
      refetchIfMissing(failure, loop.slug);
      // Without this, a failed deletion would go on to the success toast and the navigation.
      return;
    }
    toast.success(t('loops.deleted'));
    // Leaves the page only if the deleted loop is still the one shown. If the user moved from `a`
    // to `b` during the request, they stay at `b`.
    if (shown.current === loop.slug) router.push(`/${orgSlug}/loops`);
  };

  /** Runs with a request under way: on a slow connection the user may press again, and would be refused. */
  const cancelling = useRef(new Set<number>());
  // Kept stable between renders, like `openRun`, because the memoised run cards get both as props.
  const cancelRun = useCallback(
    async (runId: number) => {
      // A ref changes at once, so a second press is caught even before the next render, which
      // state would not ensure.
      if (cancelling.current.has(runId)) return;
      cancelling.current.add(runId);
      try {
        await useLoopStore.getState().cancelRun(slug, runId);
        toast.success(t('loops.runCancelled'));
      } catch (failure) {
        toast.error(t('loops.cancelFailed'), { description: refusalReason(failure, t, '') });
        // The run may have ended already.
        void useLoopStore.getState().refetchOpen(new Set([runId]));
      } finally {
        // Also runs after a failure, so that the user can try again.
        cancelling.current.delete(runId);
      }
    },
    [slug, t],
  );

  // The run card offers this only with a pod key, so the empty string just satisfies the type.
  const openRun = useCallback(
    ({ pod_key }: CachedLoopRun) =>
      router.push(`/${orgSlug}/workspace?pod=${encodeURIComponent(pod_key ?? '')}`),
    [router, orgSlug],
  );

  return {
    triggering: triggering.includes(slug),
    runNow,
    setEnabled,
    remove,
    cancelRun,
    openRun,
    deleteDialog: dialogProps,
  };
}
