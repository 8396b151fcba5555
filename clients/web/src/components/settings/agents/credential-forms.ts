// The fields of each agent's credential form.
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface SimpleField {
  kind: 'text' | 'secret';
  /** The variable that the agent reads. */
  envKey: string;
  /** Keys of the catalog. */
  label: string;
  description?: string;
  securityHint?: string;
  placeholder?: string;
}

/** Alternatives, of which an agent gets one. */
export interface OneOfField {
  kind: 'oneof';
  group: string;
  label: string;
  description?: string;
  /** The first is chosen at the beginning. */
  options: readonly SimpleField[];
}

export interface CredentialFormSpec {
  agentSlug: string;
  fields: readonly (SimpleField | OneOfField)[];
  allowCustomEnv: boolean;
  customEnvHint?: string;
}

const TEXTS = 'settings.credentialForm';

const secret = (envKey: string, label: string, more: Partial<SimpleField> = {}): SimpleField => ({
  kind: 'secret',
  envKey,
  label: `${TEXTS}.${label}`,
  ...more,
});
const anthropicKey = secret('ANTHROPIC_API_KEY', 'anthropic.apiKey', { placeholder: 'sk-ant-...' });
const openaiKey = secret('OPENAI_API_KEY', 'openai.apiKey', { placeholder: 'sk-...' });
const googleKey = secret('GOOGLE_API_KEY', 'google.apiKey');

type FormOfAgent = Pick<CredentialFormSpec, 'fields' | 'customEnvHint'> & { allowCustomEnv?: false };

const REGISTRY: Readonly<Record<string, FormOfAgent>> = {
  'claude-code': {
    fields: [
      {
        kind: 'text',
        envKey: 'ANTHROPIC_BASE_URL',
        label: `${TEXTS}.anthropic.baseUrl`,
        placeholder: 'https://api.anthropic.com',
        securityHint: 'settings.agentCredentials.baseUrlSecurityHint',
      },
      {
        kind: 'oneof',
        group: 'anthropic_auth',
        label: `${TEXTS}.anthropic.authMethod`,
        description: `${TEXTS}.anthropic.authMethodHint`,
        options: [anthropicKey, secret('ANTHROPIC_AUTH_TOKEN', 'anthropic.authToken')],
      },
    ],
    allowCustomEnv: false,
  },
  'codex-cli': { fields: [openaiKey], customEnvHint: `${TEXTS}.codex.customEnvHint` },
  quenby: { fields: [anthropicKey, openaiKey, googleKey], customEnvHint: `${TEXTS}.quenby.customEnvHint` },
  'gemini-cli': { fields: [googleKey], customEnvHint: `${TEXTS}.gemini.customEnvHint` },
  aider: { fields: [openaiKey, anthropicKey], customEnvHint: `${TEXTS}.aider.customEnvHint` },
  opencode: { fields: [], customEnvHint: `${TEXTS}.opencode.customEnvHint` },
  'cursor-cli': {
    fields: [secret('CURSOR_API_KEY', 'cursor.apiKey', { description: `${TEXTS}.cursor.apiKeyHint` })],
    customEnvHint: `${TEXTS}.cursor.customEnvHint`,
  },
};

/** The form of an unknown agent takes any variables. */
export function getCredentialFormSpec(agentSlug: string): CredentialFormSpec {
  const known = Object.hasOwn(REGISTRY, agentSlug) ? REGISTRY[agentSlug] : undefined;
  return { agentSlug, fields: [], allowCustomEnv: true, ...known };
}

/** All fields, the alternatives included. */
export function simpleFields(spec: CredentialFormSpec): SimpleField[] {
  return spec.fields.flatMap((field) => (field.kind === 'oneof' ? field.options : [field]));
}

export function getEnvKeysFromSpec(spec: CredentialFormSpec): ReadonlySet<string> {
  return new Set(simpleFields(spec).map(({ envKey }) => envKey));
}

/** The label of a variable in the agent's form, or else its name. */
export function getEnvKeyLabel(agentSlug: string, envKey: string, t: Translator): string {
  const field = simpleFields(getCredentialFormSpec(agentSlug)).find(
    (candidate) => candidate.envKey === envKey,
  );
  return field && t.has(field.label) ? t(field.label) : envKey;
}
