// A badge in the full colour of a state.
import type { LucideIcon } from 'lucide-react';
import { Badge } from '@/components/ui/Badge.tsx';
import { cn } from '@/components/ui/class-names.ts';
import type { Tone } from '@/theme/tones.ts';

/**
 * Draws a small badge whose variant is the tone itself, with the icon before the label; the icon
 * can spin, and the badge doesn't shrink in a crowded row.
 */
export interface FilledBadgeProps {
  label: string;
  icon: LucideIcon;
  tone: Tone;
  spins?: boolean;
}

export function FilledBadge({ label, icon: Icon, tone, spins }: FilledBadgeProps) {
  return (
    <Badge variant={tone} className="shrink-0">
      <Icon className={cn('size-3', spins && 'animate-spin')} />
      {label}
    </Badge>
  );
}
