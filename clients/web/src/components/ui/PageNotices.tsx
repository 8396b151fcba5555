// The notices of a page, which stay in view when the page is scrolled. Put them first on the page, which needs the usual gap
// between its parts.
import type { ReactNode } from 'react';

/** Notices that stay until they are dismissed. They take up space, so that they cover nothing. */
export function LastingNotices({ children }: { children: ReactNode }) {
  return (
    <div className="sticky top-2 z-10 flex flex-col gap-2 rounded-md bg-background empty:hidden">
      {children}
    </div>
  );
}

/**
 * Notices that disappear by themselves. They lie over the top of the page, and move nothing. They are low, since the first
 * card has its buttons below them.
 */
export function PassingNotices({ children }: { children: ReactNode }) {
  return (
    <div className="sticky top-6 z-10 -mb-4 h-0">
      <div className="absolute right-0 -top-5 flex max-w-full flex-col items-end gap-1 rounded-md bg-background *:py-1">
        {children}
      </div>
    </div>
  );
}
