// A form drawn from an agent's configuration schema. The caller owns the values.
import type { ConfigField } from '@/lib/agents/agent-client.ts';

export type ConfigValues = Readonly<Record<string, unknown>>;

export interface ConfigFormProps {
  fields: readonly ConfigField[] | undefined;
  values: ConfigValues;
  onChange: (fieldName: string, value: unknown) => void;
  /** Picks the texts of the fields. */
  agentSlug: string;
}

export function ConfigForm({ fields }: ConfigFormProps): React.ReactNode {
  if (fields?.length) throw new Error("Agents can't be configured yet.");
  return null;
}
