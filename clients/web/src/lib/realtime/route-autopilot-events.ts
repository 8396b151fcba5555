// What this window does about events of autopilot controllers. Their state follows in a snapshot from the host.

import { useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';
import type { RealtimeEvent } from './event-subscriptions.ts';
import { logUnknownEvent } from './unknown-event.ts';

export function handleAutopilotEvent({ type }: RealtimeEvent): void {
  switch (type) {
    case 'autopilot:status_changed':
    case 'autopilot:iteration':
    case 'autopilot:thinking':
    case 'autopilot:terminated':
      useAutopilotStore.setState((state) => ({ _tick: state._tick + 1 }));
      return;
    case 'autopilot:created':
      void useAutopilotStore.getState().fetchAutopilotControllers();
      return;
    default:
      logUnknownEvent(type);
  }
}
