// Handles events of autopilot controllers. Their state follows in a snapshot from the host.

import type { EventOf } from '@corvantile/state/events/realtime-event.ts';
import { useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';
import { storeTicks } from './store-ticks.ts';
import { ThrottledWork } from './throttled-work.ts';

const LIST_REFETCH_EVERY_MS = 500;

export const newAutopilotRefetch = () =>
  new ThrottledWork(
    LIST_REFETCH_EVERY_MS,
    () => void useAutopilotStore.getState().fetchAutopilotControllers({ silent: true }),
  );

export function handleAutopilotEvent(event: EventOf<'autopilot'>, refetch: ThrottledWork): void {
  switch (event.type) {
    case 'autopilot:status_changed':
    case 'autopilot:iteration':
    case 'autopilot:thinking':
    case 'autopilot:terminated':
      storeTicks.autopilot();
      return;
    case 'autopilot:created':
      refetch.ask();
      return;
    default:
      event satisfies never;
  }
}
