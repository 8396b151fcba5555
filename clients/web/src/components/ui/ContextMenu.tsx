// A menu that opens where a secondary click or the menu key asks for it. Wrap the element in `ContextMenuTrigger asChild`.
import { Check, ChevronRight } from 'lucide-react';
import { ContextMenu as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './class-names.ts';
import { Kbd } from './Kbd.tsx';
import {
  destructiveRowLook,
  menuLabelLook,
  menuLook,
  menuRowLook,
  menuSeparatorLook,
  tickedRowLook,
} from './menu-look.ts';

export const ContextMenu = Primitive.Root;
export const ContextMenuTrigger = Primitive.Trigger;
export const ContextMenuGroup = Primitive.Group;
export const ContextMenuRadioGroup = Primitive.RadioGroup;
export const ContextMenuSub = Primitive.Sub;

export function ContextMenuContent({ className, ...rest }: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content collisionPadding={8} {...rest} className={cn(menuLook, className)} />
    </Primitive.Portal>
  );
}

export interface ContextMenuItemProps extends ComponentProps<typeof Primitive.Item> {
  variant?: 'default' | 'destructive';
  /** Keys as in "mod+w", shown at the row's end. */
  shortcut?: string;
}

export function ContextMenuItem({
  variant = 'default',
  shortcut,
  className,
  children,
  ...rest
}: ContextMenuItemProps) {
  return (
    <Primitive.Item
      {...rest}
      className={cn(menuRowLook, variant === 'destructive' && destructiveRowLook, className)}
    >
      {children}
      {shortcut && <Kbd shortcut={shortcut} className="ml-auto pl-4" />}
    </Primitive.Item>
  );
}

export function ContextMenuCheckboxItem({
  className,
  children,
  ...rest
}: ComponentProps<typeof Primitive.CheckboxItem>) {
  return (
    <Primitive.CheckboxItem {...rest} className={cn(menuRowLook, tickedRowLook, className)}>
      <Primitive.ItemIndicator className="absolute left-1.5">
        <Check />
      </Primitive.ItemIndicator>
      {children}
    </Primitive.CheckboxItem>
  );
}

export function ContextMenuRadioItem({
  className,
  children,
  ...rest
}: ComponentProps<typeof Primitive.RadioItem>) {
  return (
    <Primitive.RadioItem {...rest} className={cn(menuRowLook, tickedRowLook, className)}>
      <Primitive.ItemIndicator className="absolute left-1.5">
        <Check />
      </Primitive.ItemIndicator>
      {children}
    </Primitive.RadioItem>
  );
}

export function ContextMenuLabel({ className, ...rest }: ComponentProps<typeof Primitive.Label>) {
  return <Primitive.Label {...rest} className={cn(menuLabelLook, className)} />;
}

export function ContextMenuSeparator({ className, ...rest }: ComponentProps<typeof Primitive.Separator>) {
  return <Primitive.Separator {...rest} className={cn(menuSeparatorLook, className)} />;
}

export function ContextMenuSubTrigger({
  className,
  children,
  ...rest
}: ComponentProps<typeof Primitive.SubTrigger>) {
  return (
    <Primitive.SubTrigger {...rest} className={cn(menuRowLook, 'data-[state=open]:bg-accent', className)}>
      {children}
      <ChevronRight className="ml-auto" />
    </Primitive.SubTrigger>
  );
}

export function ContextMenuSubContent({ className, ...rest }: ComponentProps<typeof Primitive.SubContent>) {
  return (
    <Primitive.Portal>
      <Primitive.SubContent collisionPadding={8} {...rest} className={cn(menuLook, className)} />
    </Primitive.Portal>
  );
}
