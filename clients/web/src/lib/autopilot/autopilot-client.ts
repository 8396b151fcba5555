// Every call of the autopilot service: controllers that drive a pod towards a task.

import { getAutopilotService } from '@corvantile/desktop-adapter/service-registry.ts';
import {
  ActionRequestSchema,
  ActionResponseSchema,
  ApproveRequestSchema,
  AutopilotControllerSchema,
  CreateAutopilotControllerRequestSchema,
  GetAutopilotControllerRequestSchema,
  GetIterationsRequestSchema,
  ListAutopilotControllersRequestSchema,
} from '@corvantile/schema/autopilot';
import {
  type CachedAutopilotController,
  fromProtoController,
} from '@corvantile/state/autopilot/autopilot-records.ts';
import { call, callRaw } from '@/lib/session/service-call.ts';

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
  const service = getAutopilotService();
  return callRaw(service, 'listAutopilotsConnect', ListAutopilotControllersRequestSchema, { orgSlug });
}

export function getAutopilotRaw(orgSlug: string, key: string): Promise<Uint8Array> {
  const service = getAutopilotService();
  return callRaw(service, 'getAutopilotConnect', GetAutopilotControllerRequestSchema, { orgSlug, key });
}

export async function createAutopilot(params: CreateAutopilotParams): Promise<CachedAutopilotController> {
  const reply = await call(
    getAutopilotService(),
    'createAutopilotConnect',
    CreateAutopilotControllerRequestSchema,
    { ...params },
    AutopilotControllerSchema,
  );
  return fromProtoController(reply);
}

async function sendAction(operation: string, orgSlug: string, key: string): Promise<ActionResult> {
  const { status, action } = await call(
    getAutopilotService(),
    operation,
    ActionRequestSchema,
    { orgSlug, key },
    ActionResponseSchema,
  );
  return { status, action };
}

export const pauseAutopilot = (orgSlug: string, key: string) =>
  sendAction('pauseAutopilotConnect', orgSlug, key);
export const resumeAutopilot = (orgSlug: string, key: string) =>
  sendAction('resumeAutopilotConnect', orgSlug, key);
export const stopAutopilot = (orgSlug: string, key: string) =>
  sendAction('stopAutopilotConnect', orgSlug, key);
export const takeoverAutopilot = (orgSlug: string, key: string) =>
  sendAction('takeoverAutopilotConnect', orgSlug, key);
export const handbackAutopilot = (orgSlug: string, key: string) =>
  sendAction('handbackAutopilotConnect', orgSlug, key);

/** The user's answer when the circuit breaker has tripped. */
export async function approveAutopilot(
  orgSlug: string,
  key: string,
  continueExecution: boolean,
  additionalIterations = 0,
): Promise<ActionResult> {
  const { status, action } = await call(
    getAutopilotService(),
    'approveAutopilotConnect',
    ApproveRequestSchema,
    { orgSlug, key, continueExecution, additionalIterations },
    ActionResponseSchema,
  );
  return { status, action };
}

export function getAutopilotIterationsRaw(orgSlug: string, key: string): Promise<Uint8Array> {
  return callRaw(getAutopilotService(), 'getIterationsConnect', GetIterationsRequestSchema, { orgSlug, key });
}
