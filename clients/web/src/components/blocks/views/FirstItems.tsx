// Renders the first items of a long list. Further ones are rendered when the user asks for more, adds one or edits one.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { type ReactNode, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { blockAround } from '@/lib/blocks/block-element.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { RestoreCaret } from '../RestoreCaret.ts';

const PAGE_SIZE = 50;

type Listed = Block | { block: Block };

const idOf = (item: Listed) => ('block' in item ? item.block.id : item.id);

export interface FirstItemsProps<Item extends Listed> {
  items: readonly Item[];
  /** An item that the user has just added, in a view whose items don't take the focus themselves. */
  added?: string | undefined;
  children: (items: readonly Item[]) => ReactNode;
}

export function FirstItems<Item extends Listed>({ items, added, children }: FirstItemsProps<Item>) {
  const [count, setCount] = useState(PAGE_SIZE);
  const [used, setUsed] = useState<readonly string[]>([]);
  const focusedNext = useBlockstoreStore((state) => state.pendingFocusBlockID);
  const others = items.slice(count);
  // A card that has just moved to this list still has the focus at its previous place.
  const inUse = others.length > 0 ? [added, focusedNext ?? blockAround(document.activeElement)?.id] : [];
  const isUsed = (item: Item) => used.includes(idOf(item));
  const newlyUsed = others.find((item) => !isUsed(item) && inUse.includes(idOf(item)));
  if (newlyUsed) setUsed([...used, idOf(newlyUsed)]);
  const shown = others.length > 0 ? [...items.slice(0, count), ...others.filter(isUsed)] : items;
  const left = items.length - shown.length;
  return (
    <>
      {children(shown)}
      <RestoreCaret order={shown.map(idOf)} />
      {left > 0 && (
        <Button variant="ghost" size="sm" className="mt-1" onClick={() => setCount(count + PAGE_SIZE)}>
          Show {Math.min(left, PAGE_SIZE)} more of {left}
        </Button>
      )}
    </>
  );
}
