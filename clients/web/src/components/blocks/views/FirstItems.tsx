// The first of many items; the others come when they are asked for.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { type ReactNode, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { KeptCaret } from '../KeptCaret.ts';

const PORTION = 50;

type Listed = Block | { block: Block };

const idOf = (item: Listed) => ('block' in item ? item.block.id : item.id);

export interface FirstItemsProps<Item extends Listed> {
  items: readonly Item[];
  children: (items: readonly Item[]) => ReactNode;
}

export function FirstItems<Item extends Listed>({ items, children }: FirstItemsProps<Item>) {
  const [count, setCount] = useState(PORTION);
  const left = items.length - count;
  const shown = left > 0 ? items.slice(0, count) : items;
  return (
    <>
      {children(shown)}
      <KeptCaret order={shown.map(idOf)} />
      {left > 0 && (
        <Button variant="ghost" size="sm" className="mt-1" onClick={() => setCount(count + PORTION)}>
          Show {Math.min(left, PORTION)} more of {left}
        </Button>
      )}
    </>
  );
}
