// The conversations with the agents of pods, for screens. Events are written into the window's agent sessions; this store
// publishes their state after every write.
import { getAcpManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import {
  AddPermissionRequestRequestSchema,
  UpdateConfigurationRequestSchema,
  UpdatePlanRequestSchema,
  UpdateToolCallRequestSchema,
} from '@corvantile/schema/acp_state';
import type { AgentSnapshot } from '@corvantile/state/acp/agent-session.ts';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { create } from 'zustand';
import {
  type AcpConfiguration,
  type AcpPermissionRequest,
  type AcpPlanStep,
  type AcpSession,
  type AcpToolCall,
  EMPTY_SESSION,
  permissionRequestToCore,
  sessionFromCore,
  toolCallToCore,
} from './acp-session.ts';

export interface AcpSessionState {
  /**
   * Grows by one with every refresh, also when the refresh took the pod's session away.
   */
  _tick: number;
  /** By pod key. */
  cache: ReadonlyMap<string, AcpSession>;

  /** Replaces the pod's session by what the relay sent, in one step. */
  applySnapshot(podKey: string, snapshot: AgentSnapshot): void;
  /** A piece of text: continues the last message of that role, or begins one. */
  addContentChunk(podKey: string, text: string, role: string): void;
  markLastMessageComplete(podKey: string): void;
  /**
   * Throws when argumentsJson is neither empty nor JSON. The session is then not written.
   */
  updateToolCall(podKey: string, toolCall: AcpToolCall): void;
  /**
   * Finishes a call that updateToolCall has announced: a running call given success true reads as
   * "completed" afterwards.
   */
  setToolCallResult(
    podKey: string,
    toolCallId: string,
    success: boolean,
    resultText?: string,
    errorMessage?: string,
  ): void;
  /** The whole plan. */
  updatePlan(podKey: string, steps: readonly AcpPlanStep[]): void;
  addThinking(podKey: string, text: string): void;
  addPermissionRequest(podKey: string, request: AcpPermissionRequest): void;
  /**
   * Must bear a request that is already gone. A BroadcastChannel message also reaches the other
   * channel objects of the window that posted it, so the window where the user answered can remove
   * the same request twice.
   */
  removePermissionRequest(podKey: string, requestId: string): void;
  updateSessionState(podKey: string, state: string): void;
  addLog(podKey: string, level: string, message: string): void;
  /** What is absent or empty stays. */
  updateConfiguration(podKey: string, configuration: Partial<AcpConfiguration>): void;
  /**
   * Also takes the pod out of the cache, so screens fall back to the empty session.
   * keepConversation calls it for the pod whose last panel was closed the longest ago.
   */
  clearSession(podKey: string): void;
}

/**
 * Gives undefined both when there is no session and when reading fails. The refresh treats the two
 * alike and drops the pod from the cache.
 */
function readSessionFromCore(podKey: string): AcpSession | undefined {
  try {
    const session = getAcpManager().get_session_json(podKey);
    return session ? sessionFromCore(session) : undefined;
  } catch (failure) {
    // Logged and not thrown, because the write before it has already happened and its caller could
    // undo nothing.
    logger.error('acp', `Reading the agent session of ${podKey} failed: ${String(failure)}`);
    return undefined;
  }
}

/**
 * The cache is a copy for screens: actions change the window's agent sessions and read the result
 * back. A change made to the cache alone would be lost at the pod's next write.
 */
export const useAcpSessionStore = create<AcpSessionState>()((set) => {
  const refreshAcpSessionCache = (podKey: string) => {
    const session = readSessionFromCore(podKey);
    set((state) => {
      // A new map makes the change visible to whoever selects the cache, as zustand compares by
      // identity. The entries of other pods stay the same objects, so their screens don't render
      // again.
      const cache = new Map(state.cache);
      if (session) cache.set(podKey, session);
      else cache.delete(podKey);
      return { cache, _tick: state._tick + 1 };
    });
  };
  /** An action that writes into the pod's session and then shows it. */
  const writing =
    <Rest extends unknown[]>(
      write: (manager: ReturnType<typeof getAcpManager>, podKey: string, ...rest: Rest) => void,
    ) =>
    (podKey: string, ...rest: Rest) => {
      // The manager is asked for at each call, so creating the store on import doesn't need one
      // yet.
      write(getAcpManager(), podKey, ...rest);
      // Runs in the same turn as the write, so a caller can read the new session as soon as the
      // action returns. If the write throws, this is skipped and the cache keeps the last session.
      refreshAcpSessionCache(podKey);
    };

  // Nothing is read at creation. A session that exists already shows only after the first action
  // for its pod.
  return {
    _tick: 0,
    cache: new Map(),

    applySnapshot: writing((manager, podKey, snapshot) => manager.apply_snapshot(podKey, snapshot)),
    addContentChunk: writing((manager, podKey, text, role) => manager.add_content_chunk(podKey, text, role)),
    markLastMessageComplete: writing((manager, podKey) => manager.mark_last_message_complete(podKey)),
    updateToolCall: writing((manager, podKey, toolCall) => {
      // The arguments travel as parsed JSON, not as text: an empty argumentsJson becomes null and
      // reads back as empty, and spaces between the tokens are lost on the way.
      const fields = { podKey, toolCallJson: toolCallToCore(toolCall) };
      manager.update_tool_call(encodeMessage(UpdateToolCallRequestSchema, fields));
    }),
    setToolCallResult: writing((manager, podKey, toolCallId, success, resultText, errorMessage) =>
      manager.set_tool_call_result(podKey, toolCallId, success, resultText, errorMessage),
    ),
    updatePlan: writing((manager, podKey, steps) => {
      const fields = { podKey, stepsJson: JSON.stringify(steps) };
      manager.update_plan(encodeMessage(UpdatePlanRequestSchema, fields));
    }),
    addThinking: writing((manager, podKey, text) => manager.add_thinking(podKey, text)),
    addPermissionRequest: writing((manager, podKey, request) => {
      const fields = { podKey, requestJson: permissionRequestToCore(request) };
      manager.add_permission_request(encodeMessage(AddPermissionRequestRequestSchema, fields));
    }),
    removePermissionRequest: writing((manager, podKey, requestId) =>
      manager.remove_permission_request(podKey, requestId),
    ),
    updateSessionState: writing((manager, podKey, state) => manager.update_session_state(podKey, state)),
    addLog: writing((manager, podKey, level, message) => manager.add_log(podKey, level, message)),
    updateConfiguration: writing((manager, podKey, configuration) => {
      // Absent texts become empty, and JSON.stringify omits supported_permission_modes when it is
      // undefined. So { permissionMode: 'plan', model: 'large' } is sent without a list of modes,
      // and the list from an earlier snapshot stays.
      const configJson = JSON.stringify({
        permission_mode: configuration.permissionMode ?? '',
        model: configuration.model ?? '',
        supported_permission_modes: configuration.supportedPermissionModes,
      });
      manager.update_configuration(encodeMessage(UpdateConfigurationRequestSchema, { podKey, configJson }));
    }),
    clearSession: writing((manager, podKey) => manager.clear_session(podKey)),
  };
});

/** For callers outside this repository. Undefined until the pod's agent has said something about itself. */
export function useAcpSession(podKey: string): AcpSession | undefined {
  // Each write to this pod gives a new session object and renders the caller again; writes to
  // other pods don't. To follow one part only, useAcpSessionField is cheaper.
  return useAcpSessionStore((state) => state.cache.get(podKey));
}

/** A field of the pod's session; without a session, the field of an empty, idle one. */
export function useAcpSessionField<Field>(podKey: string, pick: (session: AcpSession) => Field): Field {
  // The picked value is compared by identity, so pick should return a part of the session as it
  // stands. A list or object built inside pick would look changed at every store update.
  // EMPTY_SESSION is one shared constant for the same reason.
  return useAcpSessionStore((state) => pick(state.cache.get(podKey) ?? EMPTY_SESSION));
}
