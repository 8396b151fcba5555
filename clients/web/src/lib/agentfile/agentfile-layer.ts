// Writes the agentfile layer of a new pod: the lines that the service lays over the agent's own agentfile.

export interface AgentfileLayerChoices {
  /** "pty" is the default and is never written. */
  interactionMode?: string;
  credentialBundleName?: string;
  /** In merge order: a later bundle overrides an earlier one. */
  runtimeBundleNames?: readonly string[];
  prompt?: string;
  /** Written in the order of the keys; what is absent or empty is left to the agent. */
  configValues: Readonly<Record<string, unknown>>;
  repositorySlug?: string;
  branchName?: string;
}

export function buildAgentfileLayer(choices: AgentfileLayerChoices): string {
  const { interactionMode, credentialBundleName, prompt, repositorySlug, branchName } = choices;
  const lines: string[] = [];
  if (interactionMode && interactionMode !== 'pty') lines.push(`MODE ${interactionMode}`);
  for (const name of [credentialBundleName, ...(choices.runtimeBundleNames ?? [])]) {
    if (name) lines.push(`USE_ENV_BUNDLE "${escapeAgentfileString(name)}"`);
  }
  if (prompt) lines.push(`PROMPT "${escapeAgentfileString(prompt)}"`);
  for (const [name, value] of Object.entries(choices.configValues)) {
    if (value === undefined || value === null || value === '') continue;
    lines.push(`CONFIG ${name} = ${formatAgentfileValue(value)}`);
  }
  if (repositorySlug) lines.push(`REPO "${repositorySlug}"`);
  if (branchName) lines.push(`BRANCH "${branchName}"`);
  return lines.join('\n');
}

export function escapeAgentfileString(text: string): string {
  return text.replaceAll('\\', '\\\\').replaceAll('"', '\\"').replaceAll('\n', '\\n').replaceAll('\t', '\\t');
}

export function formatAgentfileValue(value: unknown): string {
  if (typeof value === 'boolean' || typeof value === 'number') return String(value);
  return `"${escapeAgentfileString(textOf(value))}"`;
}

function textOf(value: unknown): string {
  const isRecord = typeof value === 'object' && value !== null && !Array.isArray(value);
  return isRecord ? JSON.stringify(value) : String(value);
}

const CONFIG_VALUE = /^(\s*CONFIG\s+(\w+)\s*=\s*)(.+)$/;

/** The layer for reading: the values of secret fields are bullets, as many as they have characters. */
export function maskSecrets(
  layer: string,
  fields: readonly { readonly name: string; readonly type: string }[],
): string {
  const secrets = new Set(fields.filter((field) => field.type === 'secret').map((field) => field.name));
  if (secrets.size === 0) return layer;
  const maskLine = (line: string) => {
    const [, before = '', name = '', value = ''] = CONFIG_VALUE.exec(line) ?? [];
    return secrets.has(name) ? before + '•'.repeat(value.length) : line;
  };
  return layer.split('\n').map(maskLine).join('\n');
}
