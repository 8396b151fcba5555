// Keeps the data of a screen up to date. It is fetched again after an interruption of the connection, and as `Renewal` says.
import { useEffect, useRef } from 'react';
import { DelayedWork } from './delayed-work.ts';
import { type RealtimeEvent, useAllEventsSubscription } from './event-subscriptions.ts';
import { reconnectRegistry } from './reconnect-registry.ts';
import { useOnReturn } from './use-on-return.ts';

export interface Renewal {
  /** After events for which it returns true; during a burst of events, once in every interval. */
  onEvent?: (event: RealtimeEvent) => boolean;
  /**
   * When the user returns to the window, such as from a payment page. For data without realtime events.
   */
  onReturn?: boolean;
  /** At this interval while the window is visible. Requests don't overlap. */
  everyMs?: number | undefined;
}

const GATHER_MS = 300;

/** Without `renewal` it does nothing. */
export function useRenewal(renew: () => Promise<unknown> | undefined, renewal: Renewal | undefined): void {
  const latest = useRef({ renew, renewal });
  latest.current = { renew, renewal };
  const burst = useRef(new DelayedWork());
  const isOn = renewal !== undefined;
  const { onReturn = false, everyMs } = renewal ?? {};

  useAllEventsSubscription((event) => {
    if (latest.current.renewal?.onEvent?.(event))
      burst.current.schedule(GATHER_MS, () => void latest.current.renew());
  });
  useEffect(() => () => burst.current.dispose(), []);

  useEffect(() => {
    if (!isOn) return;
    const fn = () => void latest.current.renew();
    return reconnectRegistry.register({ name: 'screen', priority: 'deferred', fn });
  }, [isOn]);

  useOnReturn(renew, onReturn);

  useEffect(() => {
    if (everyMs === undefined) return;
    let isUnderWay = false;
    const timer = setInterval(async () => {
      if (document.hidden || isUnderWay) return;
      isUnderWay = true;
      await latest.current.renew();
      isUnderWay = false;
    }, everyMs);
    return () => clearInterval(timer);
  }, [everyMs]);
}
