// What the user has read in channels, for all windows together. What others write counts as read where a window shows
// the channel, until the last such window has moved on, reloaded or closed; and what is read in one window is read in
// all.

import type { NativeCore } from '@corvantile/core/native-core.ts';
import type { StateSyncSnapshot } from '@corvantile/host-contract/state-sync.ts';
import type { AppWindow } from '@corvantile/shell/desktop-app.ts';
import type { CallWatcher } from './core-channels.ts';
import type { WindowRegistry } from './window-registry.ts';

const VIEW_METHODS = new Set(['appSelectChannel', 'appSetCurrentChannel']);
const READ_METHODS = new Set(['appChannelClearUnread', 'appChannelReplaceUnreadCounts']);

export interface ChannelReading {
  watch: CallWatcher;
  dispose(): void;
}

export function setupChannelReading(
  core: Pick<NativeCore, 'appShowChannels' | 'appChannelReadState'>,
  registry: Pick<WindowRegistry, 'broadcast'>,
): ChannelReading {
  /** The channel that each window shows, by window id. */
  const shown = new Map<number, number>();
  /** Ends the listening to each window whose page has shown one. */
  const pageWatches = new Map<number, () => void>();

  function show(windowId: number, channelId: number | undefined): void {
    if (shown.get(windowId) === channelId) return;
    if (channelId === undefined) shown.delete(windowId);
    else shown.set(windowId, channelId);
    core.appShowChannels([...new Set(shown.values())]);
  }

  function releaseWithPage(window: AppWindow): void {
    if (pageWatches.has(window.id)) return;
    const endWatch = window.on('page-gone', () => {
      endWatch();
      pageWatches.delete(window.id);
      show(window.id, undefined);
    });
    pageWatches.set(window.id, endWatch);
  }

  /** The window that reported it is told as well: the core may know newer messages. */
  function announceReadState(): void {
    const snapshot: StateSyncSnapshot = {
      domain: 'channelReading',
      state: Array.from(core.appChannelReadState()),
    };
    registry.broadcast('realtime:state-sync', JSON.stringify(snapshot));
  }

  return {
    watch(method, caller, [channelId]) {
      if (READ_METHODS.has(method)) return announceReadState;
      if (!VIEW_METHODS.has(method)) return undefined;
      releaseWithPage(caller);
      show(caller.id, typeof channelId === 'number' ? channelId : undefined);
      return undefined;
    },
    dispose() {
      for (const end of pageWatches.values()) end();
      pageWatches.clear();
    },
  };
}
