// The actions that control a running autopilot, with the phases that allow each.
import { Hand, type LucideIcon, Pause, Play, RotateCcw, Square } from 'lucide-react';
import { toast } from 'sonner';
import { focusPaneContent } from '@/components/workspace/pane-focus.ts';
import { type AutopilotApproval, type Refusal, useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';

export interface SteeringAction {
  readonly label: string;
  /** For a button with an icon alone. */
  readonly longLabel: string;
  readonly icon: LucideIcon;
  readonly color: string;
  readonly phases: readonly string[];
  readonly run: (key: string) => void;
}

/** The requests under way, so that a second press doesn't send the same one again. */
const unanswered = new Set<string>();

/**
 * Sends a request and tells of a refusal in a toast. The pressed button disappears once the service has answered, so the
 * focus moves to the terminal at once.
 */
async function steer(what: string, key: string, request: () => Promise<Refusal>): Promise<void> {
  focusPaneContent(document.activeElement);
  const asked = `${what} ${key}`;
  if (unanswered.has(asked)) return;
  unanswered.add(asked);
  const refusal = await request();
  unanswered.delete(asked);
  if (refusal) toast.error(refusal);
}

const store = () => useAutopilotStore.getState();

const ACTIONS: readonly SteeringAction[] = [
  {
    label: 'Pause',
    longLabel: 'Pause',
    icon: Pause,
    color: 'text-warning hover:text-warning',
    phases: ['running'],
    run: (key) => void steer('pause', key, () => store().pauseAutopilotController(key)),
  },
  {
    label: 'Resume',
    longLabel: 'Resume',
    icon: Play,
    color: 'text-success hover:text-success',
    phases: ['paused'],
    run: (key) => void steer('resume', key, () => store().resumeAutopilotController(key)),
  },
  {
    label: 'Takeover',
    longLabel: 'Takeover Control',
    icon: Hand,
    color: 'text-takeover hover:text-takeover',
    phases: ['running'],
    run: (key) => void steer('takeover', key, () => store().takeoverAutopilotController(key)),
  },
  {
    label: 'Handback',
    longLabel: 'Handback to Autopilot',
    icon: RotateCcw,
    color: 'text-takeover hover:text-takeover',
    phases: ['user_takeover'],
    run: handBack,
  },
  {
    label: 'Stop',
    longLabel: 'Stop Autopilot',
    icon: Square,
    color: 'text-destructive hover:text-destructive',
    phases: ['initializing', 'running', 'paused', 'user_takeover'],
    run: (key) => void steer('stop', key, () => store().stopAutopilotController(key)),
  },
];

export function steeringActions(phase: string): readonly SteeringAction[] {
  return ACTIONS.filter((action) => action.phases.includes(phase));
}

export function handBack(key: string): void {
  void steer('handback', key, () => store().handbackAutopilotController(key));
}

/** Answers a tripped circuit breaker. */
export function answerBreaker(key: string, approval: AutopilotApproval): void {
  void steer(approval.continue_execution ? 'go on' : 'end', key, () =>
    store().approveAutopilotController(key, approval),
  );
}
