// Routes events by their family. A family without a route doesn't compile, and neither does a route that leaves out an event
// of its family: each ends with `event satisfies never`.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import type { EventFamily } from '@corvantile/schema/event-types.ts';
import { type EventOf, isKnownEvent, type RealtimeEvent } from '@corvantile/state/events/realtime-event.ts';

export type EventRoutes = { readonly [Family in EventFamily]: (event: EventOf<Family>) => void };

/**
 * `others` gets the events without a family, such as notifications. Unknown events, which a newer service may send, are
 * logged and ignored.
 */
export function routeEvent(
  event: RealtimeEvent,
  routes: EventRoutes,
  others: (event: RealtimeEvent) => void,
): void {
  const isKnown = isKnownEvent(event);
  if (!isKnown) logger.debug('realtime', `ignored an event of the unknown type "${event.type}"`);
  const family = /^(\w+):/.exec(event.type)?.[1] ?? '';
  if (!Object.hasOwn(routes, family)) others(event);
  else if (isKnown) (routes[family as EventFamily] as typeof others)(event);
}
