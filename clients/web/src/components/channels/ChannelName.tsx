// The name of a channel, with a lock icon if it is private.
import { Hash, Lock } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { PageHeading } from '@/components/ui/PageHeading.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';

export interface ChannelNameProps {
  /** Empty while it is loading. */
  name: string;
  visibility?: string;
  className?: string;
}

export function ChannelName({ name, visibility = 'public', className }: ChannelNameProps) {
  const isPrivate = visibility === 'private';
  const Icon = isPrivate ? Lock : Hash;
  return (
    <PageHeading className={cn('flex min-w-0 items-center gap-1.5 font-medium', className)}>
      <Icon className={cn('size-4 shrink-0', isPrivate ? 'text-warning' : 'text-muted-foreground')} />
      {name ? <span className="truncate">{name}</span> : <Skeleton className="w-32" />}
    </PageHeading>
  );
}
