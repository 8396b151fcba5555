// What people read in channels, for all windows together: a message counts as read where any window shows its channel,
// and stops doing so when the last of them has moved on, reloaded or closed.

import type { NativeCore } from '@corvantile/core/native-core.ts';
import type { AppWindow } from '@corvantile/shell/desktop-app.ts';
import type { CallWatcher } from './core-channels.ts';

const VIEW_METHODS = new Set(['appSelectChannel', 'appSetCurrentChannel']);

export interface ChannelReading {
  watch: CallWatcher;
  dispose(): void;
}

export function setupChannelReading(core: Pick<NativeCore, 'appShowChannels'>): ChannelReading {
  /** The channel that each window shows, by window id. */
  const shown = new Map<number, number>();
  /** Ends the listening to each window that has shown one. */
  const pageWatches = new Map<number, () => void>();

  function show(windowId: number, channelId: number | undefined): void {
    if (shown.get(windowId) === channelId) return;
    if (channelId === undefined) shown.delete(windowId);
    else shown.set(windowId, channelId);
    core.appShowChannels([...new Set(shown.values())]);
  }

  function releaseWithPage(window: AppWindow): void {
    if (pageWatches.has(window.id)) return;
    pageWatches.set(
      window.id,
      window.on('page-gone', () => show(window.id, undefined)),
    );
  }

  return {
    watch(method, caller, [channelId]) {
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
