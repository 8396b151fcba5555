// A menu that opens by a secondary click or the menu key. Wrap the element in `ContextMenuTrigger asChild`.
import { ContextMenu as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { MenuContext } from './menu-primitives.ts';

export function ContextMenu(props: ComponentProps<typeof Primitive.Root>) {
  return (
    <MenuContext value={Primitive}>
      <Primitive.Root {...props} />
    </MenuContext>
  );
}

export {
  ContextMenuGroup,
  ContextMenuRadioGroup,
  ContextMenuSub,
  ContextMenuTrigger,
} from 'radix-ui/context-menu';
export {
  MenuCheckboxItem as ContextMenuCheckboxItem,
  MenuContent as ContextMenuContent,
  MenuItem as ContextMenuItem,
  MenuLabel as ContextMenuLabel,
  MenuRadioItem as ContextMenuRadioItem,
  MenuSeparator as ContextMenuSeparator,
  MenuSubContent as ContextMenuSubContent,
  MenuSubTrigger as ContextMenuSubTrigger,
} from './menu-parts.tsx';
