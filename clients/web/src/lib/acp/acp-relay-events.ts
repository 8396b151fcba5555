// Brings what a pod's relay says about its agent into the agent's session.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import type { AgentSnapshot } from '@corvantile/state/acp/agent-session.ts';
import { isJsonObject, type JsonObject } from '@corvantile/state/messages/json-text.ts';
import { storeText } from '@/lib/i18n/texts-for-stores.ts';
import type { AcpPlanStep } from './acp-session.ts';
import { type AcpSessionState, useAcpSessionStore } from './acp-session-store.ts';
import { dispatchQuenbyRelayEvent } from './quenby-console-store.ts';

/** The field's text, empty when it is absent. Anything else than text is a malformed event. */
function textOf(payload: JsonObject, field: string): string {
  // An absent field and an explicit null both read as an empty text; a number, a list or an object
  // does not pass the next check.
  const value = payload[field] ?? '';
  // The throw ends in the catch of dispatchAcpRelayEvent, so one malformed field costs this event
  // and not the ones after it.
  if (typeof value !== 'string') throw new TypeError(`"${field}" is not a text`);
  return value;
}

/**
 * Keeps "not known yet" apart from "failed": without a boolean in the payload, success stays
 * undefined. Empty result and error texts become undefined too, and JSON.stringify in
 * toolCallToCore then leaves their keys out.
 */
function toolCallOf(payload: JsonObject) {
  return {
    toolCallId: textOf(payload, 'toolCallId'),
    toolName: textOf(payload, 'toolName'),
    status: textOf(payload, 'status'),
    argumentsJson: textOf(payload, 'argumentsJson'),
    resultText: textOf(payload, 'resultText') || undefined,
    errorMessage: textOf(payload, 'errorMessage') || undefined,
    success: typeof payload.success === 'boolean' ? payload.success : undefined,
  };
}

/**
 * May throw, so relay messages come in through dispatchAcpRelayEvent. The texts of an event are
 * read before the store action is called, so a malformed text leaves the session as it was.
 */
export function dispatchAcpEvent(store: AcpSessionState, podKey: string, payload: JsonObject): void {
  const text = (field: string) => textOf(payload, field);
  switch (payload.type) {
    case 'contentChunk':
      store.addContentChunk(podKey, text('text'), text('role'));
      break;
    case 'toolCallUpdate':
      store.updateToolCall(podKey, toolCallOf(payload));
      break;
    case 'toolCallResult':
      // A result is final, so anything but true counts as a failure here, also an absent field. In
      // toolCallOf an absent success stays open.
      store.setToolCallResult(
        podKey,
        text('toolCallId'),
        payload.success === true,
        text('resultText'),
        text('errorMessage'),
      );
      break;
    case 'planUpdate':
      store.updatePlan(podKey, payload.steps as AcpPlanStep[]);
      break;
    case 'thinkingUpdate':
      store.addThinking(podKey, text('text'));
      break;
    case 'permissionRequest':
      store.addPermissionRequest(podKey, {
        requestId: text('requestId'),
        toolName: text('toolName'),
        argumentsJson: text('argumentsJson'),
        description: text('description'),
      });
      break;
    case 'sessionState': {
      const state = text('state');
      store.updateSessionState(podKey, state);
      // Idle means that no more text comes for the answer. Without this, its last message would go
      // on reading as unfinished.
      if (state === 'idle') store.markLastMessageComplete(podKey);
      break;
    }
    case 'log': {
      const level = text('level');
      // Other levels, such as "info", are dropped before their message is even read.
      if (level !== 'error' && level !== 'warn') break;
      console.warn(`[ACP:${podKey}] ${level}: ${text('message')}`);
      store.addLog(podKey, level, text('message'));
      break;
    }
    case 'messageTooLarge':
      store.addLog(podKey, 'error', storeText('acp.activityStream.tooLarge'));
      break;
    case 'configChanged':
      // A field that the event lacks arrives as an empty text, which updateConfiguration takes as
      // "unchanged". The supported modes are not passed at all.
      store.updateConfiguration(podKey, { permissionMode: text('permissionMode'), model: text('model') });
      break;
    case 'configChangeFailed':
      // The configuration stays as it is; the user only gets a log line, such as "Config change
      // failed (mode=x): denied".
      store.addLog(
        podKey,
        'warn',
        `Config change failed (${text('field')}=${text('value')}): ${text('message')}`,
      );
      break;
    default:
      console.warn('[ACP] Unknown event type:', payload.type);
  }
}

export function dispatchSnapshot(store: AcpSessionState, podKey: string, payload: JsonObject): void {
  store.applySnapshot(podKey, payload satisfies AgentSnapshot);
}

/** Never throws: a message that can't be applied is logged and skipped. */
export function dispatchAcpRelayEvent(podKey: string, messageType: number, payload: unknown): void {
  try {
    if (!isJsonObject(payload)) throw new TypeError('the message holds no object');
    // The console goes first, because dispatchAcpEvent would report its "quenby." events as
    // unknown types.
    if (dispatchQuenbyRelayEvent(podKey, messageType, payload)) return;
    const store = useAcpSessionStore.getState();
    // Messages of any other type pass without a log entry.
    if (messageType === MsgType.AcpEvent) dispatchAcpEvent(store, podKey, payload);
    else if (messageType === MsgType.AcpSnapshot) dispatchSnapshot(store, podKey, payload);
  } catch (failure) {
    logger.error(
      'acp',
      `[ACP] Failed to dispatch relay event of type ${messageType} for ${podKey}: ${String(failure)}`,
    );
  }
}
