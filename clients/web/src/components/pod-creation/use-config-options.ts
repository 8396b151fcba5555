// What can be configured about an agent, and the values that a new pod gets.
import { useMemo } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { type ConfigField, getAgentConfigSchema, getUserAgentConfig } from '@/lib/agents/agent-client.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import type { ConfigValues } from './ConfigForm.tsx';

interface AgentConfig {
  fields: readonly ConfigField[];
  values: ConfigValues;
}

const MODEL_LIST = 'model_list';
/** The list of models and the choice among them, by their names in an agent's schema. */
const MODELS_FIELD = 'models';
const MODEL_FIELD = 'model';

/** The choice of a model among the agent's own list; none without a list. */
export function deriveModelField(models: unknown): ConfigField | undefined {
  const names = Array.isArray(models) ? models.filter((model) => typeof model === 'string') : [];
  if (names.length === 0) return undefined;
  return { name: MODEL_FIELD, type: 'select', default: '', options: names.map((value) => ({ value })) };
}

/** The schema's defaults under the user's own values. What the schema doesn't know is left out. */
export function initialConfig(
  schemaFields: readonly ConfigField[],
  saved: Readonly<Record<string, unknown>>,
): AgentConfig {
  const values: Record<string, unknown> = {};
  for (const field of schemaFields) if (field.default !== undefined) values[field.name] = field.default;
  for (const { name } of schemaFields) if (Object.hasOwn(saved, name)) values[name] = saved[name];
  const listField = schemaFields.find((field) => field.type === MODEL_LIST);
  const modelField = listField && deriveModelField(values[listField.name]);
  return { fields: modelField ? [...schemaFields, modelField] : schemaFields, values };
}

/** Changes a value. A new list of models changes the options of the field that chooses among them. */
export function changeConfig(config: AgentConfig, name: string, value: unknown): AgentConfig {
  const changed = { ...config, values: { ...config.values, [name]: value } };
  const hasList = config.fields.some((field) => field.type === MODEL_LIST);
  const modelField = name === MODELS_FIELD && hasList ? deriveModelField(value) : undefined;
  if (!modelField) return changed;
  const chosen = changed.values[MODEL_FIELD];
  if (chosen && !modelField.options?.some((option) => option.value === chosen)) {
    changed.values = { ...changed.values, [MODEL_FIELD]: '' };
  }
  return { ...changed, fields: [...config.fields.filter((field) => field.name !== MODEL_FIELD), modelField] };
}

async function loadConfig(orgSlug: string, agentSlug: string): Promise<AgentConfig> {
  let fields: readonly ConfigField[];
  try {
    fields = (await getAgentConfigSchema(orgSlug, agentSlug)).fields;
  } catch (error) {
    console.error('Failed to load config schema:', error);
    return { fields: [], values: {} };
  }
  try {
    return initialConfig(fields, (await getUserAgentConfig(agentSlug)).config_values);
  } catch (error) {
    console.warn("The user's own agent configuration is not there, the defaults are used:", error);
    return initialConfig(fields, {});
  }
}

export interface ConfigOptions {
  fields: readonly ConfigField[];
  loading: boolean;
  config: ConfigValues;
}

/** With values laid over the agent's own: those of a saved loop, or what the user has changed in a form. */
export function withSettings(options: ConfigOptions, settings: ConfigValues = NO_VALUES): ConfigOptions {
  const start = { fields: options.fields, values: options.config };
  const { fields, values } = Object.entries(settings).reduce(
    (changed, [name, value]) => changeConfig(changed, name, value),
    start,
  );
  return { ...options, fields, config: values };
}

/**
 * What a new pod of the agent starts with, until a form lays other values over it. Every runner has the same
 * configuration of an agent: the runner is not asked.
 */
export function useConfigOptions(_runnerId: number | null, agentSlug: string | null): ConfigOptions {
  const orgSlug = useCurrentOrg()?.slug;
  const key = agentSlug && orgSlug ? `${orgSlug}/${agentSlug}` : undefined;
  const load = async () => ({ key, ...(await loadConfig(orgSlug!, agentSlug!)) });
  const { data } = useAsyncData(load, [key], { enabled: key !== undefined });
  const current = data?.key === key ? data : undefined;
  const loading = key !== undefined && !current;
  const { fields, values } = current ?? NOTHING;
  return useMemo(() => ({ fields, loading, config: values }), [fields, loading, values]);
}

const NO_VALUES: ConfigValues = {};
const NOTHING = { fields: [], values: NO_VALUES };
