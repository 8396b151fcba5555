// Every call of the autopilot service: controllers that drive a pod towards a task.

import { AutopilotControllerService } from '@corvantile/schema/autopilot';
import {
  type CachedAutopilotController,
  fromProtoController,
} from '@corvantile/state/autopilot/autopilot-records.ts';
import { call, callRaw } from '@/lib/requests/service-call.ts';

/**
 * Sends requests about autopilot controllers to the service, each with the slug of an
 * organisation. Reads hand back the bytes of the reply for the caller to apply, creation turns its
 * reply into a cached record, and actions reduce theirs to a status and an action name. Five of
 * the actions share one sender; approval has its own because it carries further fields.
 */
export interface CreateAutopilotParams {
  orgSlug: string;
  podKey: string;
  prompt?: string;
  maxIterations?: number;
  iterationTimeoutSec?: number;
  noProgressThreshold?: number;
  sameErrorThreshold?: number;
  approvalTimeoutMin?: number;
  controlAgentSlug?: string;
  controlPromptTemplate?: string;
  mcpConfigJson?: string;
}

export interface ActionResult {
  status: string;
  action: string;
}

export function listAutopilotsRaw(orgSlug: string): Promise<Uint8Array> {
  return callRaw(AutopilotControllerService.method.listAutopilotControllers, { orgSlug });
}

export function getAutopilotRaw(orgSlug: string, key: string): Promise<Uint8Array> {
  return callRaw(AutopilotControllerService.method.getAutopilotController, { orgSlug, key });
}

/**
 * The draft id goes to `call` beside the request and is no field of it. A refusal rejects before a
 * record is built.
 */
export async function createAutopilot(
  params: CreateAutopilotParams,
  draftId?: string,
): Promise<CachedAutopilotController> {
  const { createAutopilotController } = AutopilotControllerService.method;
  return fromProtoController(await call(createAutopilotController, { ...params }, draftId));
}

/**
 * Each name is also the start of a service method: 'pause' leads to `pauseAutopilotController`. A
 * new name therefore needs a method that follows the same pattern.
 */
type Action = 'pause' | 'resume' | 'stop' | 'takeover' | 'handback';

async function sendAction(name: Action, orgSlug: string, key: string): Promise<ActionResult> {
  const method = AutopilotControllerService.method[`${name}AutopilotController`];
  const { status, action } = await call(method, { orgSlug, key });
  return { status, action };
}

export const pauseAutopilot = (orgSlug: string, key: string) => sendAction('pause', orgSlug, key);
export const resumeAutopilot = (orgSlug: string, key: string) => sendAction('resume', orgSlug, key);
export const stopAutopilot = (orgSlug: string, key: string) => sendAction('stop', orgSlug, key);
export const takeoverAutopilot = (orgSlug: string, key: string) => sendAction('takeover', orgSlug, key);
export const handbackAutopilot = (orgSlug: string, key: string) => sendAction('handback', orgSlug, key);

/** The user's answer when the circuit breaker has tripped. */
export async function approveAutopilot(
  orgSlug: string,
  key: string,
  continueExecution: boolean,
  additionalIterations = 0,
): Promise<ActionResult> {
  // An omitted number of iterations is sent as 0, also when the user ends the run.
  const { status, action } = await call(AutopilotControllerService.method.approveAutopilotController, {
    orgSlug,
    key,
    continueExecution,
    additionalIterations,
  });
  return { status, action };
}

/**
 * The store applies these bytes under the same key that it asked with.
 */
export function getAutopilotIterationsRaw(orgSlug: string, key: string): Promise<Uint8Array> {
  return callRaw(AutopilotControllerService.method.getIterations, { orgSlug, key });
}
