// The first of many items; the others come when they are asked for.

import { type ReactNode, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';

const PORTION = 50;

export interface FirstItemsProps<Item> {
  items: readonly Item[];
  children: (items: readonly Item[]) => ReactNode;
}

export function FirstItems<Item>({ items, children }: FirstItemsProps<Item>) {
  const [count, setCount] = useState(PORTION);
  const left = items.length - count;
  return (
    <>
      {children(left > 0 ? items.slice(0, count) : items)}
      {left > 0 && (
        <Button variant="ghost" size="sm" className="mt-1" onClick={() => setCount(count + PORTION)}>
          Show {Math.min(left, PORTION)} more of {left}
        </Button>
      )}
    </>
  );
}
