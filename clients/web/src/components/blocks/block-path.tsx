// The ancestors of the block that is being rendered. They end the recursion when a page contains itself, a view lists
// itself or synced blocks refer to each other.

import { createContext, type ReactNode, useContext, useMemo } from 'react';

interface Step {
  id: string;
  above: Step | null;
}

const BlockPath = createContext<Step | null>(null);

/** Whether the block is being rendered already: as an ancestor of this component or around it. */
export function useIsInside(id: string): boolean {
  const path = useContext(BlockPath);
  for (let step = path; step; step = step.above) if (step.id === id) return true;
  return false;
}

/** Adds a block to the ancestors. `BlockRenderer` does this for every block. */
export function InsideBlock({ id, children }: { id: string; children: ReactNode }) {
  const above = useContext(BlockPath);
  const path = useMemo(() => ({ id, above }), [id, above]);
  return <BlockPath value={path}>{children}</BlockPath>;
}
