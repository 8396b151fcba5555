// The coding agents that an organisation can run, their options, and the user's values for these.

import {
  type Agent,
  AgentService,
  type ConfigField as ConfigFieldMessage,
  type ConfigSchema,
  type UserAgentConfig,
  UserAgentConfigService,
} from '@corvantile/schema/agent';
import { type JsonObject, parseJson, parseJsonObject } from '@corvantile/state/messages/json-text.ts';
import { call } from '@/lib/requests/service-call.ts';

export interface AgentRecord {
  slug: string;
  name: string;
  description: string;
  launch_command: string;
  is_builtin: boolean;
  is_active: boolean;
  /** "pty" and "acp"; empty means "pty" alone. */
  supported_modes: string[];
  /** Empty for an agent that can't be upgraded. */
  upgrade_manager: string;
}

export interface ConfigField {
  name: string;
  /** "boolean", "string", "secret", "number", "select" or "model_list". */
  type: string;
  /**
   * Parsed from JSON, so it can be of any JSON type and must be narrowed before use.
   */
  default?: unknown;
  /**
   * Left out by the conversion when the message lists none, so test for presence before reading
   * it.
   */
  options?: { value: string }[];
  required?: boolean;
  /** Bounds of a "number" field. */
  validation?: { min?: number; max?: number };
}

export interface AgentConfigSchemaRecord {
  fields: ConfigField[];
  credential_fields: { name: string; type: string; optional: boolean }[];
}

export interface UserAgentConfigRecord {
  id: number;
  user_id: number;
  agent_slug: string;
  agent_name: string;
  config_values: JsonObject;
  created_at: string;
  updated_at: string;
}

/**
 * Renames the message's fields to the snake case of the record. `supported_modes` is the message's
 * own array, not a copy, so a change to one shows in the other.
 */
export function fromProtoAgent(agent: Agent): AgentRecord {
  return {
    slug: agent.slug,
    name: agent.name,
    description: agent.description,
    launch_command: agent.launchCommand,
    is_builtin: agent.isBuiltin,
    is_active: agent.isActive,
    supported_modes: agent.supportedModes,
    upgrade_manager: agent.upgradeManager,
  };
}

function fromProtoConfigField(field: ConfigFieldMessage): ConfigField {
  const record: ConfigField = { name: field.name, type: field.type };
  const value = parseJson(field.defaultJson);
  // The test is against undefined, not for truth, so defaults such as `false`, 0 or an empty
  // string survive: the text `42` gives 42, while `{broken` leaves the key unset.
  if (value !== undefined) record.default = value;
  if (field.options.length > 0) record.options = field.options.map((option) => ({ value: option.value }));
  return record;
}

export function fromProtoConfigSchema(schema: ConfigSchema): AgentConfigSchemaRecord {
  return {
    fields: schema.fields.map(fromProtoConfigField),
    credential_fields: schema.credentialFields.map(({ name, type, optional }) => ({ name, type, optional })),
  };
}

/**
 * The ids become plain numbers, which are exact up to 2^53 - 1. Stored values that give no JSON
 * object are read as `{}`, so callers can index `config_values` without a check.
 */
export function fromProtoUserAgentConfig(config: UserAgentConfig): UserAgentConfigRecord {
  return {
    id: Number(config.id),
    user_id: Number(config.userId),
    agent_slug: config.agentSlug,
    agent_name: config.agentName,
    config_values: parseJsonObject(config.configValuesJson) ?? {},
    created_at: config.createdAt,
    updated_at: config.updatedAt,
  };
}

/**
 * Converts the three lists of one reply separately, in the service's grouping. An agent that
 * occurs in two of them yields two distinct records, so compare by `slug` and not by identity.
 */
export async function listAgents(
  orgSlug: string,
): Promise<{ builtin_agents: AgentRecord[]; custom_agents: AgentRecord[]; agents: AgentRecord[] }> {
  const reply = await call(AgentService.method.listAgents, { orgSlug });
  return {
    builtin_agents: reply.builtinAgents.map(fromProtoAgent),
    custom_agents: reply.customAgents.map(fromProtoAgent),
    agents: reply.agents.map(fromProtoAgent),
  };
}

export async function getAgentConfigSchema(
  orgSlug: string,
  agentSlug: string,
): Promise<AgentConfigSchemaRecord> {
  // The reply is itself the schema message, so it goes to the converter without unwrapping.
  const reply = await call(AgentService.method.getAgentConfigSchema, { orgSlug, agentSlug });
  return fromProtoConfigSchema(reply);
}

/** The user's values for an agent, the same in every organisation. */
export async function getUserAgentConfig(agentSlug: string): Promise<UserAgentConfigRecord> {
  const reply = await call(UserAgentConfigService.method.getUserAgentConfig, { agentSlug });
  return fromProtoUserAgentConfig(reply);
}

/**
 * Sends the values as one JSON text, in which `JSON.stringify` drops keys whose value is
 * undefined. The returned record is built from the service's reply and not from the argument, so
 * it is the one to keep after saving.
 */
export async function setUserAgentConfig(
  agentSlug: string,
  configValues: JsonObject,
): Promise<UserAgentConfigRecord> {
  const reply = await call(UserAgentConfigService.method.setUserAgentConfig, {
    agentSlug,
    configValuesJson: JSON.stringify(configValues),
  });
  return fromProtoUserAgentConfig(reply);
}
