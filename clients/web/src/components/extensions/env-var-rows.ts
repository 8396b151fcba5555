// Variables as rows that a person edits, and as the map that the service keeps.
import type { VariableRow } from '@/components/ui/pasted-variables.ts';
import type { EnvVarSchemaEntry } from '@/lib/extensions/market-client.ts';
import type { EnvVars } from '@/lib/extensions/repository-mcp-client.ts';
import { withChangedValues } from '@/lib/session/changed-fields.ts';

export interface EnvVarRow extends VariableRow {
  /** Its value came from the service: it shows only when asked for. */
  isStored?: boolean;
}

let lastId = 0;

export function newRow(fields: Omit<EnvVarRow, 'id'> = { key: '', value: '' }): EnvVarRow {
  lastId += 1;
  return { id: lastId, ...fields };
}

export function rowsOf(variables: EnvVars): EnvVarRow[] {
  return Object.entries(variables).map(([key, value]) => newRow({ key, value, isStored: true }));
}

/** Rows without a name count for nothing; of two with the same name the later one wins. */
export function variablesOf(rows: readonly EnvVarRow[]): EnvVars {
  const named = rows.filter(({ key }) => key.trim() !== '');
  return Object.fromEntries(named.map(({ key, value }) => [key.trim(), value.trim()]));
}

/** The variables as they are by now, with what a person has changed since their editor opened. */
export function changedVariables(
  latest: EnvVars,
  opened: readonly EnvVarRow[],
  edited: readonly EnvVarRow[],
): EnvVars {
  return withChangedValues(latest, variablesOf(opened), variablesOf(edited));
}

/** What was typed for a template's variables, in its order; nothing when there is nothing. */
export function templateVariables(
  schema: readonly EnvVarSchemaEntry[],
  typed: Readonly<EnvVars>,
): EnvVars | undefined {
  const filled = schema.flatMap(({ name }): [string, string][] => {
    const value = typed[name]?.trim();
    return value ? [[name, value]] : [];
  });
  return filled.length > 0 ? Object.fromEntries(filled) : undefined;
}

export function isComplete(schema: readonly EnvVarSchemaEntry[], typed: Readonly<EnvVars>): boolean {
  return schema.every(({ name, required }) => !required || typed[name]?.trim());
}
