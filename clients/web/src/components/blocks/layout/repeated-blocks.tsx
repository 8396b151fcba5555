// Mirrors and views draw blocks that stand elsewhere as well. Inside one another they would multiply: ten views of all
// views come to more blocks than a window can hold, although none of them is inside itself. So the inner ones wait until
// somebody wants to see them.

import { createContext, type ReactNode, useContext, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { rowLook } from '@/components/ui/row-look.ts';

const IsRepeated = createContext(false);

export interface RepeatedBlocksProps {
  /** What draws them, such as "mirror". */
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
