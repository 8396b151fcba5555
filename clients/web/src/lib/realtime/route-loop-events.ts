// What this window does about runs of loops. No snapshot follows, so it fetches again, once for a burst of events.

import { getLoopState } from '@corvantile/desktop-adapter/service-registry.ts';
import { LoopRunEventDataSchema, LoopRunWarningEventDataSchema } from '@corvantile/schema/events';
import { toast } from 'sonner';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { RUN_PAGE_SIZE, useLoopStore } from '@/lib/loops/loop-store.ts';
import type { DelayedWork } from './delayed-work.ts';
import { decodeEventData, type RealtimeEvent } from './event-subscriptions.ts';
import { logUnknownEvent } from './unknown-event.ts';

const LOOP_REFETCH_DELAY_MS = 500;
/** A run may be announced a moment before the service lists it. */
const MISSING_RUN_DELAY_MS = 750;

async function refetchLoops(data: unknown): Promise<void> {
  const { fetchLoops, fetchLoop, fetchRuns } = useLoopStore.getState();
  void fetchLoops();
  const event = decodeEventData(LoopRunEventDataSchema, data);
  const loop = getLoopState().cache.currentLoop;
  if (!loop || loop.id !== Number(event.loopId)) return;

  const firstPage = { limit: RUN_PAGE_SIZE, offset: 0 };
  void fetchLoop(loop.slug);
  await fetchRuns(loop.slug, firstPage);
  const runId = Number(event.runId);
  if (runId <= 0 || getLoopState().cache.runs.some((run) => run.id === runId)) return;
  setTimeout(() => {
    if (getLoopState().cache.currentLoop?.slug === loop.slug) void fetchRuns(loop.slug, firstPage);
  }, MISSING_RUN_DELAY_MS);
}

export function handleLoopEvent(
  { type, data }: RealtimeEvent,
  loopRefetch: DelayedWork,
  t: Translator,
): void {
  switch (type) {
    case 'loop_run:started':
    case 'loop_run:completed':
    case 'loop_run:failed':
      loopRefetch.schedule(LOOP_REFETCH_DELAY_MS, () => {
        refetchLoops(data).catch((error: unknown) => console.error('[realtime] loop refetch:', error));
      });
      return;
    case 'loop_run:warning': {
      const { runNumber, detail, warning } = decodeEventData(LoopRunWarningEventDataSchema, data);
      const title = t('loops.runWarningTitle', { runNumber: Number(runNumber) });
      toast.warning(title, { description: detail || warning, duration: 8000 });
      return;
    }
    default:
      logUnknownEvent(type);
  }
}
