// The conversation with a pod's agent, put together from the events that the relay brings: pieces of text become
// messages, updates of a tool call become one tool call, and everything gets its place in time.
import { isJsonObject, type JsonObject, parseJson, parseJsonObject } from '../messages/json-text.ts';

export interface AgentMessage {
  /** "user" for what the user sent; anything else is the agent's. */
  role: string;
  text: string;
  timestamp: number;
  complete: boolean;
}

export interface AgentToolCall {
  id: string;
  name?: string;
  /** "completed" once finished. */
  status?: string;
  args?: unknown;
  result_text?: string;
  error_message?: string;
  /** Absent until a result is known. */
  success?: boolean;
  timestamp: number;
}

export interface AgentPlanStep {
  title: string;
  status: string;
}

export interface AgentThinking {
  text: string;
  timestamp: number;
  complete: boolean;
}

export interface AgentLogEntry {
  level: string;
  message: string;
  timestamp: number;
}

export interface AgentPermissionRequest {
  id: string;
  tool_name?: string;
  args?: unknown;
  description?: string;
}

export interface AgentConfiguration {
  /** Empty when not reported. */
  permission_mode: string;
  model: string;
  supported_permission_modes: readonly string[];
}

/** Parts that didn't change are the same objects in the next session record. */
export interface AgentSession {
  readonly messages: readonly AgentMessage[];
  /** In the order in which they began. */
  readonly tool_calls: readonly AgentToolCall[];
  readonly plan: readonly AgentPlanStep[];
  readonly thinkings: readonly AgentThinking[];
  readonly logs: readonly AgentLogEntry[];
  /** "initializing", "idle", "processing", "waiting_permission" or "stopped". */
  readonly state: string;
  readonly pending_permissions: readonly AgentPermissionRequest[];
  readonly configuration: AgentConfiguration;
}

/** The whole session as the relay sends it after every connection. Every part may be missing. */
export interface AgentSnapshot {
  state?: unknown;
  plan?: unknown;
  toolCalls?: unknown;
  messages?: unknown;
  thinkings?: unknown;
  logs?: unknown;
  pendingPermissions?: unknown;
  configuration?: unknown;
}

const NEW_SESSION: AgentSession = {
  messages: [],
  tool_calls: [],
  plan: [],
  thinkings: [],
  logs: [],
  state: 'idle',
  pending_permissions: [],
  configuration: { permission_mode: '', model: '', supported_permission_modes: [] },
};

/** What the next piece of text may continue. */
type Open = 'message' | 'thinking' | undefined;

interface Conversation {
  session: AgentSession;
  /** Where each tool call stands in the session's list, by its id. */
  readonly toolCallPlaces: Map<string, number>;
  open: Open;
  /** The latest timestamp that was assigned or received; the next one is always later, even if the clocks differ. */
  latest: number;
}

function completeLast<Entry extends { complete: boolean }>(entries: readonly Entry[]): readonly Entry[] {
  const last = entries.at(-1);
  return last && !last.complete ? entries.with(-1, { ...last, complete: true }) : entries;
}

/** Ends the message that is being written. */
function closed(session: AgentSession, open: Open): AgentSession {
  if (open === 'message') return { ...session, messages: completeLast(session.messages) };
  if (open === 'thinking') return { ...session, thinkings: completeLast(session.thinkings) };
  return session;
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

function objectsOf(list: unknown): JsonObject[] {
  return Array.isArray(list) ? list.filter(isJsonObject) : [];
}

function planOf(steps: unknown): AgentPlanStep[] {
  return objectsOf(steps).map(({ title, status }) => ({ title: textOf(title), status: textOf(status) }));
}

function newConversation(latest = 0): Conversation {
  return { session: NEW_SESSION, toolCallPlaces: new Map(), open: undefined, latest };
}

function toolCallOf({ session, toolCallPlaces }: Conversation, id: string): AgentToolCall | undefined {
  const place = toolCallPlaces.get(id);
  return place === undefined ? undefined : session.tool_calls[place];
}

/** Fields that are absent or null say nothing about what is known. */
function definedFields<Fields extends object>(fields: Fields): Partial<Fields> {
  return Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined && value !== null),
  ) as Partial<Fields>;
}

export class AgentSessions {
  readonly #conversations = new Map<string, Conversation>();
  readonly #now: () => number;

  constructor(now: () => number = Date.now) {
    this.#now = now;
  }

  /** The same object until something changes. */
  session(podKey: string): AgentSession | null {
    return this.#conversations.get(podKey)?.session ?? null;
  }

  /** Continues the last message when it has the same role and nothing else happened since. */
  addContentChunk(podKey: string, text: string, role: string): void {
    if (!text) return;
    const conversation = this.#conversation(podKey);
    const last = conversation.session.messages.at(-1);
    if (conversation.open === 'message' && last?.role === role) {
      this.#change(conversation, {
        messages: conversation.session.messages.with(-1, { ...last, text: last.text + text }),
      });
      return;
    }
    this.#close(conversation);
    const message = { role, text, timestamp: this.#stamp(conversation), complete: false };
    this.#change(conversation, { messages: [...conversation.session.messages, message] });
    conversation.open = 'message';
  }

  markLastMessageComplete(podKey: string): void {
    const conversation = this.#conversation(podKey);
    this.#close(conversation);
    this.#change(conversation, { messages: completeLast(conversation.session.messages) });
  }

  addThinking(podKey: string, text: string): void {
    if (!text) return;
    const conversation = this.#conversation(podKey);
    const last = conversation.session.thinkings.at(-1);
    if (conversation.open === 'thinking' && last) {
      this.#change(conversation, {
        thinkings: conversation.session.thinkings.with(-1, { ...last, text: last.text + text }),
      });
      return;
    }
    this.#close(conversation);
    const thinking = { text, timestamp: this.#stamp(conversation), complete: false };
    this.#change(conversation, { thinkings: [...conversation.session.thinkings, thinking] });
    conversation.open = 'thinking';
  }

  /** `json`: `id`, `name`, `status`, `args`, `result_text`, `error_message`, `success`; what is absent stays. */
  updateToolCall(podKey: string, json: string): void {
    const { timestamp: _theirClock, ...update } = definedFields(parseJsonObject(json) ?? {});
    const id = textOf(update.id);
    if (!id) return;
    const conversation = this.#conversation(podKey);
    this.#close(conversation);
    const known = toolCallOf(conversation, id);
    this.#putToolCall(
      conversation,
      known ? { ...known, ...update } : { ...update, id, timestamp: this.#stamp(conversation) },
    );
  }

  /** A result for a tool call that never began is dropped. */
  setToolCallResult(
    podKey: string,
    id: string,
    success: boolean,
    resultText?: string | null,
    errorMessage?: string | null,
  ): void {
    const conversation = this.#conversation(podKey);
    const known = toolCallOf(conversation, id);
    if (!known) return;
    this.#putToolCall(conversation, {
      ...known,
      status: 'completed',
      success,
      result_text: resultText || undefined,
      error_message: errorMessage || undefined,
    });
  }

  /** `stepsJson`: the whole plan. */
  updatePlan(podKey: string, stepsJson: string): void {
    this.#change(this.#conversation(podKey), { plan: planOf(parseJson(stepsJson)) });
  }

  /** `json`: `id`, `tool_name`, `args`, `description`. A request that came again replaces itself. */
  addPermissionRequest(podKey: string, json: string): void {
    const request = parseJsonObject(json);
    if (!request || !textOf(request.id)) return;
    const conversation = this.#conversation(podKey);
    this.#close(conversation);
    const others = conversation.session.pending_permissions.filter(({ id }) => id !== request.id);
    this.#change(conversation, {
      pending_permissions: [...others, request as unknown as AgentPermissionRequest],
    });
  }

  removePermissionRequest(podKey: string, requestId: string): void {
    const conversation = this.#conversation(podKey);
    this.#change(conversation, {
      pending_permissions: conversation.session.pending_permissions.filter(({ id }) => id !== requestId),
    });
  }

  updateState(podKey: string, state: string): void {
    const conversation = this.#conversation(podKey);
    if (state !== 'processing') this.#close(conversation);
    this.#change(conversation, { state });
  }

  addLog(podKey: string, level: string, message: string): void {
    const conversation = this.#conversation(podKey);
    const entry = { level, message, timestamp: this.#stamp(conversation) };
    this.#change(conversation, { logs: [...conversation.session.logs, entry] });
  }

  /**
   * `json`: `permission_mode` and `model`, empty for unchanged, and `supported_permission_modes`, absent for
   * unchanged.
   */
  updateConfiguration(podKey: string, json: string): void {
    const update = parseJsonObject(json) ?? {};
    const conversation = this.#conversation(podKey);
    const known = conversation.session.configuration;
    this.#change(conversation, {
      configuration: {
        permission_mode: textOf(update.permission_mode) || known.permission_mode,
        model: textOf(update.model) || known.model,
        supported_permission_modes: Array.isArray(update.supported_permission_modes)
          ? (update.supported_permission_modes as string[])
          : known.supported_permission_modes,
      },
    });
  }

  /**
   * Replaces the session at once. Entries without a timestamp keep their place on screen, so that a short loss of the
   * connection doesn't reorder the conversation.
   */
  applySnapshot(podKey: string, snapshot: AgentSnapshot): void {
    const before = this.#conversations.get(podKey);
    const conversation = newConversation(before?.latest);
    const placeInTime = (given: unknown, known: { timestamp: number } | undefined): number => {
      const timestamp = typeof given === 'number' && given > 0 ? given : known?.timestamp;
      if (timestamp === undefined) return this.#stamp(conversation);
      conversation.latest = Math.max(conversation.latest, timestamp);
      return timestamp;
    };

    const messages = objectsOf(snapshot.messages).map((message, position) => {
      const known = before?.session.messages[position];
      return {
        role: textOf(message.role),
        text: textOf(message.text),
        timestamp: placeInTime(message.timestamp, known?.role === message.role ? known : undefined),
        complete: true,
      };
    });
    const toolCalls = new Map<string, AgentToolCall>();
    for (const toolCall of objectsOf(snapshot.toolCalls)) {
      const id = textOf(toolCall.toolCallId);
      if (!id) continue;
      const success = typeof toolCall.success === 'boolean' ? toolCall.success : undefined;
      toolCalls.set(id, {
        id,
        name: textOf(toolCall.toolName),
        status: success === undefined ? textOf(toolCall.status) : 'completed',
        args: parseJson(textOf(toolCall.argumentsJson)),
        result_text: textOf(toolCall.resultText) || undefined,
        error_message: textOf(toolCall.errorMessage) || undefined,
        success,
        timestamp: placeInTime(toolCall.timestamp, before && toolCallOf(before, id)),
      });
    }
    for (const id of toolCalls.keys()) conversation.toolCallPlaces.set(id, conversation.toolCallPlaces.size);
    const thinkings = objectsOf(snapshot.thinkings)
      .filter((thinking) => textOf(thinking.text))
      .map((thinking, position) => ({
        text: textOf(thinking.text),
        timestamp: placeInTime(thinking.timestamp, before?.session.thinkings[position]),
        complete: true,
      }));
    const logs = objectsOf(snapshot.logs)
      .filter((entry) => textOf(entry.level) && textOf(entry.message))
      .map((entry, position) => ({
        level: textOf(entry.level),
        message: textOf(entry.message),
        timestamp: placeInTime(entry.timestamp, before?.session.logs[position]),
      }));
    const permissions = objectsOf(snapshot.pendingPermissions).map((request) => ({
      id: textOf(request.requestId),
      tool_name: textOf(request.toolName),
      args: parseJson(textOf(request.argumentsJson)),
      description: textOf(request.description),
    }));
    const configuration = isJsonObject(snapshot.configuration) ? snapshot.configuration : {};

    conversation.session = {
      messages,
      tool_calls: [...toolCalls.values()],
      plan: planOf(snapshot.plan),
      thinkings,
      logs,
      state: textOf(snapshot.state) || 'idle',
      pending_permissions: permissions,
      configuration: {
        permission_mode: textOf(configuration.permissionMode),
        model: textOf(configuration.model),
        supported_permission_modes: Array.isArray(configuration.supportedPermissionModes)
          ? (configuration.supportedPermissionModes as string[])
          : [],
      },
    };
    this.#reopenLast(conversation);
    this.#conversations.set(podKey, conversation);
  }

  clear(podKey: string): void {
    this.#conversations.delete(podKey);
  }

  /** While the agent works, its latest entry may still be growing. */
  #reopenLast(conversation: Conversation): void {
    const { session } = conversation;
    if (session.state !== 'processing') return;
    const message = session.messages.at(-1);
    const thinking = session.thinkings.at(-1);
    // Not the latest time of the conversation: that may be of this machine's clock, or of a log entry beside the text.
    const entries = [message, thinking, session.tool_calls.at(-1)];
    const latest = Math.max(...entries.map((entry) => entry?.timestamp ?? 0));
    if (message?.timestamp === latest && message.role !== 'user') {
      conversation.open = 'message';
      this.#change(conversation, { messages: session.messages.with(-1, { ...message, complete: false }) });
    } else if (thinking?.timestamp === latest) {
      conversation.open = 'thinking';
      this.#change(conversation, { thinkings: session.thinkings.with(-1, { ...thinking, complete: false }) });
    }
  }

  #conversation(podKey: string): Conversation {
    let conversation = this.#conversations.get(podKey);
    if (!conversation) {
      conversation = newConversation();
      this.#conversations.set(podKey, conversation);
    }
    return conversation;
  }

  #change(conversation: Conversation, change: Partial<AgentSession>): void {
    conversation.session = { ...conversation.session, ...change };
  }

  /** In its place, or at the end when it is new. */
  #putToolCall(conversation: Conversation, toolCall: AgentToolCall): void {
    const { session, toolCallPlaces } = conversation;
    const place = toolCallPlaces.get(toolCall.id) ?? session.tool_calls.length;
    toolCallPlaces.set(toolCall.id, place);
    const toolCalls = [...session.tool_calls];
    toolCalls[place] = toolCall;
    this.#change(conversation, { tool_calls: toolCalls });
  }

  #close(conversation: Conversation): void {
    conversation.session = closed(conversation.session, conversation.open);
    conversation.open = undefined;
  }

  #stamp(conversation: Conversation): number {
    conversation.latest = Math.max(conversation.latest + 1, this.#now());
    return conversation.latest;
  }
}
