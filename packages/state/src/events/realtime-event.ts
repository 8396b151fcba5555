// A realtime event of the service, and functions that read its type and its data.
import { type DescMessage, fromJson, type JsonValue, type MessageShape } from '@bufbuild/protobuf';
import {
  EVENT_DATA,
  type EventFamily,
  type EventMessage,
  type EventType,
  isEventType,
  type MessageEventType,
} from '@corvantile/schema/event-types.ts';

export interface RealtimeEvent {
  /** A family and an event, such as "pod:status_changed", or "notification". A newer service may send unknown ones. */
  readonly type: string;
  readonly data: unknown;
}

/** An event of the table, or one of the given types: a `switch` over its type knows all cases. */
export type KnownEvent<Type extends EventType = EventType> = {
  [Each in Type]: { readonly type: Each; readonly data: unknown };
}[Type];

export type EventOf<Family extends EventFamily> = KnownEvent<Extract<EventType, `${Family}:${string}`>>;

export function isKnownEvent(event: RealtimeEvent): event is KnownEvent {
  return isEventType(event.type);
}

export function isEventOf<Family extends EventFamily>(
  event: RealtimeEvent,
  family: Family,
): event is EventOf<Family> {
  return isKnownEvent(event) && event.type.startsWith(`${family}:`);
}

/** The data of an event, as the message that the table names for its type. */
export function dataOf<Type extends MessageEventType>(event: {
  readonly type: Type;
  readonly data: unknown;
}): EventMessage<Type> {
  return decodeEventData(EVENT_DATA[event.type], event.data) as EventMessage<Type>;
}

/** An event's data as the given message. Fields that the message doesn't define are ignored; a wrong type throws. */
export function decodeEventData<Message extends DescMessage>(
  message: Message,
  data: unknown,
): MessageShape<Message> {
  return fromJson(message, (data ?? {}) as JsonValue, { ignoreUnknownFields: true });
}
