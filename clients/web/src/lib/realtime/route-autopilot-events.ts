// What this window does about events of autopilot controllers. Their state follows in a snapshot from the host.

import { useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';
import type { RealtimeEvent } from './event-subscriptions.ts';
import { storeTicks } from './store-ticks.ts';
import { logUnknownEvent } from './unknown-event.ts';

export function handleAutopilotEvent({ type }: RealtimeEvent): void {
  switch (type) {
    case 'autopilot:status_changed':
    case 'autopilot:iteration':
    case 'autopilot:thinking':
    case 'autopilot:terminated':
      storeTicks.autopilot();
      return;
    case 'autopilot:created':
      void useAutopilotStore.getState().fetchAutopilotControllers({ silent: true });
      return;
    default:
      logUnknownEvent(type);
  }
}
