// With what a create-pod form starts: in general, or for a ticket.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { TicketContext } from './ticket-context.ts';

export type CreatePodScenario = 'workspace' | 'ticket';

export interface CreatePodContext {
  ticket?: TicketContext;
}

/** Writes the prompt that the form starts with. */
export type PromptGenerator = (context: CreatePodContext) => string;

export interface CreatePodFormConfig {
  scenario?: CreatePodScenario;
  context?: CreatePodContext;
  promptGenerator?: PromptGenerator;
  promptPlaceholder?: string;
  /** However late: the form may be gone by then. */
  onSuccess?: (pod: CachedPod) => void;
  /** After that, if the form is still there. */
  onDone?: () => void;
  /** For a failure that is none of the service's. */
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
