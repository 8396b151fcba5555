// The lines that a client lays over an agent's agentfile when it creates a pod: mode, prompt, repository, settings.

export interface AgentfileLayer {
  mode: 'pty' | 'acp';
  prompt?: string;
  repositorySlug?: string;
  branch?: string;
  /** Names of environment bundles; a later one overrides an earlier one. */
  envBundles: string[];
  config: Record<string, string>;
}

const LINE =
  /^\s*(MODE|PROMPT|REPO|BRANCH|USE_ENV_BUNDLE|CONFIG)\s+(?:([\w.-]+)\s*=\s*)?(?:"((?:[^"\\]|\\.)*)"|(\S+))\s*$/;

/** Reads what the service acts on; other declarations belong to the agent and are left to it. */
export function readAgentfileLayer(text: string): AgentfileLayer {
  const layer: AgentfileLayer = { mode: 'pty', envBundles: [], config: {} };
  for (const line of text.split('\n')) {
    const match = LINE.exec(line);
    if (!match) continue;
    const [, keyword, name, quoted, bare = ''] = match;
    const value = quoted === undefined ? bare : unescaped(quoted);
    if (keyword === 'MODE') layer.mode = value === 'acp' ? 'acp' : 'pty';
    else if (keyword === 'PROMPT') layer.prompt = value;
    else if (keyword === 'REPO') layer.repositorySlug = value;
    else if (keyword === 'BRANCH') layer.branch = value;
    else if (keyword === 'USE_ENV_BUNDLE') layer.envBundles.push(value);
    else if (name) layer.config[name] = value;
  }
  return layer;
}

function unescaped(text: string): string {
  return text.replace(/\\(.)/g, (_whole, character) =>
    character === 'n' ? '\n' : character === 't' ? '\t' : character,
  );
}
