// A badge in the full colour of a state.
import type { LucideIcon } from 'lucide-react';
import { Badge } from '@/components/ui/Badge.tsx';
import { cn } from '@/components/ui/class-names.ts';

export interface FilledBadgeProps {
  label: string;
  icon: LucideIcon;
  fill: string;
  spins?: boolean;
}

export function FilledBadge({ label, icon: Icon, fill, spins }: FilledBadgeProps) {
  return (
    <Badge className={cn('shrink-0 text-background', fill)}>
      <Icon className={cn('size-3', spins && 'animate-spin')} />
      {label}
    </Badge>
  );
}
