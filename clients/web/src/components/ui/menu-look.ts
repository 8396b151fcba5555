// The look that the drop-down menu and the context menu share.

export const menuLook =
  'z-[60] max-h-(--radix-popper-available-height) min-w-44 animate-appear overflow-y-auto rounded-md border bg-popover p-1 text-popover-foreground shadow-popover';
export const menuRowLook =
  'relative flex h-7 cursor-default select-none items-center gap-2 rounded-sm px-2 text-sm outline-none data-[disabled]:pointer-events-none data-[disabled]:opacity-50 data-[highlighted]:bg-accent data-[highlighted]:text-accent-foreground [&_svg:not([class*=size-])]:size-4 [&_svg]:shrink-0 [&_svg]:text-muted-foreground';
export const destructiveRowLook =
  'text-destructive data-[highlighted]:bg-destructive/10 data-[highlighted]:text-destructive [&_svg]:text-destructive';
/** Rows that can be ticked leave room for the tick at their start. */
export const tickedRowLook = 'pl-7';
export const menuLabelLook = 'px-2 py-1.5 text-muted-foreground text-xs';
export const menuSeparatorLook = '-mx-1 my-1 h-px bg-border';
