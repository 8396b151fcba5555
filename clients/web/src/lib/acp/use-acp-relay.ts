// Keeps a pod's agent connected to this window while a panel shows it. A failed subscription is tried again only when
// the user asks for it.
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { isPodNotConnectable } from '@corvantile/state/service-error/service-error.ts';
import { useCallback, useEffect, useState } from 'react';
import { isAlreadyGone } from '@/lib/errors/api-error.ts';
import { refetchPod } from '@/lib/pods/pod-store.ts';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import { dispatchAcpRelayEvent } from './acp-relay-events.ts';
import { followAnswersOfOtherWindows } from './answered-requests.ts';
import { keepConversation } from './kept-conversations.ts';

/** Makes the name of every subscription of this window its own. */
let acpSubscriptionAttempt = 0;

/** The panel shows the conversation, not the terminal behind it. */
const ignoreOutput = () => {};

export interface AcpRelay {
  /** The agent could not be reached although the pod has not ended. */
  hasFailed: boolean;
  reconnect: () => void;
}

export function useAcpRelay(podKey: string, paneId: string, active: boolean): AcpRelay {
  const [hasFailed, setFailed] = useState(false);
  const [tries, setTries] = useState(0);
  useEffect(() => keepConversation(podKey), [podKey]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every try subscribes anew
  useEffect(() => {
    if (!active) return;
    setFailed(false);
    const subscriptionId = `acp-${paneId}-${++acpSubscriptionAttempt}`;
    const giveUp = new AbortController();
    relayPool.subscribe(podKey, subscriptionId, ignoreOutput, giveUp.signal).catch((failure: unknown) => {
      if (giveUp.signal.aborted || isAlreadyGone(failure)) return;
      if (isPodNotConnectable(failure)) {
        refetchPod(podKey);
        return;
      }
      logger.error('acp', `ACP relay subscribe failed: ${String(failure)}`);
      setFailed(true);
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
  }, [podKey, paneId, active, tries]);
  return { hasFailed, reconnect: useCallback(() => setTries((before) => before + 1), []) };
}
