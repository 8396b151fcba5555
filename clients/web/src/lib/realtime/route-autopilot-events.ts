// Handles events of autopilot controllers. Their state follows in a snapshot from the host.

import type { EventOf } from '@corvantile/state/events/realtime-event.ts';
import { useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';
import { storeTicks } from './store-ticks.ts';

export function handleAutopilotEvent(event: EventOf<'autopilot'>): void {
  switch (event.type) {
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
      event satisfies never;
  }
}
