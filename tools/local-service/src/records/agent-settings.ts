// What can be configured about each agent that the platform brings along.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { type ConfigFieldSchema, type ConfigSchema, ConfigSchemaSchema } from '@corvantile/schema/agent';

type Field = MessageInitShape<typeof ConfigFieldSchema>;

/**
 * The default is kept as JSON text, "true" or "false", because withoutDefaults compares text with
 * text.
 */
const toggle = (name: string, isOn = false): Field => ({
  name,
  type: 'boolean',
  defaultJson: JSON.stringify(isOn),
});
/**
 * The first value is the default, so reordering the list changes it: ['suggest', 'auto-edit',
 * 'full-auto'] defaults to "suggest". The list must not be empty, as there would be no default
 * then.
 */
const choice = (name: string, values: string[]): Field => ({
  name,
  type: 'select',
  defaultJson: JSON.stringify(values[0]),
  options: values.map((value) => ({ value })),
});

interface AgentSettings {
  description: string;
  command: string;
  /** The tool that brings a newer version of the agent to a runner. */
  upgradeManager: string;
  fields: Field[];
  /**
   * Names of variables only, never their values. The ending decides how configSchemaOf types them.
   */
  credentials: string[];
}

/**
 * The keys are the same slugs as in BUILTIN_AGENTS; an agent added there has no settings until it
 * gets an entry here.
 */
const SETTINGS: Readonly<Record<string, AgentSettings>> = {
  'claude-code': {
    description: 'Plans, edits and tests across a whole repository',
    command: 'claude',
    upgradeManager: 'npm',
    fields: [
      toggle('mcp_enabled', true),
      choice('model', ['', 'sonnet', 'opus']),
      choice('permission_mode', ['default', 'plan']),
      toggle('dangerously_skip_permissions'),
    ],
    credentials: ['ANTHROPIC_BASE_URL', 'ANTHROPIC_API_KEY', 'ANTHROPIC_AUTH_TOKEN'],
  },
  'codex-cli': {
    description: 'Works through tasks in a sandboxed shell',
    command: 'codex',
    upgradeManager: 'npm',
    fields: [choice('approval_mode', ['suggest', 'auto-edit', 'full-auto'])],
    credentials: ['OPENAI_API_KEY'],
  },
  quenby: {
    description: 'Works with the models of several providers',
    command: 'quenby',
    upgradeManager: 'quenby',
    fields: [choice('permission_mode', ['supervised', 'auto', 'bypass'])],
    credentials: ['ANTHROPIC_API_KEY', 'OPENAI_API_KEY', 'GOOGLE_API_KEY'],
  },
  'gemini-cli': {
    description: 'Reads large repositories in one go',
    command: 'gemini',
    upgradeManager: 'npm',
    fields: [toggle('mcp_enabled', true), toggle('sandbox_mode', true)],
    credentials: ['GOOGLE_API_KEY'],
  },
  aider: {
    description: 'Edits files in pairs with you and commits each step',
    command: 'aider',
    upgradeManager: 'pip',
    fields: [
      { name: 'model', type: 'string', defaultJson: '""' },
      choice('edit_format', ['', 'whole', 'diff', 'udiff']),
    ],
    credentials: ['OPENAI_API_KEY', 'ANTHROPIC_API_KEY'],
  },
  opencode: {
    description: 'Lets you bring your own list of models',
    command: 'opencode',
    upgradeManager: 'npm',
    fields: [
      toggle('mcp_enabled', true),
      toggle('skip_permissions'),
      { name: 'models', type: 'model_list', defaultJson: '[]' },
    ],
    credentials: [],
  },
  'cursor-cli': {
    description: 'Edits and explains code from the terminal',
    command: 'cursor-agent',
    upgradeManager: '',
    fields: [],
    credentials: ['CURSOR_API_KEY'],
  },
};

export function agentSettings(slug: string): AgentSettings | undefined {
  // A plain lookup would also find what objects inherit: the slug "constructor" would give a
  // function instead of undefined.
  return Object.hasOwn(SETTINGS, slug) ? SETTINGS[slug] : undefined;
}

/** Of a whole configuration, what somebody has chosen: forms send the defaults along. */
export function withoutDefaults(
  slug: string,
  configuration: Record<string, unknown>,
): Record<string, unknown> {
  // For an unknown slug the map is empty, so no value counts as a default and the configuration is
  // kept.
  const defaults = new Map(agentSettings(slug)?.fields.map(({ name, defaultJson }) => [name, defaultJson]));
  // Comparing JSON text lets an empty list match "[]", which !== on the arrays themselves could
  // not. For claude-code, { mcp_enabled: true, model: 'opus' } becomes { model: 'opus' }: true
  // equals its default, while "opus" differs from the empty text. The type counts too, so the
  // string "true" would stay. Names without a field also stay.
  return Object.fromEntries(
    Object.entries(configuration).filter(([name, value]) => JSON.stringify(value) !== defaults.get(name)),
  );
}

/**
 * Leaves out description, command and upgradeManager, which are no part of the schema built here.
 * A credential ending in _URL, such as ANTHROPIC_BASE_URL, becomes a plain string;
 * ANTHROPIC_API_KEY becomes a secret. All are optional.
 */
export function configSchemaOf({ fields, credentials }: AgentSettings): ConfigSchema {
  return create(ConfigSchemaSchema, {
    fields,
    credentialFields: credentials.map((name) => ({
      name,
      type: name.endsWith('_URL') ? 'string' : 'secret',
      optional: true,
    })),
  });
}
