// What the control agent decided last. It reports its decisions in two spellings.
import { ArrowRight, CircleCheck, CircleX, type LucideIcon, TriangleAlert } from 'lucide-react';
import type { Tone } from '@/theme/tones.ts';

/**
 * Brings the agent's reported decision down to four known values and gives each a label, icon and
 * tone. Callers normalize first and then index the looks, which the type requires to be complete.
 */
export type Decision = 'continue' | 'completed' | 'need_help' | 'give_up';

const REPORTED: Readonly<Record<string, Decision>> = {
  TASK_COMPLETED: 'completed',
  completed: 'completed',
  NEED_HUMAN_HELP: 'need_help',
  need_help: 'need_help',
  GIVE_UP: 'give_up',
  give_up: 'give_up',
};

/** An unknown decision is shown as "continue". */
export function normalizeDecisionType(value: string | undefined): Decision {
  // Spelling and case must match exactly. A missing value, an unknown one such as "CONTINUE", and
  // inherited names all end as "continue".
  return (value && Object.hasOwn(REPORTED, value) && REPORTED[value]) || 'continue';
}

export const DECISION_LOOKS: Readonly<Record<Decision, { label: string; icon: LucideIcon; tone: Tone }>> = {
  continue: { label: 'Continue', icon: ArrowRight, tone: 'info' },
  completed: { label: 'Completed', icon: CircleCheck, tone: 'success' },
  need_help: { label: 'Need Help', icon: TriangleAlert, tone: 'attention' },
  give_up: { label: 'Give Up', icon: CircleX, tone: 'destructive' },
};
