// Realtime events: one WebSocket a client and organisation, one event a text frame, its data in the JSON form of the
// message that belongs to the type.
import { create, type DescMessage, type MessageInitShape, toJson } from '@bufbuild/protobuf';
import * as data from '@corvantile/schema/events';
import type { WebSocket } from 'ws';

const EVENT_DATA = {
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
} satisfies Record<string, DescMessage>;

export type EventType = keyof typeof EVENT_DATA;

interface Listener {
  socket: WebSocket;
  orgId: bigint;
  userId: bigint;
}

export class EventHub {
  readonly #listeners = new Set<Listener>();

  attach(socket: WebSocket, orgId: bigint, userId: bigint): void {
    const listener = { socket, orgId, userId };
    this.#listeners.add(listener);
    socket.on('close', () => this.#listeners.delete(listener));
  }

  /** Tells every connected member of the organisation, or only the given people in it. */
  publish<T extends EventType>(
    orgId: bigint,
    type: T,
    eventData: MessageInitShape<(typeof EVENT_DATA)[T]>,
    onlyUsers?: Iterable<bigint>,
  ): void {
    const schema: DescMessage = EVENT_DATA[type];
    const json = toJson(schema, create(schema, eventData), {
      alwaysEmitImplicit: true,
      useProtoFieldName: true,
    });
    this.publishJson(orgId, type, json, onlyUsers);
  }

  /** For events whose data is no message, such as "blockstore:op". */
  publishJson(orgId: bigint, type: string, json: unknown, onlyUsers?: Iterable<bigint>): void {
    const audience = onlyUsers && new Set(onlyUsers);
    const text = JSON.stringify({ type, data: json });
    for (const listener of this.#listeners) {
      if (listener.orgId !== orgId || (audience && !audience.has(listener.userId))) continue;
      listener.socket.send(text);
    }
  }

  /** Ends connections of people who lost the organisation; without a person those of all its members. */
  disconnect(orgId: bigint, userId?: bigint): void {
    for (const listener of this.#listeners) {
      if (listener.orgId !== orgId || (userId !== undefined && listener.userId !== userId)) continue;
      listener.socket.close(4403, 'No longer a member');
    }
  }

  /** Breaks every connection without a goodbye, as a failing network does. */
  cutAll(): void {
    for (const listener of this.#listeners) listener.socket.terminate();
  }
}
