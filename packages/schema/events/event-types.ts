// Every realtime event of the service, with the message that its data holds in JSON form. The service sends by this
// table, and core, host and windows read by it: an event that isn't listed here, or that a window has no route for,
// does not compile.
import type { DescMessage, MessageShape } from '@bufbuild/protobuf';
import * as data from '../gen/events/v1/events_pb.js';

export const EVENT_DATA = {
  'pod:created': data.PodEventDataSchema,
  'pod:restarting': data.PodEventDataSchema,
  'pod:status_changed': data.PodStatusChangedEventDataSchema,
  'pod:terminated': data.PodStatusChangedEventDataSchema,
  'pod:agent_status_changed': data.PodAgentStatusChangedEventDataSchema,
  'pod:title_changed': data.PodTitleChangedEventDataSchema,
  'pod:alias_changed': data.PodAliasChangedEventDataSchema,
  'pod:perpetual_changed': data.PodPerpetualChangedEventDataSchema,
  'pod:init_progress': data.PodInitProgressEventDataSchema,
  'channel:message': data.ChannelMessageEventDataSchema,
  'channel:message_edited': data.ChannelMessageEventDataSchema,
  'channel:message_deleted': data.ChannelMessageDeletedEventDataSchema,
  'channel:member_added': data.ChannelMemberChangedEventDataSchema,
  'channel:member_removed': data.ChannelMemberChangedEventDataSchema,
  'runner:online': data.RunnerEventDataSchema,
  'runner:offline': data.RunnerEventDataSchema,
  'runner:updated': data.RunnerEventDataSchema,
  'autopilot:created': data.AutopilotControllerEventDataSchema,
  'autopilot:status_changed': data.AutopilotControllerEventDataSchema,
  'autopilot:terminated': data.AutopilotControllerEventDataSchema,
  'autopilot:iteration': data.AutopilotIterationEventDataSchema,
  'autopilot:thinking': data.AutopilotThinkingEventDataSchema,
  'loop_run:started': data.LoopRunEventDataSchema,
  'loop_run:completed': data.LoopRunEventDataSchema,
  'loop_run:failed': data.LoopRunEventDataSchema,
  'loop_run:warning': data.LoopRunWarningEventDataSchema,
  'ticket:created': data.TicketEventDataSchema,
  'ticket:updated': data.TicketEventDataSchema,
  'ticket:status_changed': data.TicketEventDataSchema,
  'ticket:moved': data.TicketEventDataSchema,
  'ticket:deleted': data.TicketEventDataSchema,
  'mr:created': data.MrEventDataSchema,
  'mr:updated': data.MrEventDataSchema,
  'mr:merged': data.MrEventDataSchema,
  'mr:closed': data.MrEventDataSchema,
  'pipeline:updated': data.PipelineEventDataSchema,
  notification: data.NotificationPayloadEventDataSchema,
  // An entry of the operation log as plain JSON; the README beside this folder describes it.
  'blockstore:op': undefined,
} satisfies Record<string, DescMessage | undefined>;

type EventData = typeof EVENT_DATA;

export type EventType = keyof EventData;

/** What stands before the colon. A notification belongs to no family. */
export type EventFamily = EventType extends infer Type
  ? Type extends `${infer Family}:${string}`
    ? Family
    : never
  : never;

/** The events whose data is a message. */
export type MessageEventType = { [T in EventType]: EventData[T] extends DescMessage ? T : never }[EventType];

export type EventMessage<Type extends MessageEventType> = MessageShape<EventData[Type]>;

/** A newer service may send events that this version doesn't know. */
export function isEventType(type: string): type is EventType {
  return Object.hasOwn(EVENT_DATA, type);
}
