// The library's parts of the menu that is open around a component: a drop-down menu or a context menu.
import type { DropdownMenu as Primitives } from 'radix-ui';
import { createContext, useContext } from 'react';

type MenuPrimitives = Pick<
  typeof Primitives,
  | 'Portal'
  | 'Content'
  | 'Item'
  | 'CheckboxItem'
  | 'RadioItem'
  | 'ItemIndicator'
  | 'Label'
  | 'Separator'
  | 'SubTrigger'
  | 'SubContent'
>;

export const MenuContext = createContext<MenuPrimitives | undefined>(undefined);

export function useMenuPrimitives(): MenuPrimitives {
  const primitives = useContext(MenuContext);
  if (!primitives) throw new Error('The parts of a menu must be used within a DropdownMenu or a ContextMenu');
  return primitives;
}
