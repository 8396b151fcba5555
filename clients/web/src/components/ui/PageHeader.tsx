// The top of a page: its title, what the page is about, and its actions, of which one at most is the main one.
import type { ReactNode } from 'react';
import { cn } from './class-names.ts';
import { PageHeading } from './PageHeading.tsx';

export interface PageHeaderProps {
  title: ReactNode;
  description?: ReactNode;
  /** Before the title: a back button, a picture or an icon. */
  before?: ReactNode;
  /** Right after the title: states, a count. */
  after?: ReactNode;
  /** At the end of the line, or below the title on a narrow page. */
  actions?: ReactNode;
  className?: string;
}

export function PageHeader({ title, description, before, after, actions, className }: PageHeaderProps) {
  return (
    <header className={cn('flex flex-wrap items-start gap-x-4 gap-y-2', className)}>
      <div className="flex min-w-0 flex-1 basis-60 items-start gap-2">
        {before && <div className="flex h-8 shrink-0 items-center">{before}</div>}
        <div className="min-w-0 flex-1">
          <div className="flex min-h-8 flex-wrap items-center gap-x-2 gap-y-1">
            <PageHeading className="min-w-0 break-words font-semibold text-lg">{title}</PageHeading>
            {after}
          </div>
          {description && <p className="text-muted-foreground">{description}</p>}
        </div>
      </div>
      {actions && <div className="flex flex-wrap items-center gap-2">{actions}</div>}
    </header>
  );
}
