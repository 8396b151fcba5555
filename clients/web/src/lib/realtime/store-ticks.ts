// Makes components read a domain's cache again, after snapshots from the host and realtime events.

import type { StoreTicks } from '@corvantile/desktop-adapter/realtime-mirror.ts';
import type { StoreApi } from 'zustand';
import { useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';
import { useChannelMessageStore } from '@/lib/channels/channel-message-store.ts';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { useMeshStore } from '@/lib/mesh/mesh-store.ts';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { useRunnerStore } from '@/lib/runners/runner-store.ts';
import { useTicketStore } from '@/lib/tickets/ticket-store.ts';

type TickingStore = Pick<StoreApi<{ _tick: number }>, 'setState'>;

/**
 * Counts up from the current state, so two ticks in a row turn 4 into 6. Zustand merges the
 * result, which leaves the other fields of the store as they are.
 */
const tick = (store: TickingStore) => store.setState((state) => ({ _tick: state._tick + 1 }));

export const storeTicks = {
  pod: () => tick(usePodStore),
  runner: () => tick(useRunnerStore),
  autopilot: () => tick(useAutopilotStore),
  mesh: () => tick(useMeshStore),
  ticket: () => tick(useTicketStore),
  // Channel data is spread over two stores, and components of either must read again.
  channel() {
    tick(useChannelStore);
    // Both counters change in one `setState`, so subscribers of the message store are notified
    // once instead of twice.
    useChannelMessageStore.setState((state) => ({
      _messagesTick: state._messagesTick + 1,
      _unreadTick: state._unreadTick + 1,
    }));
  },
} satisfies StoreTicks & { ticket: () => void };
