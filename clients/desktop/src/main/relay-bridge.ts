// Terminal and agent traffic between the windows and the core's relay connections, one connection a pod.

import { logEvent } from '@corvantile/core/core-log.ts';
import type { NativeCore } from '@corvantile/core/native-core.ts';
import type { AppWindow, DesktopApp } from '@corvantile/shell/desktop-app.ts';
import { ChannelGroup } from './channel-group.ts';
import { failureText } from './failure-text.ts';
import { parsePodDriverDisconnected, RelayListenerWiring } from './relay-listeners.ts';
import { type RelayAttempt, RelayOutputSubscriptions } from './relay-routes.ts';
import type { WindowRegistry } from './window-registry.ts';

export interface RelayBridge {
  /** The window has closed: its subscriptions end, the pods' connections stay. */
  releaseWebContents(windowId: number): void;
  /**
   * Returns before the core has disconnected; a failure there is only logged.
   */
  dispose(): void;
}

export function setupRelayBridge(
  core: NativeCore,
  registry: WindowRegistry,
  app: Pick<DesktopApp, 'handle' | 'removeHandler'>,
): RelayBridge {
  const routes = new RelayOutputSubscriptions((windowId, payload) =>
    registry.sendTo(windowId, 'relay:output', payload),
  );
  const listeners = new RelayListenerWiring(core, (channel, podKey, json) => {
    // A window appears once here however many subscribers it has for the pod, so it gets each
    // event once.
    for (const windowId of routes.windowsOf(podKey)) registry.sendTo(windowId, channel, { podKey, json });
  });
  const channels = new ChannelGroup(app);
  /** Ends the listening to each window that has subscribed. */
  const pageWatches = new Map<number, () => void>();

  function dropListenersIfUnfollowed(podKey: string): void {
    // Call this only after the route has been removed; before that the pod still counts as
    // followed and the listeners stay.
    if (!routes.isFollowed(podKey)) listeners.drop(podKey);
  }

  /** Ends a core subscription that is no longer needed. */
  function unsubscribeLater(what: string, podKey: string, coreSubId: string): void {
    inBackground(`${what} ${podKey}/${coreSubId}`, () => core.relayUnsubscribe(podKey, coreSubId));
  }

  /** A page that is gone reads no more output, and unread output would hold the pod back for all its subscribers. */
  function releaseWithPage(window: AppWindow): void {
    // Every subscribe request comes through here, so without this check each one would add another
    // handler to the same window.
    if (pageWatches.has(window.id)) return;
    pageWatches.set(
      window.id,
      window.on('page-gone', () => {
        // Read before the release, which removes the routes; afterwards this list would be empty.
        const podKeys = routes.podsOf(window.id);
        releaseWindow(window.id);
        // While the window is still open, only its subscriptions end and the pods stay connected.
        if (!window.isClosed) return;
        // A connection that is down would wait for the pod, and then type into it what nobody sees any more.
        for (const podKey of podKeys.filter((podKey) => !routes.isFollowed(podKey)))
          inBackground(`disconnecting ${podKey}`, () => core.relayDisconnect(podKey));
      }),
    );
  }

  // Resolves to true when the attempt became the active subscription, and to false when it was
  // overtaken or its route removed meanwhile. Say window 7 starts desktop:7:1:t and, before the
  // answer, desktop:7:2:t. The second carries the first as superseded; the first then finds
  // another candidate in its route and gives false, while the second commits.
  async function subscribe(attempt: RelayAttempt, url: string, token: string): Promise<boolean> {
    const { podKey, windowId, subId, coreSubId, superseded } = attempt;
    // Taken before the core is called, because callbacks count only while their lease is the pod's
    // present one.
    const lease = listeners.lease(podKey);
    logEvent('info', 'relay', `subscribe ${podKey}/${subId} (wc ${windowId})`);
    if (superseded !== undefined) unsubscribeLater('supersede', podKey, superseded);
    try {
      // Output may arrive before this resolves. It is gathered under the candidate and leaves only
      // after the commit.
      await core.relaySubscribe(
        podKey,
        coreSubId,
        url,
        token,
        (_error, bytes) => routes.receive(attempt, bytes),
        lease.onStatus,
        lease.onAcp,
        lease.onBound,
        lease.leaseId,
      );
    } catch (failure) {
      // An earlier active subscription survives a failed attempt, and the pod then stays followed.
      // Without one the route goes, and perhaps the listeners with it.
      const wasCurrent = routes.rollback(attempt);
      dropListenersIfUnfollowed(podKey);
      unsubscribeLater('rollback', podKey, coreSubId);
      // Only the latest attempt reports its failure; for an overtaken one the newer attempt gives
      // the answer that matters.
      if (wasCurrent) throw failure;
      return false;
    }
    // The previous active subscription feeds the window until this point, so a new attempt leaves
    // no gap while it is pending.
    const { committed, replaced } = routes.commit(attempt);
    if (!committed) unsubscribeLater('superseded', podKey, coreSubId);
    else if (replaced !== undefined) unsubscribeLater('replace', podKey, replaced);
    return committed;
  }

  // Safe to repeat: a window without routes has no pods to go through. It closes no connection,
  // even when the last follower leaves.
  function releaseWindow(windowId: number): void {
    for (const podKey of routes.podsOf(windowId)) {
      const coreSubIds = routes.removePod(podKey, windowId) ?? [];
      dropListenersIfUnfollowed(podKey);
      for (const coreSubId of coreSubIds) unsubscribeLater('relayUnsubscribe', podKey, coreSubId);
    }
  }

  channels.handle(
    'relay:subscribe',
    (caller, podKey: string, subId: string, attemptId: string, url: string, token: string) => {
      releaseWithPage(caller);
      // The attempt begins in the same turn as the request, so the latest request is the one that
      // wins.
      return subscribe(routes.begin(podKey, caller.id, subId, attemptId), url, token);
    },
  );
  channels.handle('relay:unsubscribe', async (caller, podKey: string, subId: string) => {
    // Up to two ids come back, the active one and a pending candidate, and both must end in the
    // core.
    const coreSubIds = routes.remove(podKey, caller.id, subId);
    if (!coreSubIds) return;
    dropListenersIfUnfollowed(podKey);
    logEvent('debug', 'relay', `unsubscribe ${podKey}/${subId} (wc ${caller.id})`);
    await Promise.all(coreSubIds.map((coreSubId) => core.relayUnsubscribe(podKey, coreSubId)));
  });
  channels.handle('relay:disconnect', async (caller, podKey: string) => {
    const coreSubIds = routes.removePod(podKey, caller.id);
    if (!coreSubIds) return;
    // The connection is shared, so it ends only when no other window follows the pod.
    if (routes.isFollowed(podKey)) {
      await Promise.all(coreSubIds.map((coreSubId) => core.relayUnsubscribe(podKey, coreSubId)));
    } else {
      listeners.drop(podKey);
      await core.relayDisconnect(podKey);
    }
  });
  // Concerns the calling window alone; the pods stay connected.
  channels.handle('relay:disconnectAll', (caller) => releaseWindow(caller.id));
  // Without these reports output stops: a new subscription may have 64 KiB in flight, and once
  // that much is unread the rest waits here.
  channels.handle('relay:taken', (caller, podKey: string, subId: string, attemptId: string, bytes: number) =>
    routes.taken(podKey, caller.id, subId, attemptId, bytes),
  );
  channels.handle('relay:send', (_caller, podKey, data) => core.relaySend(podKey, data));
  channels.handle('relay:resize', (_caller, podKey, cols, rows) => core.relaySendResize(podKey, cols, rows));
  channels.handle('relay:forceResize', (_caller, podKey, cols, rows) =>
    core.relayForceResize(podKey, cols, rows),
  );
  channels.handle('relay:acpCommand', (_caller, podKey, command) =>
    core.relaySendAcpCommand(podKey, command),
  );
  channels.handle('relay:deliverAcpCommand', (_caller, podKey, command) =>
    core.relayDeliverAcpCommand(podKey, command),
  );
  channels.handle('relay:getStatus', (_caller, podKey) => core.relayGetStatus(podKey));
  channels.handle('relay:isRunnerDisconnected', (_caller, podKey) => core.relayIsRunnerDisconnected(podKey));
  channels.handle('relay:getPodSize', (_caller, podKey) => core.relayGetPodSize(podKey));

  core.relayOnPodDisconnected((_error, json) => {
    const ended = parsePodDriverDisconnected(json);
    if (!ended) {
      logEvent('warn', 'relay', `malformed pod disconnect: ${json}`);
      return;
    }
    const { podKey, generation } = ended;
    // Retiring comes first, so that the rebinding cannot accept the ended generation again. If 3
    // ends while the lease is at 3, the lease falls back to 0 and only 4 or higher counts. If it
    // is already at 4, it stays there and nothing is rebound.
    listeners.retire(podKey, generation);
    if (routes.isFollowed(podKey)) {
      listeners.rebindAfter(podKey, generation);
      return;
    }
    logEvent('info', 'relay', `pod disconnected ${podKey}/${generation}`);
    listeners.drop(podKey);
    // Goes to all windows, as no route is left to tell which ones are concerned.
    registry.broadcast('relay:pod-disconnected', { podKey, generation });
  });

  return {
    releaseWebContents(windowId) {
      // The watch ends first, so a later page-gone event cannot disconnect the pods.
      pageWatches.get(windowId)?.();
      pageWatches.delete(windowId);
      releaseWindow(windowId);
    },

    dispose() {
      channels.dispose();
      for (const endWatch of pageWatches.values()) endWatch();
      // Settles the promises by which the core was asked to wait. A subscribe call still pending
      // then finds no route and unsubscribes itself.
      routes.dispose();
      listeners.dispose();
      inBackground('relayDisconnectAll', () => core.relayDisconnectAll());
    },
  };
}

/** Runs a clean-up without waiting for it. */
async function inBackground(what: string, step: () => unknown): Promise<void> {
  try {
    // The step starts at once, so core calls go out in the order they are requested; awaiting
    // inside the try catches a direct throw as well as a rejection.
    await step();
  } catch (failure) {
    logEvent('warn', 'relay', `${what} failed: ${failureText(failure)}`);
  }
}
