// One of several choices: an icon, a title, a description and a button.
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';

/**
 * Lays out one choice as a bordered section: the icon in a square beside the title and
 * description, and below them the control that the caller passes as `children`. `dimmed` changes
 * only the colours of the section and of the icon's square. It doesn't disable the control, so the
 * caller has to do that on its own button.
 */
export interface ChoiceCardProps {
  icon: ReactNode;
  title: ReactNode;
  description: string;
  /** Not available yet. */
  dimmed?: boolean;
  /** The button. */
  children: ReactNode;
}

export function ChoiceCard({ icon, title, description, dimmed, children }: ChoiceCardProps) {
  return (
    <section className={cn('rounded-md border p-5', dimmed && 'bg-muted/40')}>
      <div className="flex gap-4">
        <div
          className={cn(
            'grid size-10 shrink-0 place-items-center rounded-md [&_svg]:size-5',
            dimmed ? 'bg-muted text-muted-foreground' : 'bg-primary/10 text-primary',
          )}
        >
          {icon}
        </div>
        <div>
          <h2 className="flex flex-wrap items-center gap-2 font-semibold text-base">{title}</h2>
          <p className="mt-1 text-control text-muted-foreground">{description}</p>
        </div>
      </div>
      <div className="mt-4">{children}</div>
    </section>
  );
}
