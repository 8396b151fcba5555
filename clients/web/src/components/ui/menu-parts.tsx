// The parts that drop-down menus and context menus share.
import { Check, ChevronRight } from 'lucide-react';
import type { DropdownMenu as Primitives } from 'radix-ui';
import { type ComponentProps, createContext, useContext, useRef } from 'react';
import { isTextField } from '@/lib/focus/text-field.ts';
import { fieldThatKeepsKeys } from '@/lib/focus/writing.ts';
import { cn } from './class-names.ts';
import { Kbd } from './Kbd.tsx';
import { noteFieldBehind, ReturnAtOnce } from './return-focus.ts';

/**
 * Draws the parts of a menu once, for two families of Radix primitives. Each part takes its
 * primitives from MenuContext, which the surrounding menu has to provide, so the same item works
 * in either menu. MenuContent also steers the focus: it remembers the field in which the user was
 * writing when the menu took the focus, and gives the focus back when the menu closes. The type is
 * taken from the drop-down menu, so the context menu's primitives must fit it as well.
 */
export type MenuPrimitives = Pick<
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

/**
 * The default is undefined so that a part outside of any menu can be noticed.
 */
export const MenuContext = createContext<MenuPrimitives | undefined>(undefined);

/**
 * Fails with a message that names the mistake, so the parts can destructure the result without a
 * check.
 */
function useMenuPrimitives(): MenuPrimitives {
  const primitives = useContext(MenuContext);
  if (!primitives) throw new Error('The parts of a menu must be used within a DropdownMenu or a ContextMenu');
  return primitives;
}

/**
 * The height is limited to the space that Radix measures, so a long menu scrolls inside its box.
 */
const boxLook =
  'z-[60] max-h-(--radix-popper-available-height) min-w-44 animate-appear overflow-y-auto rounded-md border bg-popover p-1 text-popover-foreground shadow-popover';
/** Icons keep a size and a colour of their own. */
const rowLook =
  'relative flex h-7 cursor-default select-none items-center gap-2 rounded-sm px-2 text-sm outline-none data-[disabled]:pointer-events-none data-[disabled]:opacity-50 data-[highlighted]:bg-accent data-[highlighted]:text-accent-foreground [&_svg:not([class*=size-])]:size-4 [&_svg]:shrink-0 [&_svg:not([class*="_text-"])]:text-muted-foreground';
const destructiveLook =
  'text-destructive data-[highlighted]:bg-destructive/10 data-[highlighted]:text-destructive [&_svg:not([class*="_text-"])]:text-destructive';
/** Leaves space for the tick at the start of the row. */
const tickedLook = 'pl-7';

/** When it closes, a terminal or message field in which the user was writing gets the focus, or else the menu's button. */
export function MenuContent({
  className,
  onFocus,
  onCloseAutoFocus,
  children,
  ...rest
}: ComponentProps<typeof Primitives.Content>) {
  const { Portal, Content } = useMenuPrimitives();
  // A ref, because noting the field needs no new render.
  const written = useRef<HTMLElement>(undefined);
  // Can be called more than once for one closing: when a text field already has the focus, it does
  // nothing.
  const returnFocus = () => {
    // A chosen item may have opened another field, such as that for editing a message.
    if (written.current?.isConnected && !isTextField(document.activeElement)) written.current.focus();
  };
  // The caller's props can override the padding and offset set before the spread, but not the
  // handlers after it, which call the caller's own instead.
  return (
    <Portal>
      <Content
        collisionPadding={8}
        sideOffset={4}
        {...rest}
        onFocus={(event) => {
          // The relatedTarget is what loses the focus. React's focus events bubble, so this also
          // runs for moves between rows; the fallback then keeps the field found earlier.
          written.current = fieldThatKeepsKeys(event.relatedTarget) ?? written.current;
          if (written.current) noteFieldBehind(event.currentTarget, written.current);
          onFocus?.(event);
        }}
        onCloseAutoFocus={(event) => {
          // Runs first, so that a caller can claim the focus with preventDefault.
          onCloseAutoFocus?.(event);
          // Without a field that is still in the document, Radix decides where the focus goes.
          if (event.defaultPrevented || !written.current?.isConnected) return;
          // Needed even if returnFocus then does nothing, or Radix would take the focus from a
          // field that a chosen item opened.
          event.preventDefault();
          returnFocus();
        }}
        className={cn(boxLook, className)}
      >
        {children}
        <ReturnAtOnce onCloseAutoFocus={returnFocus} />
      </Content>
    </Portal>
  );
}

export interface MenuItemProps extends ComponentProps<typeof Primitives.Item> {
  variant?: 'default' | 'destructive';
  /** Keys as in "mod+w", shown at the row's end. */
  shortcut?: string;
}

/**
 * The shortcut is only drawn; no key is listened for here.
 */
export function MenuItem({ variant, shortcut, className, children, ...rest }: MenuItemProps) {
  const { Item } = useMenuPrimitives();
  return (
    <Item {...rest} className={cn(rowLook, variant === 'destructive' && destructiveLook, className)}>
      {children}
      {shortcut && <Kbd shortcut={shortcut} className="ml-auto pl-4" />}
    </Item>
  );
}

/**
 * Radix shows the indicator only while the item around it is checked. Its absolute position keeps
 * the text from moving when the tick comes or goes.
 */
function Tick() {
  const { ItemIndicator } = useMenuPrimitives();
  return (
    <ItemIndicator className="absolute left-1.5">
      <Check />
    </ItemIndicator>
  );
}

export function MenuCheckboxItem({
  className,
  children,
  ...rest
}: ComponentProps<typeof Primitives.CheckboxItem>) {
  const { CheckboxItem } = useMenuPrimitives();
  return (
    <CheckboxItem {...rest} className={cn(rowLook, tickedLook, className)}>
      <Tick />
      {children}
    </CheckboxItem>
  );
}

export function MenuRadioItem({ className, children, ...rest }: ComponentProps<typeof Primitives.RadioItem>) {
  const { RadioItem } = useMenuPrimitives();
  return (
    <RadioItem {...rest} className={cn(rowLook, tickedLook, className)}>
      <Tick />
      {children}
    </RadioItem>
  );
}

export function MenuLabel({ className, ...rest }: ComponentProps<typeof Primitives.Label>) {
  const { Label } = useMenuPrimitives();
  return <Label {...rest} className={cn('px-2 py-1.5 text-muted-foreground text-xs', className)} />;
}

export function MenuSeparator({ className, ...rest }: ComponentProps<typeof Primitives.Separator>) {
  const { Separator } = useMenuPrimitives();
  return <Separator {...rest} className={cn('-mx-1 my-1 h-px bg-border', className)} />;
}

export function MenuSubTrigger({
  className,
  children,
  ...rest
}: ComponentProps<typeof Primitives.SubTrigger>) {
  const { SubTrigger } = useMenuPrimitives();
  // The background for the open state keeps the row marked while the highlight is in its submenu.
  return (
    <SubTrigger {...rest} className={cn(rowLook, 'data-[state=open]:bg-accent', className)}>
      {children}
      <ChevronRight className="ml-auto" />
    </SubTrigger>
  );
}

export function MenuSubContent({ className, ...rest }: ComponentProps<typeof Primitives.SubContent>) {
  const { Portal, SubContent } = useMenuPrimitives();
  // A portal of its own keeps the submenu from being clipped by the parent's scrolling box.
  return (
    <Portal>
      <SubContent collisionPadding={8} {...rest} className={cn(boxLook, className)} />
    </Portal>
  );
}
