// The rules for the choices of a new pod.
import type { AgentRecord } from '@/lib/agents/agent-client.ts';
import { POD_MODE_PTY } from './interaction-modes.ts';

/** The agent's modes, from a list or a comma-separated text. Without any, the terminal. */
export function supportedModesOf(agent: { supported_modes?: unknown } | undefined): string[] {
  const stated = agent?.supported_modes;
  const list: unknown[] =
    typeof stated === 'string' ? stated.split(',') : Array.isArray(stated) ? stated : [];
  const modes = list.map((mode) => String(mode).trim()).filter(Boolean);
  return modes.length > 0 ? modes : [POD_MODE_PTY];
}

/** The current mode if the agent supports it, else the agent's first one. */
export function modeFor(agent: AgentRecord | undefined, current: string): string {
  const modes = supportedModesOf(agent);
  return agent && modes.includes(current) ? current : (modes[0] ?? POD_MODE_PTY);
}

export interface ValidationErrors {
  agent?: string;
  branch?: string;
}

export interface CheckedChoices {
  agentSlug: string | null;
  repositoryId: number | null;
  branch: string;
}

export function validatePodChoices({ agentSlug, repositoryId, branch }: CheckedChoices): ValidationErrors {
  const errors: ValidationErrors = {};
  if (!agentSlug) errors.agent = 'Please select an agent';
  if (repositoryId !== null && !branch.trim()) {
    errors.branch = 'Branch name is recommended when using a repository';
  }
  if (branch.trim() && !/^[A-Za-z0-9._/-]+$/.test(branch)) {
    errors.branch = 'Branch name contains invalid characters';
  }
  return errors;
}

/** A carriage return would start a new line in the agentfile. */
export function withLineFeeds(text: string): string {
  return text.replace(/\r\n?/g, '\n');
}
