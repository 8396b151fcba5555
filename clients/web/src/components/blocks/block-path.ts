// The ancestors of the block that is being rendered. They end the recursion when a page contains itself, a view lists
// itself or synced blocks refer to each other.

import { createContext, useContext } from 'react';

interface Step {
  id: string;
  above: Step | null;
}

/** Blocks are added by `InsideBlock`. */
export const BlockPath = createContext<Step | null>(null);

/** Whether the block is being rendered already: as an ancestor of this component or around it. */
export function useIsInside(id: string): boolean {
  const path = useContext(BlockPath);
  for (let step = path; step; step = step.above) if (step.id === id) return true;
  return false;
}
