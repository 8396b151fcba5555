// What is installed for one scope, and the way to add to it.
import { Plus } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { useKeptFocus } from '@/components/ui/use-kept-focus.ts';

export interface ExtensionSectionProps<Item> {
  title: string;
  items: readonly Item[];
  emptyMessage: string;
  canManage: boolean;
  onAdd: () => void;
  addLabel: string;
  /**
   * Passed straight to map, so the element it returns must carry its own key. It is placed in a
   * "ul" and should therefore be an "li".
   */
  renderCard: (item: Item) => ReactNode;
}

export function ExtensionSection<Item>({
  title,
  items,
  emptyMessage,
  canManage,
  onAdd,
  addLabel,
  renderCard,
}: ExtensionSectionProps<Item>) {
  const box = useRef<HTMLDivElement>(null);
  // Stays null while canManage is false, since the button is then not rendered.
  const add = useRef<HTMLButtonElement>(null);
  // Uninstalling removes the row with the button that had the focus.
  useKeptFocus(box, () => add.current);
  // The box with the ref surrounds both the list and the empty message, so it is still there after
  // the last item has gone. The button to add lies outside it and is not affected by a removal.
  return (
    <Card
      flush
      title={title}
      actions={
        canManage && (
          <Button ref={add} variant="outline" size="sm" aria-label={`${addLabel}: ${title}`} onClick={onAdd}>
            <Plus />
            {addLabel}
          </Button>
        )
      }
    >
      <div ref={box}>
        {items.length === 0 ? (
          <p className="px-4 py-4 text-muted-foreground">{emptyMessage}</p>
        ) : (
          <ul className="divide-y">{items.map(renderCard)}</ul>
        )}
      </div>
    </Card>
  );
}
