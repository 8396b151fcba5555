// A form generated from an agent's configuration schema. The caller keeps the values.
import { memo, useCallback } from 'react';
import type { ConfigField } from '@/lib/agents/agent-client.ts';
import {
  ConfigBooleanField,
  ConfigNumberField,
  ConfigSelectField,
  SecretField,
  StringField,
} from './config-fields.tsx';
import { useFieldTranslation } from './field-texts.ts';

/** By field name. */
export type ConfigValues = Readonly<Record<string, unknown>>;

export interface ConfigFormProps {
  fields: readonly ConfigField[] | undefined;
  values: ConfigValues;
  /**
   * Keep its identity stable between renders, or the memo on the fields has no effect.
   */
  onChange: (fieldName: string, value: unknown) => void;
  /** Selects the fields' texts from the catalog. */
  agentSlug: string;
}

/**
 * A value of null or undefined falls back to the field's default, but false, 0 and '' count as
 * entered. With a default of 5, a stored 0 shows 0, and a missing value shows 5. The default is
 * only displayed here: it isn't reported through `onChange`, so the caller must apply it on its
 * own where it needs it.
 */
export function ConfigForm({ fields, values, onChange, agentSlug }: ConfigFormProps) {
  if (!fields?.length) return null;
  return (
    <div className="flex flex-col gap-4 rounded-md border p-3">
      {fields.map((field) => (
        <ConfigFieldRenderer
          key={field.name}
          field={field}
          value={values[field.name] ?? field.default}
          onChange={onChange}
          agentSlug={agentSlug}
        />
      ))}
    </div>
  );
}

interface ConfigFieldRendererProps {
  field: ConfigField;
  value: unknown;
  onChange: (fieldName: string, value: unknown) => void;
  agentSlug: string;
}

/**
 * Memoized so that typing in one field doesn't render the others again. It compares props by
 * identity, so the caller should keep the field objects and non-primitive values stable as well.
 */
const ConfigFieldRenderer = memo(({ field, value, onChange, agentSlug }: ConfigFieldRendererProps) => {
  const { name, type, required, validation, options = [] } = field;
  const { label, description, getOptionLabel } = useFieldTranslation(agentSlug, name);
  // Binds the field's name, so that the inputs report just their new value.
  const change = useCallback((next: unknown) => onChange(name, next), [name, onChange]);
  const shared = { fieldKey: name, label, description, value, onChange: change, required };
  switch (type) {
    case 'boolean':
      return <ConfigBooleanField {...shared} />;
    case 'string':
      return <StringField {...shared} />;
    case 'secret':
      return <SecretField {...shared} />;
    case 'number':
      return <ConfigNumberField {...shared} min={validation?.min} max={validation?.max} />;
    case 'select':
      return <ConfigSelectField {...shared} options={options} getOptionLabel={getOptionLabel} />;
    // Reached when the schema has a type that this form doesn't handle. The text takes the place
    // of one input, and the other fields stay usable.
    default:
      return (
        <p className="text-control text-muted-foreground">
          Unknown field type: {type} ({name})
        </p>
      );
  }
});
