// The conversation with a pod's agent as screens read it, and how it stands in the window's agent sessions.
import type {
  AgentPermissionRequest,
  AgentSession,
  AgentToolCall,
} from '@corvantile/state/acp/agent-session.ts';

export interface AcpMessage {
  /** "user" for what the user sent; anything else is the agent's. */
  readonly role: string;
  readonly text: string;
  readonly timestamp: number;
  /** False while more of the text may come. */
  readonly complete?: boolean;
}

export interface AcpToolCall {
  readonly toolCallId: string;
  readonly toolName: string;
  /** "completed" once finished. */
  readonly status: string;
  /** Empty when there are none. */
  readonly argumentsJson: string;
  readonly resultText?: string;
  readonly errorMessage?: string;
  /** Absent until a result is known. */
  readonly success?: boolean;
  readonly timestamp?: number;
}

export interface AcpPlanStep {
  readonly title: string;
  /** "completed", "in_progress", or anything else for a step not begun. */
  readonly status: string;
}

export interface AcpThinking {
  readonly text: string;
  readonly timestamp: number;
  readonly complete: boolean;
}

export interface AcpLogEntry {
  /** "warn" or "error". */
  readonly level: string;
  readonly message: string;
  readonly timestamp: number;
}

export interface AcpPermissionRequest {
  readonly requestId: string;
  /** "AskUserQuestion" marks a question to the user. */
  readonly toolName: string;
  /** Empty when there are none. */
  readonly argumentsJson: string;
  readonly description: string;
}

/** What the agent has not reported is empty. */
export interface AcpConfiguration {
  readonly permissionMode: string;
  readonly model: string;
  readonly supportedPermissionModes: readonly string[];
}

/** What didn't change is the same object in the pod's next session. */
export interface AcpSession {
  readonly messages: readonly AcpMessage[];
  /** In the order in which they began. */
  readonly toolCalls: readonly AcpToolCall[];
  readonly plan: readonly AcpPlanStep[];
  readonly thinkings: readonly AcpThinking[];
  readonly logs: readonly AcpLogEntry[];
  /** "initializing", "idle", "processing", "waiting_permission" or "stopped". */
  readonly state: string;
  readonly pendingPermissions: readonly AcpPermissionRequest[];
  readonly configuration: AcpConfiguration;
}

export const EMPTY_CONFIGURATION: AcpConfiguration = {
  permissionMode: '',
  model: '',
  supportedPermissionModes: [],
};

export const EMPTY_SESSION: AcpSession = {
  messages: [],
  toolCalls: [],
  plan: [],
  thinkings: [],
  logs: [],
  state: 'idle',
  pendingPermissions: [],
  configuration: EMPTY_CONFIGURATION,
};

/** Caches the converted form of each record, so that a long session costs only its new records. */
function onceEach<From extends object, To>(convert: (from: From) => To): (from: From) => To {
  const converted = new WeakMap<From, To>();
  return (from) => {
    let to = converted.get(from);
    if (to === undefined) {
      to = convert(from);
      converted.set(from, to);
    }
    return to;
  };
}

const jsonText = (value: unknown) => (value === undefined || value === null ? '' : JSON.stringify(value));

const toolCallFromCore = onceEach(
  (toolCall: AgentToolCall): AcpToolCall => ({
    toolCallId: toolCall.id,
    toolName: toolCall.name ?? '',
    status: toolCall.status ?? '',
    argumentsJson: jsonText(toolCall.args),
    resultText: toolCall.result_text,
    errorMessage: toolCall.error_message,
    success: toolCall.success,
    timestamp: toolCall.timestamp,
  }),
);

const toolCallsFromCore = onceEach((toolCalls: readonly AgentToolCall[]): readonly AcpToolCall[] =>
  toolCalls.map(toolCallFromCore),
);

const permissionRequestsFromCore = onceEach(
  (requests: readonly AgentPermissionRequest[]): readonly AcpPermissionRequest[] =>
    requests.map((request) => ({
      requestId: request.id,
      toolName: request.tool_name ?? '',
      argumentsJson: jsonText(request.args),
      description: request.description ?? '',
    })),
);

const configurationFromCore = onceEach(
  (configuration: AgentSession['configuration']): AcpConfiguration => ({
    permissionMode: configuration.permission_mode,
    model: configuration.model,
    supportedPermissionModes: configuration.supported_permission_modes,
  }),
);

export function sessionFromCore(session: AgentSession): AcpSession {
  return {
    messages: session.messages,
    toolCalls: toolCallsFromCore(session.tool_calls),
    plan: session.plan,
    thinkings: session.thinkings,
    logs: session.logs,
    state: session.state,
    pendingPermissions: permissionRequestsFromCore(session.pending_permissions),
    configuration: configurationFromCore(session.configuration),
  };
}

const parsedArguments = (argumentsJson: string | undefined): unknown =>
  argumentsJson ? JSON.parse(argumentsJson) : null;

/** Throws when the arguments are no JSON. */
export function toolCallToCore(toolCall: AcpToolCall): string {
  return JSON.stringify({
    id: toolCall.toolCallId,
    name: toolCall.toolName,
    status: toolCall.status,
    args: parsedArguments(toolCall.argumentsJson),
    result_text: toolCall.resultText,
    error_message: toolCall.errorMessage,
    success: toolCall.success,
    timestamp: toolCall.timestamp,
  });
}

/** Throws when the arguments are no JSON. */
export function permissionRequestToCore(request: AcpPermissionRequest): string {
  return JSON.stringify({
    id: request.requestId,
    tool_name: request.toolName,
    args: parsedArguments(request.argumentsJson),
    description: request.description,
  });
}
