// The core's one event connection, shared by all windows: every event and the state that it changed go to every window,
// and the connection stands for as long as any window wants it.

import { logEvent } from '@corvantile/core/core-log.ts';
import type { NativeCore } from '@corvantile/core/native-core.ts';
import type { DesktopApp } from '@corvantile/shell/desktop-app.ts';
import { ChannelGroup } from './channel-group.ts';
import { failureText } from './failure-text.ts';
import { pushAllSnapshots } from './state-snapshots.ts';
import type { WindowRegistry } from './window-registry.ts';

export interface RealtimeBridge {
  currentState(): string;
  /** The window has closed: it no longer wants the connection. */
  releaseWebContents(windowId: number): void;
  dispose(): void;
}

export function setupRealtimeBridge(
  core: NativeCore,
  registry: WindowRegistry,
  app: Pick<DesktopApp, 'handle' | 'removeHandler' | 'on'>,
): RealtimeBridge {
  let state = 'disconnected';
  /** A set and not a count: a window that asks twice withdraws once. */
  const connectedWcs = new Set<number>();

  const eventSubscription = core.eventsSubscribeAll((_error, eventJson) => {
    const caughtUp = registry.broadcast('realtime:event', eventJson);
    if (registry.hasWindows()) {
      pushAllSnapshots(core, eventJson, (snapshot) => registry.broadcast('realtime:state-sync', snapshot));
    }
    return caughtUp;
  });
  logEvent('info', 'realtime', 'bridge subscribed');
  const stateSubscription = core.eventsOnConnectionStateChange((_error, next) => {
    if (typeof next === 'string' && next !== '') {
      if (next !== state) logEvent('info', 'realtime', `state ${state} → ${next}`);
      state = next;
    }
    registry.broadcast('realtime:state', next);
  });

  function disconnectWhenIdle(): void {
    for (const id of connectedWcs) if (!registry.has(id)) connectedWcs.delete(id);
    if (connectedWcs.size > 0) return;
    logEvent('info', 'realtime', 'disconnect requested (last window)');
    core.eventsDisconnect();
  }

  const channels = new ChannelGroup(app);
  channels.handle('realtime:connect', (caller) => {
    connectedWcs.add(caller.id);
    logEvent('info', 'realtime', 'connect requested');
    core.eventsConnect();
  });
  channels.handle('realtime:disconnect', (caller) => {
    connectedWcs.delete(caller.id);
    disconnectWhenIdle();
  });
  channels.handle('realtime:nudge', () => core.eventsNudge());
  channels.handle('realtime:getState', () => state);

  // After a sleep, or while the user was away, the next attempt may be half a minute off.
  function rearm(): void {
    logEvent('debug', 'realtime', 're-arm (resume/focus) → nudge');
    attempt('nudge', () => core.eventsNudge());
  }
  const endResume = app.on('resume', rearm);
  const endFocus = app.on('window-focus', rearm);

  return {
    currentState: () => state,

    releaseWebContents(windowId) {
      connectedWcs.delete(windowId);
      attempt('disconnect', disconnectWhenIdle);
    },

    dispose() {
      logEvent('info', 'realtime', 'bridge disposed');
      channels.dispose();
      endResume();
      endFocus();
      connectedWcs.clear();
      attempt('disconnect', () => core.eventsDisconnect());
      attempt('unsubscribe events', () => core.eventsUnsubscribe(eventSubscription));
      attempt('unsubscribe state', () => core.eventsUnsubscribe(stateSubscription));
    },
  };
}

/**
 * For clean-up steps without a caller that could handle an error: a failure is logged, and the next steps still run.
 */
function attempt(what: string, step: () => void): void {
  try {
    step();
  } catch (failure) {
    logEvent('warn', 'realtime', `${what} failed: ${failureText(failure)}`);
  }
}
