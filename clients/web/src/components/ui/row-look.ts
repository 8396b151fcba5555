// The look of selectable rows in side panels, page menus and lists. 32 pixels high by default.

export const rowLook =
  'focus-ring-inset flex h-8 shrink-0 cursor-default items-center gap-2 rounded-md px-2 text-left hover:bg-accent [&>svg:not([class*=size-])]:size-4 [&>svg]:shrink-0 [&>svg:not([class*=text-])]:text-muted-foreground';
/** Beside `rowLook`, for the row that is chosen. */
export const chosenRowLook = 'bg-accent font-medium';
