// One block of a settings page: a titled, bordered card.
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';

/**
 * Draws a bordered section with an optional title and description above its children.
 */
export interface SettingsCardProps {
  title?: ReactNode;
  description?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/**
 * The gap above the children appears only if a title or description is there; an empty string
 * counts as absent.
 */
export function SettingsCard({ title, description, className, children }: SettingsCardProps) {
  return (
    <section className={cn('rounded-md border p-4', className)}>
      {title && <h2 className="font-semibold text-base">{title}</h2>}
      {description && <p className="text-muted-foreground">{description}</p>}
      <div className={cn((title || description) && 'mt-4')}>{children}</div>
    </section>
  );
}
