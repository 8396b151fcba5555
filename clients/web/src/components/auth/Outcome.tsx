// The outcome of a step, or the wait for it: an icon, a title, a description and links.
import { Check, CircleAlert, Mail, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { Spinner } from '@/components/ui/Spinner.tsx';

/**
 * Looks up the colours and the icon of an outcome by its kind and shows them above an optional
 * title, description and links. The keys of this table are also the type of the `kind` property,
 * so a new kind needs only an entry here, unless it has to be announced as an alert.
 */
const KINDS = {
  working: { look: 'bg-primary/10 text-primary', glyph: <Spinner className="text-primary" /> },
  mail: { look: 'bg-primary/10 text-primary', glyph: <Mail /> },
  success: { look: 'bg-success/10 text-success', glyph: <Check /> },
  warning: { look: 'bg-warning/10 text-warning', glyph: <CircleAlert /> },
  failure: { look: 'bg-destructive/10 text-destructive', glyph: <X /> },
};

export interface OutcomeProps {
  kind: keyof typeof KINDS;
  title?: ReactNode;
  description?: ReactNode;
  children?: ReactNode;
}

export function Outcome({ kind, title, description, children }: OutcomeProps) {
  const { look, glyph } = KINDS[kind];
  /** Without a title the description is the page's heading. */
  const Description = title ? 'p' : 'h1';
  // A failure interrupts a screen reader as an alert; the other kinds, the warning included, wait
  // their turn as a status. The icon is hidden from it, so the texts have to tell the outcome.
  return (
    <div className="text-center" role={kind === 'failure' ? 'alert' : 'status'}>
      <div
        className={cn('mx-auto grid size-14 place-items-center rounded-full [&_svg]:size-6', look)}
        aria-hidden="true"
      >
        {glyph}
      </div>
      {title && <h1 className="mt-5 font-semibold text-lg">{title}</h1>}
      {description && (
        <Description
          className={cn('text-pretty text-control text-muted-foreground', title ? 'mt-2' : 'mt-5')}
        >
          {description}
        </Description>
      )}
      {children && <div className="mt-6 flex flex-col gap-2">{children}</div>}
    </div>
  );
}
