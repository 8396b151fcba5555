// A menu that opens from a button. Arrow keys, letters, Enter and Escape work in it.
import { Check, ChevronRight } from 'lucide-react';
import { DropdownMenu as Primitive } from 'radix-ui';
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

export const DropdownMenu = Primitive.Root;
export const DropdownMenuTrigger = Primitive.Trigger;
export const DropdownMenuGroup = Primitive.Group;
export const DropdownMenuRadioGroup = Primitive.RadioGroup;
export const DropdownMenuSub = Primitive.Sub;

export function DropdownMenuContent({
  className,
  sideOffset = 4,
  ...rest
}: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        collisionPadding={8}
        sideOffset={sideOffset}
        {...rest}
        className={cn(menuLook, className)}
      />
    </Primitive.Portal>
  );
}

export interface DropdownMenuItemProps extends ComponentProps<typeof Primitive.Item> {
  variant?: 'default' | 'destructive';
  /** Keys as in "mod+w", shown at the row's end. */
  shortcut?: string;
}

export function DropdownMenuItem({
  variant = 'default',
  shortcut,
  className,
  children,
  ...rest
}: DropdownMenuItemProps) {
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

export function DropdownMenuCheckboxItem({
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

export function DropdownMenuRadioItem({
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

export function DropdownMenuLabel({ className, ...rest }: ComponentProps<typeof Primitive.Label>) {
  return <Primitive.Label {...rest} className={cn(menuLabelLook, className)} />;
}

export function DropdownMenuSeparator({ className, ...rest }: ComponentProps<typeof Primitive.Separator>) {
  return <Primitive.Separator {...rest} className={cn(menuSeparatorLook, className)} />;
}

export function DropdownMenuSubTrigger({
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

export function DropdownMenuSubContent({ className, ...rest }: ComponentProps<typeof Primitive.SubContent>) {
  return (
    <Primitive.Portal>
      <Primitive.SubContent collisionPadding={8} {...rest} className={cn(menuLook, className)} />
    </Primitive.Portal>
  );
}
