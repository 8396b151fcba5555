// The icons for the states of a pod.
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
 * The icon of a running pod spins while its agent works. For an idle agent it is a closed ring: the list is in view all day
 * and any animation makes the window repaint, while a spinner that doesn't move would look stuck.
 */
export function getStatusIcon(status: string, agentStatus = 'executing', tooltip = status): ReactNode {
  const look = (Object.hasOwn(LOOKS, status) && LOOKS[status]) || UNKNOWN;
  const rests = status === 'running' && agentStatus !== 'executing';
  const { icon: Icon, color, spins } = rests ? RESTING : look;
  return (
    <Icon role="img" className={cn('size-4 shrink-0', color, spins && 'animate-spin')}>
      <title>{tooltip}</title>
    </Icon>
  );
}
