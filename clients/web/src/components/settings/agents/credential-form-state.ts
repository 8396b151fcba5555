// The form of a credential profile, and the request made from it. The service never sends stored secrets back, so a field
// that stays empty leaves them unchanged.
import { cleanSecret } from '@/components/ui/pasted-secrets.ts';
import { type EnvProfile, getConfiguredKeys } from '@/lib/agents/env-profiles.ts';
import {
  type CredentialFormSpec,
  getEnvKeysFromSpec,
  type OneOfField,
  simpleFields,
} from './credential-forms.ts';
import { type CustomEnvEntry, newEntry } from './custom-env.ts';

type ConfiguredProfile = Pick<EnvProfile, 'configured_fields' | 'configured_values'>;

export interface CredentialFormState {
  /** The values of the fields, by variable. */
  values: Readonly<Record<string, string>>;
  /** The chosen variable of each group. */
  selectedOneOf: Readonly<Record<string, string>>;
  customEnv: readonly CustomEnvEntry[];
  /** Stored secrets that will be deleted. */
  removedKeys: readonly string[];
  /** The stored values that the service shows, with which the form began. */
  shownValues: Readonly<Record<string, string>>;
}

export function emptyFormState(spec: CredentialFormSpec): CredentialFormState {
  return initFormStateFromProfile(spec, undefined);
}

export function initFormStateFromProfile(
  spec: CredentialFormSpec,
  profile: ConfiguredProfile | undefined,
): CredentialFormState {
  const stored = profile ? getConfiguredKeys(profile) : [];
  const declared = getEnvKeysFromSpec(spec);
  const known = profile?.configured_values ?? {};
  const shownValues = Object.fromEntries(
    simpleFields(spec).flatMap(({ kind, envKey }) =>
      kind === 'text' && known[envKey] ? [[envKey, known[envKey]]] : [],
    ),
  );
  const groups = spec.fields.filter((field) => field.kind === 'oneof');
  const chosen = ({ options }: OneOfField) =>
    (options.find(({ envKey }) => stored.includes(envKey)) ?? options[0])?.envKey ?? '';
  return {
    values: shownValues,
    selectedOneOf: Object.fromEntries(groups.map((field) => [field.group, chosen(field)])),
    customEnv: stored
      .filter((key) => !declared.has(key))
      .map((key) => newEntry({ key, value: known[key] ?? '', storedKey: key, storedValue: known[key] })),
    removedKeys: [],
    shownValues,
  };
}

/** The new value of each changed variable; an empty text deletes it. */
export function buildCredentialsPayload(
  spec: CredentialFormSpec,
  state: CredentialFormState,
  previousKeys: readonly string[],
): Record<string, string> {
  const { customEnv, removedKeys, selectedOneOf, shownValues } = state;
  const payload: Record<string, string> = {};
  const deleted: string[] = [];
  /** Gives whether the field has a value. */
  const send = (envKey: string): boolean => {
    const value = cleanSecret(state.values[envKey] ?? '');
    const shown = shownValues[envKey];
    if (value && value !== shown) payload[envKey] = value;
    if (!value && shown) deleted.push(envKey);
    return value !== '';
  };

  for (const field of spec.fields) {
    if (field.kind !== 'oneof') {
      if (removedKeys.includes(field.envKey)) deleted.push(field.envKey);
      else send(field.envKey);
      continue;
    }
    const selected = selectedOneOf[field.group] ?? '';
    if (!send(selected)) continue;
    deleted.push(...field.options.map(({ envKey }) => envKey).filter((envKey) => envKey !== selected));
  }

  const held = new Set<string>();
  for (const entry of customEnv) {
    const key = entry.key.trim();
    if (!key) continue;
    held.add(key);
    const value = entry.value.trim();
    const isAsShown = key === entry.storedKey && value === entry.storedValue;
    if (value && !isAsShown) payload[key] = value;
    if (!value && entry.storedValue) deleted.push(key);
  }
  const declared = getEnvKeysFromSpec(spec);
  deleted.push(...previousKeys.filter((key) => !declared.has(key) && !held.has(key)));

  for (const key of deleted) payload[key] ??= '';
  return payload;
}
