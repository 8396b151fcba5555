// A runner's status as an icon, for the head of its detail view.
import { Activity, CircleAlert, CircleCheck, Clock, type LucideIcon, PowerOff } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { TONES, type Tone } from '@/theme/tones.ts';

/**
 * Turns a runner's status into a coloured icon: the table pairs a status with an icon and a tone,
 * and statusIcon takes the colour class for that tone from TONES.
 */
const ICONS: Readonly<Record<string, [LucideIcon, Tone]>> = {
  online: [CircleCheck, 'success'],
  offline: [PowerOff, 'neutral'],
  busy: [Activity, 'warning'],
  maintenance: [CircleAlert, 'attention'],
};

export function statusIcon(status: string): ReactNode {
  // A status without an entry of its own, inherited names included, gets a neutral clock.
  const [Icon, tone] = (Object.hasOwn(ICONS, status) && ICONS[status]) || [Clock, 'neutral' as const];
  return <Icon className={cn('size-4', TONES[tone].color)} />;
}
