// One block of a page: a bordered card with a title, a line about it and its actions.
import type { ReactNode } from 'react';
import { cn } from './class-names.ts';

export interface CardProps {
  title?: ReactNode;
  description?: ReactNode;
  /** Beside the title, or below it in a narrow card. */
  actions?: ReactNode;
  /** The content reaches to the card's edges, for rows and tables. */
  flush?: boolean;
  className?: string;
  children?: ReactNode;
}

export function Card({ title, description, actions, flush = false, className, children }: CardProps) {
  const hasHead = Boolean(title || description || actions);
  return (
    <section className={cn('min-w-0 rounded-md border', flush ? 'overflow-hidden' : 'p-4', className)}>
      {hasHead && (
        <header className={cn('flex flex-wrap items-start gap-x-4 gap-y-2', flush && 'border-b px-4 py-3')}>
          <div className="min-w-0 flex-1 basis-40">
            {title && <h2 className="break-words font-semibold text-base">{title}</h2>}
            {description && <p className="text-muted-foreground">{description}</p>}
          </div>
          {actions && <div className="flex shrink-0 flex-wrap items-center gap-2">{actions}</div>}
        </header>
      )}
      {children && <div className={cn(hasHead && !flush && 'mt-4')}>{children}</div>}
    </section>
  );
}
