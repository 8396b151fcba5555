// The coding agents that the platform brings along, as pods and runners name them.

export interface BuiltinAgent {
  slug: string;
  name: string;
  supportedModes: readonly ('pty' | 'acp')[];
}

export const BUILTIN_AGENTS: readonly BuiltinAgent[] = [
  { slug: 'claude-code', name: 'Claude Code', supportedModes: ['pty', 'acp'] },
  { slug: 'codex-cli', name: 'Codex CLI', supportedModes: ['pty', 'acp'] },
  { slug: 'quenby', name: 'Quenby', supportedModes: ['pty', 'acp'] },
  { slug: 'gemini-cli', name: 'Gemini CLI', supportedModes: ['pty', 'acp'] },
  { slug: 'aider', name: 'Aider', supportedModes: ['pty'] },
  { slug: 'opencode', name: 'OpenCode', supportedModes: ['pty', 'acp'] },
  { slug: 'cursor-cli', name: 'Cursor CLI', supportedModes: ['pty'] },
];

/** An agent's name, also for one that an organisation defined itself. */
export function agentNamed(slug: string): { slug: string; name: string } {
  const builtin = BUILTIN_AGENTS.find((agent) => agent.slug === slug);
  return { slug, name: builtin?.name ?? slug };
}
