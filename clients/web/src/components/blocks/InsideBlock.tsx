// Adds a block to the ancestors of what it contains. `BlockRenderer` does this for every block.

import { type ReactNode, useContext, useMemo } from 'react';
import { BlockPath } from './block-path.ts';

export function InsideBlock({ id, children }: { id: string; children: ReactNode }) {
  const above = useContext(BlockPath);
  const path = useMemo(() => ({ id, above }), [id, above]);
  return <BlockPath value={path}>{children}</BlockPath>;
}
