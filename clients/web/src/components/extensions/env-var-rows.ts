// Variables as rows of an editor, and as the map that the service keeps.
import type { VariableRow } from '@/components/ui/pasted-variables.ts';
import type { EnvVarSchemaEntry } from '@/lib/extensions/market-client.ts';
import type { EnvVars } from '@/lib/extensions/repository-mcp-client.ts';
import { withChangedValues } from '@/lib/requests/changed-fields.ts';

export interface EnvVarRow extends VariableRow {
  /** The value came from the service: it is masked until the user reveals it. */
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

/** Rows without a name are left out; of two with the same name the later one wins. */
export function variablesOf(rows: readonly EnvVarRow[]): EnvVars {
  const named = rows.filter(({ key }) => key.trim() !== '');
  return Object.fromEntries(named.map(({ key, value }) => [key.trim(), value.trim()]));
}

/** Applies what the user has changed since the editor opened to the latest variables. */
export function changedVariables(
  latest: EnvVars,
  opened: readonly EnvVarRow[],
  edited: readonly EnvVarRow[],
): EnvVars {
  return withChangedValues(latest, variablesOf(opened), variablesOf(edited));
}

/** The filled-in variables of a template, in its order; undefined without any. */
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
