// The configuration of a create-pod form, in general or for a ticket.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { TicketContext } from './ticket-context.ts';

export type CreatePodScenario = 'workspace' | 'ticket';

export interface CreatePodContext {
  ticket?: TicketContext;
}

/** Returns the initial prompt. */
export type PromptGenerator = (context: CreatePodContext) => string;

export interface CreatePodFormConfig {
  scenario?: CreatePodScenario;
  context?: CreatePodContext;
  promptGenerator?: PromptGenerator;
  promptPlaceholder?: string;
  /** Called even if the user has closed the form before the reply. */
  onSuccess?: (pod: CachedPod) => void;
  /** Called after `onSuccess`, if the form is still open. */
  onDone?: () => void;
  /** Called when `onSuccess` throws. */
  onError?: (error: Error) => void;
  onCancel?: () => void;
}

const DESCRIPTION_LENGTH = 500;

export const workspacePromptGenerator: PromptGenerator = () => '';

export const ticketPromptGenerator: PromptGenerator = ({ ticket }) => {
  if (!ticket) return '';
  const task = `Work on ticket ${ticket.slug}: ${ticket.title}`;
  if (!ticket.description) return task;
  const isLong = ticket.description.length > DESCRIPTION_LENGTH;
  const description = ticket.description.slice(0, DESCRIPTION_LENGTH) + (isLong ? '...' : '');
  return `${task}\n\nTicket Description:\n${description}`;
};

export function getScenarioPreset(scenario: CreatePodScenario = 'workspace') {
  const promptGenerator = scenario === 'ticket' ? ticketPromptGenerator : workspacePromptGenerator;
  return { scenario, promptGenerator };
}

export function mergeConfig(config: CreatePodFormConfig) {
  const preset = getScenarioPreset(config.scenario);
  return { ...preset, ...config, promptGenerator: config.promptGenerator ?? preset.promptGenerator };
}
