// Handles events of runners, tickets, merge requests and pipelines.

import { getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import { dataOf, type EventOf } from '@corvantile/state/events/realtime-event.ts';
import { refetchPod } from '@/lib/pods/pod-store.ts';
import { invalidatePrefetched } from '@/lib/tickets/prefetched-tickets.ts';
import { refetchTickets, useTicketStore } from '@/lib/tickets/ticket-store.ts';
import { DelayedWork } from './delayed-work.ts';
import { type RunnerRefetch, refreshMeshTopology } from './route-pod-events.ts';
import { storeTicks } from './store-ticks.ts';

const TICKET_REFETCH_DELAY_MS = 500;

/** Fetches the ticket or pod of a merge request or pipeline. A ticket only if it is open, since fetching would open it. */
function refetchWorkOf({ ticketSlug, podId }: { ticketSlug: string; podId?: bigint }): void {
  const { openSlug, refetchOpen } = useTicketStore.getState();
  if (ticketSlug && ticketSlug === openSlug) void refetchOpen();
  if (podId === undefined) return;
  const pod = getPodState().cache.pods.find(({ id }) => id === Number(podId));
  if (pod) refetchPod(pod.pod_key);
}

/** Applies the fields of the event at once. The refetch after it brings the rest. */
function applyTicketEvent(event: EventOf<'ticket'>): void {
  const { slug, status, previousStatus } = dataOf(event);
  const { updateTicketStatusFromEvent, removeTicketFromEvent } = useTicketStore.getState();
  invalidatePrefetched(slug);
  if (event.type === 'ticket:deleted') removeTicketFromEvent(slug);
  else if (event.type === 'ticket:status_changed' && status)
    updateTicketStatusFromEvent(slug, status, previousStatus);
  else storeTicks.ticket();
}

/** Reads the tickets again that a burst of events names, once for all of them. */
export class TicketRefetch {
  readonly #work = new DelayedWork();
  #changed = new Set<string>();

  schedule(slug: string): void {
    this.#changed.add(slug);
    this.#work.schedule(TICKET_REFETCH_DELAY_MS, () => {
      const changed = this.#changed;
      this.#changed = new Set();
      refetchTickets(changed);
    });
  }

  dispose(): void {
    this.#work.dispose();
    this.#changed.clear();
  }
}

export interface InfraRefetches {
  runners: RunnerRefetch;
  tickets: TicketRefetch;
}

export type InfraEvent = EventOf<'runner' | 'ticket' | 'mr' | 'pipeline'>;

export function handleInfraEvent(event: InfraEvent, refetches: InfraRefetches): void {
  switch (event.type) {
    case 'runner:online':
    case 'runner:offline':
    case 'runner:updated':
      storeTicks.runner();
      refreshMeshTopology();
      // There is no event for a deletion: the last event of a deleted runner has no `runner`.
      if (!dataOf(event).runner) refetches.runners.schedule();
      return;
    case 'ticket:created':
    case 'ticket:updated':
    case 'ticket:status_changed':
    case 'ticket:moved':
    case 'ticket:deleted':
      applyTicketEvent(event);
      refetches.tickets.schedule(dataOf(event).slug);
      return;
    case 'mr:created':
    case 'mr:updated':
    case 'mr:merged':
    case 'mr:closed':
      refetchWorkOf(dataOf(event));
      return;
    case 'pipeline:updated':
      refetchWorkOf(dataOf(event));
      return;
    default:
      event satisfies never;
  }
}
