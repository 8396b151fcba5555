// The label, colour and icon of each phase of an autopilot.
import {
  CircleCheck,
  CircleX,
  Clock,
  Hand,
  LoaderCircle,
  type LucideIcon,
  Pause,
  Play,
  Square,
  TriangleAlert,
} from 'lucide-react';
import { TONES, type ToneLook } from '@/theme/tones.ts';

/**
 * Maps a phase name to what is needed to draw it: a label, an icon, its motion and the classes of
 * a tone. The table is read through a function that also answers for names it doesn't hold, so
 * callers always get a look.
 */
export interface PhaseLook extends ToneLook {
  readonly label: string;
  readonly icon: LucideIcon;
  readonly spins?: boolean;
  /** The icon pulses while something is going on or waited for. */
  readonly pulses?: boolean;
}

const STOPPED: PhaseLook = { label: 'Stopped', icon: Square, ...TONES.neutral };
const PHASES: Readonly<Record<string, PhaseLook>> = {
  initializing: { label: 'Initializing', icon: LoaderCircle, spins: true, pulses: true, ...TONES.info },
  running: { label: 'Running', icon: Play, pulses: true, ...TONES.success },
  paused: { label: 'Paused', icon: Pause, ...TONES.warning },
  user_takeover: { label: 'User Control', icon: Hand, ...TONES.takeover },
  waiting_approval: { label: 'Waiting Approval', icon: TriangleAlert, pulses: true, ...TONES.attention },
  completed: { label: 'Completed', icon: CircleCheck, ...TONES.success },
  failed: { label: 'Failed', icon: CircleX, ...TONES.destructive },
  stopped: STOPPED,
  max_iterations: { label: 'Max Iterations', icon: Clock, ...TONES.attention },
};

/**
 * An unknown phase borrows the look of "stopped" but keeps its raw name as the label, so
 * "archived" would read "archived" beside a square.
 */
export function phaseLook(phase: string): PhaseLook {
  return (Object.hasOwn(PHASES, phase) && PHASES[phase]) || { ...STOPPED, label: phase };
}

/**
 * Stands apart from the table because the agent can ask for help while its phase is still
 * "running".
 */
export const NEED_HELP: PhaseLook = {
  label: 'Need Help',
  icon: TriangleAlert,
  pulses: true,
  ...TONES.attention,
};
