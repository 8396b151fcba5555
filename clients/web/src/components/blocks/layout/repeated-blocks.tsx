// Synced blocks and views draw blocks a second time. Nested in one another they would multiply: ten views that list all
// views draw more blocks than a window can hold, although none contains itself. So the inner ones are drawn on request.

import { createContext, type ReactNode, useContext, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { rowLook } from '@/components/ui/row-look.ts';

const IsRepeated = createContext(false);

export interface RepeatedBlocksProps {
  /** The name of the inner element, such as "mirror". */
  by: string;
  children: ReactNode;
}

export function RepeatedBlocks({ by, children }: RepeatedBlocksProps) {
  const [isWanted, setIsWanted] = useState(false);
  const isInner = useContext(IsRepeated);
  if (!isInner || isWanted) return <IsRepeated value>{children}</IsRepeated>;
  return (
    <button
      type="button"
      onClick={() => setIsWanted(true)}
      className={cn(rowLook, 'text-muted-foreground text-xs')}
    >
      Show the {by}
    </button>
  );
}
