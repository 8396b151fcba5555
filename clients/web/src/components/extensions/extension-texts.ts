// Texts for transports, commands and sources of skills and MCP servers.

const TRANSPORTS: Readonly<Record<string, string>> = { stdio: 'stdio', sse: 'SSE', http: 'HTTP' };

export function transportLabel(transport: string): string {
  return (Object.hasOwn(TRANSPORTS, transport) && TRANSPORTS[transport]) || transport;
}

/** The command with its arguments; empty without a command. */
export function commandLine(command: string, args: readonly string[] | null): string {
  return command && [command, ...(args ?? [])].join(' ');
}

const SKILL_SOURCES: Readonly<Record<string, string>> = {
  market: 'extensions.sourceMarket',
  github: 'extensions.sourceGithub',
  upload: 'extensions.sourceUpload',
};

export function skillSourceLabel(source: string, t: (key: string) => string): string {
  return Object.hasOwn(SKILL_SOURCES, source) ? t(SKILL_SOURCES[source]!) : source;
}

const TEMPLATE_SOURCES: Readonly<Record<string, string>> = {
  registry: 'extensions.mcpMarket.sourceRegistry',
  seed: 'extensions.mcpMarket.sourceBuiltIn',
  admin: 'extensions.mcpMarket.sourceAdmin',
};

/** A template without a source is built in. */
export function templateSourceLabel(source: string | undefined, t: (key: string) => string): string {
  const known = source || 'seed';
  return Object.hasOwn(TEMPLATE_SOURCES, known) ? t(TEMPLATE_SOURCES[known]!) : known;
}
