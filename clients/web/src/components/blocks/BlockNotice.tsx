// A notice in place of a block that can't be drawn. The rest of the page keeps working.
import type { ReactNode } from 'react';

export function BlockNotice({ children }: { children: ReactNode }) {
  return (
    <div className="my-1 rounded-md border border-dashed px-3 py-2 text-muted-foreground text-xs">
      {children}
    </div>
  );
}
