// The rules for what is chosen for a new pod.
import type { AgentRecord } from '@/lib/agents/agent-client.ts';
import { POD_MODE_PTY } from './interaction-modes.ts';

/** As the agent states them, in a list or in one text with commas; a terminal is always possible. */
export function supportedModesOf(agent: { supported_modes?: unknown } | undefined): string[] {
  const stated = agent?.supported_modes;
  const list: unknown[] =
    typeof stated === 'string' ? stated.split(',') : Array.isArray(stated) ? stated : [];
  const modes = list.map((mode) => String(mode).trim()).filter(Boolean);
  return modes.length > 0 ? modes : [POD_MODE_PTY];
}

/** The mode that a pod keeps when it gets this agent. */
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

/** A carriage return would be written into the agentfile as it stands and begin a line of its own there. */
export function withLineFeeds(text: string): string {
  return text.replace(/\r\n?/g, '\n');
}
