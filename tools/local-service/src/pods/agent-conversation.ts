// The conversation between the users and the agent of a pod, in the form of the agent protocol: events as they come,
// and a snapshot of everything for clients that join later.

export interface PlanStep {
  title: string;
  status: 'pending' | 'in_progress' | 'completed';
}

export interface ToolCall {
  toolCallId: string;
  toolName: string;
  status: 'running' | 'completed';
  argumentsJson: string;
  success?: boolean;
  resultText?: string;
  errorMessage?: string;
  timestamp: number;
}

export interface PermissionRequest {
  requestId: string;
  toolName: string;
  argumentsJson: string;
  description: string;
}

export type SessionState = 'initializing' | 'idle' | 'processing' | 'waiting_permission' | 'stopped';

export type AgentEvent =
  | { type: 'contentChunk'; text: string; role: 'user' | 'assistant' }
  | ({ type: 'toolCallUpdate' } & ToolCall)
  | { type: 'toolCallResult'; toolCallId: string; success: boolean; resultText: string; errorMessage: string }
  | { type: 'planUpdate'; steps: PlanStep[] }
  | { type: 'thinkingUpdate'; text: string }
  | ({ type: 'permissionRequest' } & PermissionRequest)
  | { type: 'sessionState'; state: SessionState }
  | { type: 'log'; level: 'warn' | 'error' | 'info'; message: string }
  | { type: 'configChanged'; permissionMode: string; model: string }
  | { type: 'configChangeFailed'; field: string; value: string; message: string };

const BESIDE_THE_TEXT = new Set<AgentEvent['type']>([
  'planUpdate',
  'toolCallResult',
  'log',
  'configChanged',
  'configChangeFailed',
]);

/**
 * A snapshot is one message, and clients take none of any size. The whole text of a result reaches those that are connected
 * when it comes.
 */
const MOST_RESULT_CHARACTERS = 10_000;

export class AgentConversation {
  state: SessionState = 'idle';
  permissionMode = 'default';
  model = 'demo-large';
  readonly supportedPermissionModes = ['default', 'acceptEdits', 'bypassPermissions', 'dontAsk'];
  readonly pendingPermissions = new Map<string, PermissionRequest>();
  readonly #messages: { text: string; role: 'user' | 'assistant'; timestamp: number }[] = [];
  readonly #toolCalls = new Map<string, ToolCall>();
  readonly #thinkings: { text: string; timestamp: number }[] = [];
  readonly #logs: { level: string; message: string; timestamp: number }[] = [];
  #plan: PlanStep[] = [];
  #latest = 0;
  /** Whether the next piece of text continues the last message, or the last thought. */
  #open: 'message' | 'thinking' | undefined;

  /** `at` is the time of an event that is read back. */
  apply(event: AgentEvent, at = Date.now()): void {
    // No two things at the same time: their times say in which order a snapshot is read.
    this.#latest = Math.max(this.#latest + 1, at);
    const timestamp = this.#latest;
    const continued = this.#open;
    // The agent goes on in the middle of a sentence after these.
    if (!BESIDE_THE_TEXT.has(event.type)) this.#open = undefined;
    switch (event.type) {
      case 'contentChunk': {
        const last = this.#messages.at(-1);
        if (continued === 'message' && last?.role === event.role) last.text += event.text;
        else this.#messages.push({ text: event.text, role: event.role, timestamp });
        this.#open = 'message';
        break;
      }
      case 'thinkingUpdate': {
        const last = this.#thinkings.at(-1);
        if (continued === 'thinking' && last) last.text += event.text;
        else this.#thinkings.push({ text: event.text, timestamp });
        this.#open = 'thinking';
        break;
      }
      case 'toolCallUpdate': {
        const { type: _type, ...call } = event;
        const begun = this.#toolCalls.get(call.toolCallId)?.timestamp ?? timestamp;
        this.#toolCalls.set(call.toolCallId, { ...call, timestamp: begun });
        break;
      }
      case 'toolCallResult': {
        const call = this.#toolCalls.get(event.toolCallId);
        const { type: _type, ...result } = event;
        if (call) this.#toolCalls.set(call.toolCallId, { ...call, ...result, status: 'completed' });
        break;
      }
      case 'planUpdate':
        this.#plan = event.steps;
        break;
      case 'permissionRequest': {
        const { type: _type, ...request } = event;
        this.pendingPermissions.set(request.requestId, request);
        break;
      }
      case 'sessionState':
        this.state = event.state;
        break;
      case 'log':
        this.#logs.push({ level: event.level, message: event.message, timestamp });
        break;
      case 'configChanged':
        this.permissionMode = event.permissionMode;
        this.model = event.model;
        break;
      case 'configChangeFailed':
        break;
    }
  }

  /** Tools whose result is still to come. */
  get runningTools(): ToolCall[] {
    return [...this.#toolCalls.values()].filter(({ status }) => status === 'running');
  }

  snapshot() {
    return {
      state: this.state,
      plan: this.#plan,
      toolCalls: [...this.#toolCalls.values()].map(withShortResult),
      messages: this.#messages,
      thinkings: this.#thinkings,
      logs: this.#logs,
      pendingPermissions: [...this.pendingPermissions.values()],
      configuration: {
        permissionMode: this.permissionMode,
        model: this.model,
        supportedPermissionModes: this.supportedPermissionModes,
      },
    };
  }
}

function withShortResult(call: ToolCall): ToolCall {
  const { resultText = '', errorMessage = '' } = call;
  if (Math.max(resultText.length, errorMessage.length) <= MOST_RESULT_CHARACTERS) return call;
  return { ...call, resultText: shortened(resultText), errorMessage: shortened(errorMessage) };
}

function shortened(text: string): string {
  const left = text.length - MOST_RESULT_CHARACTERS;
  return left > 0 ? `${text.slice(0, MOST_RESULT_CHARACTERS)}\n… ${left} more characters` : text;
}
