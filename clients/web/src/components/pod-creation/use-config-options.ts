// The configuration fields of an agent, and their values for a new pod.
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
/** The names of two fields in an agent's schema: the list of models, and the choice among them. */
const MODELS_FIELD = 'models';
const MODEL_FIELD = 'model';

/** The field to choose a model from the agent's list; undefined without a list. */
export function deriveModelField(models: unknown): ConfigField | undefined {
  const names = Array.isArray(models) ? models.filter((model) => typeof model === 'string') : [];
  if (names.length === 0) return undefined;
  return { name: MODEL_FIELD, type: 'select', default: '', options: names.map((value) => ({ value })) };
}

/** The schema's defaults, overridden by the user's own values. Values without a field in the schema are dropped. */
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

/** Overrides the agent's values, with those of a saved loop or with the user's changes in a form. */
export function withSettings(options: ConfigOptions, settings: ConfigValues = NO_VALUES): ConfigOptions {
  const start = { fields: options.fields, values: options.config };
  const { fields, values } = Object.entries(settings).reduce(
    (changed, [name, value]) => changeConfig(changed, name, value),
    start,
  );
  return { ...options, fields, config: values };
}

/**
 * The agent's configuration for a new pod, before the form's changes. It is the same on every runner, so `_runnerId` isn't
 * used.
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
