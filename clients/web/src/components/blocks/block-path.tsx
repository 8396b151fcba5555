// The blocks that stand above the one being drawn, so that a page that contains itself, a view of itself or mirrors in
// a ring end in a notice instead of never.

import { createContext, type ReactNode, useContext, useMemo } from 'react';

interface Step {
  id: string;
  above: Step | null;
}

const BlockPath = createContext<Step | null>(null);

/** Whether a block stands above the place that is being drawn, or is it itself. */
export function useIsInside(id: string): boolean {
  const path = useContext(BlockPath);
  for (let step = path; step; step = step.above) if (step.id === id) return true;
  return false;
}

/** Everything in it stands inside this block. `BlockRenderer` does this for every block that it draws. */
export function InsideBlock({ id, children }: { id: string; children: ReactNode }) {
  const above = useContext(BlockPath);
  const path = useMemo(() => ({ id, above }), [id, above]);
  return <BlockPath value={path}>{children}</BlockPath>;
}
