// Mirrors and views draw blocks that stand elsewhere as well. Inside one another they would multiply: ten views of all
// views come to more blocks than a window can hold, although none of them is inside itself.

import { createContext, type ReactNode, useContext } from 'react';
import { BlockNotice } from '../BlockNotice.tsx';

const MOST = 3;
/** A view repeats many blocks, a mirror one. */
const WEIGHTS = { view: 2, mirror: 1 };

const Repeated = createContext(0);

export function RepeatedBlocks({ by, children }: { by: keyof typeof WEIGHTS; children: ReactNode }) {
  const weight = useContext(Repeated) + WEIGHTS[by];
  if (weight <= MOST) return <Repeated value={weight}>{children}</Repeated>;
  return <BlockNotice>This {by} is inside of others. It is drawn where it stands by itself.</BlockNotice>;
}
