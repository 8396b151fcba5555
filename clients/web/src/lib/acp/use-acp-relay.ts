// Keeps a pod's agent connected to this window while a panel shows it. A failed subscription is never tried again by
// itself.
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { isPodNotConnectable } from '@corvantile/state/service-error/service-error.ts';
import { useEffect } from 'react';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import { dispatchAcpRelayEvent } from './acp-relay-events.ts';
import { followAnswersOfOtherWindows } from './answered-requests.ts';

/** Makes the name of every subscription of this window its own. */
let acpSubscriptionAttempt = 0;

/** The panel shows the conversation, not the terminal behind it. */
const ignoreOutput = () => {};

export function useAcpRelay(podKey: string, paneId: string, active: boolean): void {
  useEffect(() => {
    if (!active) return;
    const subscriptionId = `acp-${paneId}-${++acpSubscriptionAttempt}`;
    const giveUp = new AbortController();
    relayPool.subscribe(podKey, subscriptionId, ignoreOutput, giveUp.signal).catch((failure: unknown) => {
      if (giveUp.signal.aborted || isAlreadyGone(failure) || isPodNotConnectable(failure)) return;
      logger.error('acp', `ACP relay subscribe failed: ${String(failure)}`);
    });
    const endListening = relayPool.onAcpMessage(podKey, (messageType, payload) =>
      dispatchAcpRelayEvent(podKey, messageType, payload),
    );
    const endFollowing = followAnswersOfOtherWindows();
    return () => {
      giveUp.abort();
      relayPool.unsubscribe(podKey, subscriptionId);
      endListening();
      endFollowing();
    };
  }, [podKey, paneId, active]);
}
