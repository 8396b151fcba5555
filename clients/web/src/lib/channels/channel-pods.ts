// The pods that have joined a channel. They lie in the channel state; one request a channel runs at a time.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedChannelPod } from '@corvantile/state/channel/channel-records.ts';
import { useCallback, useEffect } from 'react';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { channelApi } from './channel-client.ts';
import { useChannelStore } from './channel-store.ts';

const running = new Map<number, Promise<readonly CachedChannelPod[]>>();
/** Channels whose last request came to nothing. */
const failed = new Set<number>();

const tick = () => useChannelStore.setState((state) => ({ _tick: state._tick + 1 }));

/** Goes along with a request that is on its way. Rejects when it fails. */
export function fetchChannelPods(channelId: number): Promise<readonly CachedChannelPod[]> {
  const known = running.get(channelId);
  if (known) return known;
  const request = channelApi
    .getPods(channelId)
    .then(
      ({ pods }) => {
        failed.delete(channelId);
        return pods;
      },
      (error: unknown) => {
        failed.add(channelId);
        throw error;
      },
    )
    .finally(() => {
      if (running.get(channelId) === request) running.delete(channelId);
      tick();
    });
  running.set(channelId, request);
  return request;
}

/** What is on its way may be outdated: the next fetch asks anew. */
export function invalidateChannelPods(channelId: number): void {
  running.delete(channelId);
  tick();
}

const NO_PODS: readonly CachedChannelPod[] = [];

export interface ChannelPods {
  pods: readonly CachedChannelPod[];
  /** A request is on its way. */
  loading: boolean;
  /** The last request came to nothing. */
  failed: boolean;
  /** Rejects when it fails. */
  refresh: () => Promise<readonly CachedChannelPod[]>;
}

/** Without a channel there are none, and nothing is asked for. */
export function useChannelPods(channelId: number | null | undefined): ChannelPods {
  const pods = useChannelStore(() => (channelId ? getChannelState().cache.pods(channelId) : NO_PODS));
  const loading = useChannelStore(
    () => channelId !== null && channelId !== undefined && running.has(channelId),
  );
  const hasFailed = useChannelStore(
    () => channelId !== null && channelId !== undefined && failed.has(channelId),
  );
  const refresh = useCallback(
    () => (channelId ? fetchChannelPods(channelId) : Promise.resolve(NO_PODS)),
    [channelId],
  );
  useEffect(() => {
    const refreshQuietly = () =>
      void refresh().catch((error: unknown) => console.warn('Failed to fetch channel pods:', error));
    refreshQuietly();
    return reconnectRegistry.register({ name: 'channel:pods', priority: 'low', fn: refreshQuietly });
  }, [refresh]);
  return { pods, loading, failed: hasFailed, refresh };
}
