// The variables of a runtime group: as rows of an editor, as the map of the request, as one line of text.
import type { EnvProfile } from '@/lib/agents/env-profiles.ts';
import { type CustomEnvEntry, newEntry } from './custom-env.ts';

/** One row for each variable, or one empty row without any. */
export function entriesOf(group: Pick<EnvProfile, 'configured_values'> | undefined): CustomEnvEntry[] {
  const variables = Object.entries(group?.configured_values ?? {});
  if (variables.length === 0) return [newEntry()];
  return variables.map(([key, value]) => newEntry({ key, value }));
}

/** All variables, those with an empty value included. Rows without a name are left out. */
export function runtimeData(entries: readonly CustomEnvEntry[]): Record<string, string> {
  const named = entries.filter(({ key }) => key.trim() !== '');
  return Object.fromEntries(named.map(({ key, value }) => [key.trim(), value]));
}

export function previewOf({ configured_values = {} }: Pick<EnvProfile, 'configured_values'>): string {
  return Object.entries(configured_values)
    .map(([key, value]) => `${key}=${value}`)
    .join('  ');
}
