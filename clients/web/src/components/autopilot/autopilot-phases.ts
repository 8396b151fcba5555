// How the phases of an autopilot look: one label, colour and glyph each, wherever they are shown.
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

export interface PhaseLook {
  readonly label: string;
  readonly icon: LucideIcon;
  readonly spins?: boolean;
  /** Something is going on or waited for: the mark pulses. */
  readonly pulses?: boolean;
  readonly color: string;
  readonly fill: string;
  /** A pale background in the same colour. */
  readonly tint: string;
}

const BLUE = { color: 'text-info', fill: 'bg-info', tint: 'bg-info/10' };
const GREEN = { color: 'text-success', fill: 'bg-success', tint: 'bg-success/10' };
const YELLOW = { color: 'text-warning', fill: 'bg-warning', tint: 'bg-warning/10' };
const PURPLE = { color: 'text-takeover', fill: 'bg-takeover', tint: 'bg-takeover/10' };
const ORANGE = { color: 'text-attention', fill: 'bg-attention', tint: 'bg-attention/10' };
const RED = { color: 'text-destructive', fill: 'bg-destructive', tint: 'bg-destructive/10' };
const GREY = { color: 'text-muted-foreground', fill: 'bg-muted-foreground', tint: 'bg-muted' };

const STOPPED: PhaseLook = { label: 'Stopped', icon: Square, ...GREY };
const PHASES: Readonly<Record<string, PhaseLook>> = {
  initializing: { label: 'Initializing', icon: LoaderCircle, spins: true, pulses: true, ...BLUE },
  running: { label: 'Running', icon: Play, pulses: true, ...GREEN },
  paused: { label: 'Paused', icon: Pause, ...YELLOW },
  user_takeover: { label: 'User Control', icon: Hand, ...PURPLE },
  waiting_approval: { label: 'Waiting Approval', icon: TriangleAlert, pulses: true, ...ORANGE },
  completed: { label: 'Completed', icon: CircleCheck, ...GREEN },
  failed: { label: 'Failed', icon: CircleX, ...RED },
  stopped: STOPPED,
  max_iterations: { label: 'Max Iterations', icon: Clock, ...ORANGE },
};

export function phaseLook(phase: string): PhaseLook {
  return (Object.hasOwn(PHASES, phase) && PHASES[phase]) || { ...STOPPED, label: phase };
}

export const NEED_HELP: PhaseLook = { label: 'Need Help', icon: TriangleAlert, pulses: true, ...ORANGE };
