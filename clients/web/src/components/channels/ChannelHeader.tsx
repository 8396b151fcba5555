// The name of a channel, with a lock if it is private.
import { Hash, Lock } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';

export interface ChannelHeaderProps {
  name: string;
  visibility?: string;
  className?: string;
}

export function ChannelHeader({ name, visibility = 'public', className }: ChannelHeaderProps) {
  const Icon = visibility === 'private' ? Lock : Hash;
  return (
    <h3 className={cn('flex min-w-0 items-center gap-1.5 font-medium', className)}>
      <Icon className="size-4 shrink-0 text-muted-foreground" />
      <span className="truncate">{name}</span>
    </h3>
  );
}
