// A realtime event of the service, and the way to read its data.
import { type DescMessage, fromJson, type JsonValue, type MessageShape } from '@bufbuild/protobuf';

export interface RealtimeEvent {
  /** A family and an event, such as "pod:status_changed", or "notification". */
  readonly type: string;
  readonly data: unknown;
}

/** An event's data as the given message. Fields that the message doesn't define are ignored; a wrong type throws. */
export function decodeEventData<Message extends DescMessage>(
  message: Message,
  data: unknown,
): MessageShape<Message> {
  return fromJson(message, (data ?? {}) as JsonValue, { ignoreUnknownFields: true });
}
