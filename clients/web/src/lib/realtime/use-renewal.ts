// Keeps what a screen has fetched for itself up to date: it is fetched again after a break of the connection, and when
// its options say so.
import { useEffect, useRef } from 'react';
import { DelayedWork } from './delayed-work.ts';
import { type RealtimeEvent, useAllEventsSubscription } from './event-subscriptions.ts';
import { reconnectRegistry } from './reconnect-registry.ts';

export interface Renewal {
  /** After events for which it gives true. They come in bursts: however long one lasts, there is a fetch every so often. */
  onEvent?: (event: RealtimeEvent) => boolean;
  /**
   * When the user comes back to the window, from a payment page or from a colleague who has just changed it. For what no
   * event tells of.
   */
  onReturn?: boolean;
  /** So often while the window is looked at. An answer that takes longer than that is waited for. */
  everyMs?: number | undefined;
}

const GATHER_MS = 300;

/** Does nothing without a renewal. */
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

  useEffect(() => {
    if (!onReturn) return;
    const renewNow = () => void latest.current.renew();
    window.addEventListener('focus', renewNow);
    return () => window.removeEventListener('focus', renewNow);
  }, [onReturn]);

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
