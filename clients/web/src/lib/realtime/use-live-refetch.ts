// Keeps what a single screen has fetched for itself up to date: it is fetched again after events that concern it, and
// whenever some may have been missed.

import { isKnownEvent, type KnownEvent } from '@corvantile/state/events/realtime-event.ts';
import { useEffect, useRef } from 'react';
import { useAllEventsSubscription } from './event-subscriptions.ts';
import { reconnectRegistry } from './reconnect-registry.ts';

/** Events come in bursts. However long a burst lasts, there is a fetch every so often. */
const GATHER_MS = 300;

export function useLiveRefetch(refetch: () => void, concerns: (event: KnownEvent) => boolean): void {
  const latest = useRef(refetch);
  latest.current = refetch;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useAllEventsSubscription((event) => {
    if (timer.current !== undefined || !isKnownEvent(event) || !concerns(event)) return;
    timer.current = setTimeout(() => {
      timer.current = undefined;
      latest.current();
    }, GATHER_MS);
  });
  useEffect(() => {
    const end = reconnectRegistry.register({
      name: 'screen',
      priority: 'deferred',
      fn: () => latest.current(),
    });
    return () => {
      end();
      clearTimeout(timer.current);
      timer.current = undefined;
    };
  }, []);
}
