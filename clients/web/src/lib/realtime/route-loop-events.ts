// Handles events of loop runs. No snapshot follows, so it refetches, once for each burst of events.

import { getLoopState } from '@corvantile/desktop-adapter/service-registry.ts';
import { dataOf, type EventOf } from '@corvantile/state/events/realtime-event.ts';
import { toast } from 'sonner';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useLoopStore } from '@/lib/loops/loop-store.ts';
import { DelayedWork } from './delayed-work.ts';

const LOOP_REFETCH_DELAY_MS = 500;
/** The event of a run may come a moment before the service lists the run. */
const MISSING_RUN_DELAY_MS = 750;

/** Refetches the loops, and the open one if an event was about one of its runs. */
export class LoopRefetch {
  readonly #refetch = new DelayedWork();
  readonly #secondLook = new DelayedWork();
  /** The runs with events since the last refetch, by loop id. */
  #told = new Map<number, Set<number>>();

  runChanged(loopId: number, runId: number): void {
    const runs = this.#told.get(loopId) ?? new Set();
    this.#told.set(loopId, runs.add(runId));
    this.#refetch.schedule(LOOP_REFETCH_DELAY_MS, () => void this.#run());
  }

  dispose(): void {
    this.#refetch.dispose();
    this.#secondLook.dispose();
  }

  async #run(): Promise<void> {
    const told = this.#told;
    this.#told = new Map();
    const { fetchLoops, refetchOpen } = useLoopStore.getState();
    void fetchLoops(undefined, { silent: true });
    const open = getLoopState().cache.currentLoop;
    const runs = open && told.get(open.id);
    if (!runs) return;
    await refetchOpen(runs);
    const listed = new Set(getLoopState().cache.runs.map(({ id }) => id));
    if ([...runs].every((id) => id <= 0 || listed.has(id))) return;
    this.#secondLook.schedule(MISSING_RUN_DELAY_MS, () => {
      if (getLoopState().cache.currentLoop?.id === open.id) void useLoopStore.getState().refetchOpen(runs);
    });
  }
}

export function handleLoopEvent(event: EventOf<'loop_run'>, refetch: LoopRefetch, t: Translator): void {
  switch (event.type) {
    case 'loop_run:started':
    case 'loop_run:completed':
    case 'loop_run:failed': {
      const { loopId, runId } = dataOf(event);
      refetch.runChanged(Number(loopId), Number(runId));
      return;
    }
    case 'loop_run:warning': {
      const { runNumber, detail, warning } = dataOf(event);
      const title = t('loops.runWarningTitle', { runNumber: Number(runNumber) });
      toast.warning(title, { description: detail || warning, duration: 8000 });
      return;
    }
    default:
      event satisfies never;
  }
}
