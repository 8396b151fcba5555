// The window's sessions with the agents of pods. The relay brings their events; the session store writes them here
// and reads back what screens show.
import {
  AddPermissionRequestRequestSchema,
  UpdateConfigurationRequestSchema,
  UpdatePlanRequestSchema,
  UpdateToolCallRequestSchema,
} from '@corvantile/schema/acp_state';
import { type AgentSession, AgentSessions, type AgentSnapshot } from '@corvantile/state/acp/agent-session.ts';
import { decodeMessage, type EncodedMessage } from '@corvantile/state/messages/encoded.ts';

export class DesktopAcpManager {
  readonly #sessions: AgentSessions;

  constructor(now: () => number = Date.now) {
    this.#sessions = new AgentSessions(now);
  }

  /** The live session: the same object until it changes, and so are the parts that didn't change. */
  get_session_json(podKey: string): AgentSession | null {
    return this.#sessions.session(podKey);
  }

  /** Replaces the session with the one that the relay sent, in one step. */
  apply_snapshot(podKey: string, snapshot: AgentSnapshot): void {
    this.#sessions.applySnapshot(podKey, snapshot);
  }

  add_content_chunk(podKey: string, text: string, role: string): void {
    this.#sessions.addContentChunk(podKey, text, role);
  }

  mark_last_message_complete(podKey: string): void {
    this.#sessions.markLastMessageComplete(podKey);
  }

  update_tool_call(request: EncodedMessage): void {
    const { podKey, toolCallJson } = decodeMessage(UpdateToolCallRequestSchema, request);
    this.#sessions.updateToolCall(podKey, toolCallJson);
  }

  set_tool_call_result(
    podKey: string,
    toolCallId: string,
    success: boolean,
    resultText?: string | null,
    errorMessage?: string | null,
  ): void {
    this.#sessions.setToolCallResult(podKey, toolCallId, success, resultText, errorMessage);
  }

  update_plan(request: EncodedMessage): void {
    const { podKey, stepsJson } = decodeMessage(UpdatePlanRequestSchema, request);
    this.#sessions.updatePlan(podKey, stepsJson);
  }

  add_thinking(podKey: string, text: string): void {
    this.#sessions.addThinking(podKey, text);
  }

  add_permission_request(request: EncodedMessage): void {
    const { podKey, requestJson } = decodeMessage(AddPermissionRequestRequestSchema, request);
    this.#sessions.addPermissionRequest(podKey, requestJson);
  }

  remove_permission_request(podKey: string, requestId: string): void {
    this.#sessions.removePermissionRequest(podKey, requestId);
  }

  update_session_state(podKey: string, state: string): void {
    this.#sessions.updateState(podKey, state);
  }

  add_log(podKey: string, level: string, message: string): void {
    this.#sessions.addLog(podKey, level, message);
  }

  update_configuration(request: EncodedMessage): void {
    const { podKey, configJson } = decodeMessage(UpdateConfigurationRequestSchema, request);
    this.#sessions.updateConfiguration(podKey, configJson);
  }

  clear_session(podKey: string): void {
    this.#sessions.clear(podKey);
  }
}
