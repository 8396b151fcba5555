// Variables with names of the user's choice, as rows of an editor.
import type { Assignment, VariableRow } from '@/components/ui/pasted-variables.ts';

export interface CustomEnvEntry extends VariableRow {
  id: string;
  /**
   * The name under which the service has stored the row's value. If that is a secret, an empty field leaves it unchanged.
   */
  storedKey?: string;
  /** The stored value, unless it is a secret. */
  storedValue?: string;
}

export type EnvKeyProblem = 'keyInvalid' | 'keyConflict' | 'keyDuplicate' | 'valueNeeded';

export const ENV_NAME_PATTERN = /^[A-Z_][A-Z0-9_]*$/;

export function newEntryId(): string {
  return `${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
}

export function newEntry(fields: Partial<CustomEnvEntry> = {}): CustomEnvEntry {
  return { id: newEntryId(), key: '', value: '', ...fields };
}

/** Agents expect names in upper case. */
export function pastedEntry({ key, value }: Assignment): CustomEnvEntry {
  return newEntry({ key: key.toUpperCase(), value });
}

/** The rows by name, computed once for each list: every row needs them on every key press. */
const idsByName = new WeakMap<readonly CustomEnvEntry[], ReadonlyMap<string, readonly string[]>>();

function idsWithName(entries: readonly CustomEnvEntry[], name: string): readonly string[] {
  let ids = idsByName.get(entries);
  if (!ids) {
    const groups = Map.groupBy(entries, ({ key }) => key.trim());
    ids = new Map([...groups].map(([each, rows]) => [each, rows.map(({ id }) => id)]));
    idsByName.set(entries, ids);
  }
  return ids.get(name) ?? [];
}

/** The problem of one name. Rows without a name are left out when saving, so they have none. */
export function validateKey(
  key: string,
  declaredKeys: ReadonlySet<string>,
  entries: readonly CustomEnvEntry[],
  currentId: string,
): EnvKeyProblem | undefined {
  const name = key.trim();
  if (!name) return undefined;
  if (!ENV_NAME_PATTERN.test(name)) return 'keyInvalid';
  if (declaredKeys.has(name)) return 'keyConflict';
  if (idsWithName(entries, name).some((id) => id !== currentId)) return 'keyDuplicate';
  return undefined;
}

/** The service can't move a secret to another name: after a rename it has to be entered again. */
function needsValue({ key, value, storedKey, storedValue }: CustomEnvEntry): boolean {
  return storedKey !== undefined && !storedValue && value.trim() === '' && key.trim() !== storedKey;
}

export function entryProblem(
  entry: CustomEnvEntry,
  declaredKeys: ReadonlySet<string>,
  entries: readonly CustomEnvEntry[],
): EnvKeyProblem | undefined {
  const problem = validateKey(entry.key, declaredKeys, entries, entry.id);
  return problem ?? (entry.key.trim() && needsValue(entry) ? 'valueNeeded' : undefined);
}

export function hasInvalidCustomEnvKey(
  entries: readonly CustomEnvEntry[],
  declaredKeys: ReadonlySet<string>,
): boolean {
  return entries.some((entry) => entryProblem(entry, declaredKeys, entries) !== undefined);
}
