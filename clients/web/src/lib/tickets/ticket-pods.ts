// The pods of tickets. All screens that show a ticket share one list and one request.

import { getTicketService, getTicketState } from '@corvantile/desktop-adapter/service-registry.ts';
import { dataOf, isKnownEvent, type RealtimeEvent } from '@corvantile/state/events/realtime-event.ts';
import { parseJsonObject } from '@corvantile/state/messages/json-text.ts';
import type { CachedTicketPod } from '@corvantile/state/ticket/ticket-records.ts';
import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { useRenewal } from '@/lib/realtime/use-renewal.ts';
import { whileOrgStays } from '@/lib/requests/latest-only.ts';
import { repeatedRequest } from '@/lib/requests/repeated-request.ts';
import { KeyedListeners } from '@/lib/window/keyed-listeners.ts';

const listeners = new KeyedListeners();

/** `onChange` is called after every request for the ticket's pods, successful or not. */
export function subscribeTicketPods(slug: string, onChange: () => void): () => void {
  return listeners.subscribe(slug, onChange);
}

export function readTicketPods(slug: string): readonly CachedTicketPod[] {
  return getTicketState().cache.ticketPods(slug);
}

const requests = repeatedRequest(async (slug: string): Promise<readonly CachedTicketPod[]> => {
  const wanted = whileOrgStays();
  try {
    const reply = parseJsonObject(await getTicketService().get_ticket_pods(slug, true));
    const pods = Array.isArray(reply?.pods) ? reply.pods : [];
    if (wanted()) getTicketState().set_ticket_pods(slug, JSON.stringify(pods));
    return pods;
  } finally {
    for (const listener of listeners.of(slug)) listener();
  }
});

export function fetchTicketPods(slug: string): Promise<readonly CachedTicketPod[]> {
  return requests.ask(slug);
}

export interface TicketPods {
  pods: readonly CachedTicketPod[];
  /** Why the list is empty although there may be pods. Undefined: the list is loaded. */
  missing: 'loading' | 'failed' | undefined;
  retry: () => void;
}

/** Events name only the pod's key, so each new or restarted pod may belong to the ticket. */
function concernsPodsOf(slug: string, event: RealtimeEvent): boolean {
  if (!isKnownEvent(event)) return false;
  switch (event.type) {
    case 'pod:created':
    case 'pod:restarting':
      return true;
    case 'pod:status_changed':
    case 'pod:agent_status_changed':
    case 'pod:terminated': {
      const { podKey } = dataOf(event);
      return readTicketPods(slug).some((pod) => pod.pod_key === podKey);
    }
    default:
      return false;
  }
}

/** The ticket's pods, kept up to date by events. */
export function useTicketPods(slug: string): TicketPods {
  const [settled, setSettled] = useState<{ slug: string; failed: boolean }>();
  const pods = useSyncExternalStore(
    useCallback((onChange) => subscribeTicketPods(slug, onChange), [slug]),
    () => readTicketPods(slug),
  );
  const fetch = useCallback(async () => {
    try {
      await fetchTicketPods(slug);
      setSettled({ slug, failed: false });
    } catch (error) {
      // The list that is here stays, even an empty one. The next event or the next opening fetches again.
      console.warn('Failed to fetch the pods of a ticket:', slug, error);
      setSettled((known) => (known?.slug === slug ? known : { slug, failed: true }));
    }
  }, [slug]);
  useEffect(() => void fetch(), [fetch]);
  useRenewal(fetch, { onEvent: (event) => concernsPodsOf(slug, event) });
  const outcome = settled?.slug === slug ? (settled.failed ? 'failed' : undefined) : 'loading';
  const retry = () => {
    setSettled((known) => (known?.failed ? undefined : known));
    void fetch();
  };
  return { pods, missing: pods.length === 0 ? outcome : undefined, retry };
}
