// How the state of a pod looks in a list.
import {
  Circle,
  CircleCheck,
  CircleX,
  Clock,
  LoaderCircle,
  type LucideIcon,
  RefreshCw,
  Square,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';

interface StatusLook {
  icon: LucideIcon;
  color: string;
  spins?: boolean;
}

const RESTING: StatusLook = { icon: Circle, color: 'text-info' };
const TERMINATED: StatusLook = { icon: CircleCheck, color: 'text-muted-foreground' };
const UNKNOWN: StatusLook = { icon: Square, color: TERMINATED.color };
const LOOKS: Readonly<Record<string, StatusLook>> = {
  initializing: { icon: Clock, color: 'text-warning' },
  running: { icon: LoaderCircle, color: 'text-info', spins: true },
  orphaned: { icon: RefreshCw, color: 'text-warning', spins: true },
  paused: { icon: Square, color: 'text-attention' },
  terminated: TERMINATED,
  failed: { icon: CircleX, color: 'text-destructive' },
  completed: { icon: Square, color: 'text-success' },
  error: { icon: Square, color: 'text-destructive' },
};

/**
 * A running pod turns while its agent works. While the agent rests its ring is closed: a list of pods is on view all day,
 * anything that moves in it keeps the whole window drawing, and a turning ring that stands still looks hung.
 */
export function getStatusIcon(status: string, agentStatus = 'executing'): ReactNode {
  const look = (Object.hasOwn(LOOKS, status) && LOOKS[status]) || UNKNOWN;
  const rests = status === 'running' && agentStatus !== 'executing';
  const { icon: Icon, color, spins } = rests ? RESTING : look;
  return (
    <Icon role="img" aria-label={status} className={cn('size-4 shrink-0', color, spins && 'animate-spin')} />
  );
}
