// A menu that opens from a button. It is used with arrow keys, typed letters, Enter and Escape as well.
import { DropdownMenu as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { MenuContext } from './menu-primitives.ts';

export function DropdownMenu(props: ComponentProps<typeof Primitive.Root>) {
  return (
    <MenuContext value={Primitive}>
      <Primitive.Root {...props} />
    </MenuContext>
  );
}

export {
  DropdownMenuGroup,
  DropdownMenuRadioGroup,
  DropdownMenuSub,
  DropdownMenuTrigger,
} from 'radix-ui/dropdown-menu';
export {
  MenuCheckboxItem as DropdownMenuCheckboxItem,
  MenuContent as DropdownMenuContent,
  MenuItem as DropdownMenuItem,
  MenuLabel as DropdownMenuLabel,
  MenuRadioItem as DropdownMenuRadioItem,
  MenuSeparator as DropdownMenuSeparator,
  MenuSubContent as DropdownMenuSubContent,
  MenuSubTrigger as DropdownMenuSubTrigger,
} from './menu-parts.tsx';
