// What this window does about events of runners, tickets, merge requests and pipelines.

import { getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import {
  MrEventDataSchema,
  PipelineEventDataSchema,
  RunnerEventDataSchema,
  type TicketEventData,
  TicketEventDataSchema,
} from '@corvantile/schema/events';
import { refetchPod } from '@/lib/pods/pod-store.ts';
import { forgetPrefetched } from '@/lib/tickets/prefetched-tickets.ts';
import { refetchTickets, useTicketStore } from '@/lib/tickets/ticket-store.ts';
import { DelayedWork } from './delayed-work.ts';
import { decodeEventData, type RealtimeEvent } from './event-subscriptions.ts';
import { type RunnerRefetch, refreshMeshTopology } from './route-pod-events.ts';
import { storeTicks } from './store-ticks.ts';
import { logUnknownEvent } from './unknown-event.ts';

const TICKET_REFETCH_DELAY_MS = 500;

/** A ticket or pod that got news of its code. The ticket is fetched only when it is open: fetching opens it. */
function refetchWorkOf({ ticketSlug, podId }: { ticketSlug: string; podId?: bigint }): void {
  const { openSlug, refetchOpen } = useTicketStore.getState();
  if (ticketSlug && ticketSlug === openSlug) void refetchOpen();
  if (podId === undefined) return;
  const pod = getPodState().cache.pods.find(({ id }) => id === Number(podId));
  if (pod) refetchPod(pod.pod_key);
}

/** What the event itself says shows at once; the refetch behind it brings the rest. */
function applyTicketEvent(type: string, { slug, status, previousStatus }: TicketEventData): void {
  const { updateTicketStatusFromEvent, removeTicketFromEvent } = useTicketStore.getState();
  forgetPrefetched(slug);
  if (type === 'ticket:deleted') removeTicketFromEvent(slug);
  else if (type === 'ticket:status_changed' && status)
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

export function handleInfraEvent({ type, data }: RealtimeEvent, refetches: InfraRefetches): void {
  switch (type) {
    case 'runner:online':
    case 'runner:offline':
    case 'runner:updated':
      storeTicks.runner();
      refreshMeshTopology();
      // No event says that a runner was deleted: the last one of it comes without the runner.
      if (!decodeEventData(RunnerEventDataSchema, data).runner) refetches.runners.schedule();
      return;
    case 'ticket:created':
    case 'ticket:updated':
    case 'ticket:status_changed':
    case 'ticket:moved':
    case 'ticket:deleted': {
      const event = decodeEventData(TicketEventDataSchema, data);
      applyTicketEvent(type, event);
      refetches.tickets.schedule(event.slug);
      return;
    }
    case 'mr:created':
    case 'mr:updated':
    case 'mr:merged':
    case 'mr:closed':
      refetchWorkOf(decodeEventData(MrEventDataSchema, data));
      return;
    case 'pipeline:updated':
      refetchWorkOf(decodeEventData(PipelineEventDataSchema, data));
      return;
    default:
      logUnknownEvent(type);
  }
}
