// One labelled fact about a pod.
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { Link } from '@/lib/navigation/Link.tsx';

/**
 * Draws an icon, a label and a value in one line, the value as a link if a route is given; it must
 * stand inside a dl, as it renders a dt and a dd.
 */
export interface InfoRowProps {
  icon: LucideIcon;
  label: string;
  /**
   * A long value is cut off, and a plain string is then still readable in full as the tooltip.
   * Other nodes get no tooltip.
   */
  value: ReactNode;
  mono?: boolean;
  /** A route of the application. */
  href?: string;
  className?: string;
}

export function InfoRow({ icon: Icon, label, value, mono, href, className }: InfoRowProps) {
  return (
    <div className={cn('flex h-7 min-w-0 items-center gap-2', className)}>
      <Icon className="size-3.5 shrink-0 text-muted-foreground" />
      <dt className="shrink-0 text-muted-foreground">{label}:</dt>
      <dd
        title={typeof value === 'string' ? value : undefined}
        className={cn('min-w-0 truncate', mono && 'font-mono text-xs')}
      >
        {href ? (
          <Link href={href} className="focus-ring rounded-sm text-primary hover:underline">
            {value}
          </Link>
        ) : (
          value
        )}
      </dd>
    </div>
  );
}
