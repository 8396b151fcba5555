// The pods of a channel. They are in the channel state.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedChannelPod } from '@corvantile/state/channel/channel-records.ts';
import { useCallback, useEffect } from 'react';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { repeatedRequest } from '@/lib/requests/repeated-request.ts';
import { channelApi } from './channel-client.ts';
import { useChannelStore } from './channel-store.ts';

/** Channels whose last request has failed. */
const failed = new Set<number>();

/**
 * Pods and the `failed` set live outside the zustand store, so changing one of them wakes no
 * component. Raising `_tick` is what makes the selectors in `useChannelPods` run again.
 */
const tick = () => useChannelStore.setState((state) => ({ _tick: state._tick + 1 }));

const requests = repeatedRequest(async (channelId: number): Promise<readonly CachedChannelPod[]> => {
  try {
    const { pods } = await channelApi.getPods(channelId);
    // A success removes the mark of an earlier failure, so `failed` describes only the last
    // finished request of each channel.
    failed.delete(channelId);
    return pods;
  } catch (error) {
    failed.add(channelId);
    throw error;
  }
});

/** Rejects when it fails. */
export function fetchChannelPods(channelId: number): Promise<readonly CachedChannelPod[]> {
  // The tick comes after a failure as well as a success, since both change what the hook reports.
  // The rejection still reaches the caller.
  return requests.ask(channelId).finally(tick);
}

/**
 * One shared array, since zustand compares selector results by reference: a new `[]` on every run
 * would count as a change each time.
 */
const NO_PODS: readonly CachedChannelPod[] = [];

export interface ChannelPods {
  pods: readonly CachedChannelPod[];
  /** A request is running. */
  loading: boolean;
  /** The last request has failed. */
  failed: boolean;
  /** Rejects when it fails. */
  refresh: () => Promise<readonly CachedChannelPod[]>;
}

/** Without a channel there are no pods and no requests. */
export function useChannelPods(channelId: number | null | undefined): ChannelPods {
  const pods = useChannelStore(() => (channelId ? getChannelState().cache.pods(channelId) : NO_PODS));
  const loading = useChannelStore(
    () => channelId !== null && channelId !== undefined && requests.isRunning(channelId),
  );
  const hasFailed = useChannelStore(
    () => channelId !== null && channelId !== undefined && failed.has(channelId),
  );
  // Its identity changes only with the channel, and the effect below depends on that: it fetches
  // again for another channel, but not on every render.
  const refresh = useCallback(
    () => (channelId ? fetchChannelPods(channelId) : Promise.resolve(NO_PODS)),
    [channelId],
  );
  useEffect(() => {
    const refreshInBackground = () =>
      void refresh().catch((error: unknown) => console.warn('Failed to fetch channel pods:', error));
    refreshInBackground();
    // What `register` returns becomes the cleanup of the effect, so React calls it before the
    // effect runs for another channel and on unmount.
    return reconnectRegistry.register({ name: 'channel:pods', priority: 'low', fn: refreshInBackground });
  }, [refresh]);
  return { pods, loading, failed: hasFailed, refresh };
}
