// The messages of a page, in view however far it is scrolled. Both kinds are the first things on a page whose parts have
// the usual gap between them.
import type { ReactNode } from 'react';

/** What stays until it is dismissed takes room of its own, so that nothing is covered for long. */
export function LastingNotices({ children }: { children: ReactNode }) {
  return (
    <div className="sticky top-2 z-10 flex flex-col gap-2 rounded-md bg-background empty:hidden">
      {children}
    </div>
  );
}

/** What goes by itself lies over the page's upper end and moves nothing. */
export function PassingNotices({ children }: { children: ReactNode }) {
  return (
    <div className="sticky top-6 z-10 -mb-4 h-0">
      <div className="absolute right-0 -top-5 flex max-w-full flex-col items-end gap-1 rounded-md bg-background">
        {children}
      </div>
    </div>
  );
}
