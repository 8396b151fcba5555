// The look of a row that one can choose: in side panels, menus of a page and lists. 32 pixels high unless the caller says otherwise.

export const rowLook =
  'focus-ring-inset flex h-8 shrink-0 cursor-default items-center gap-2 rounded-md px-2 text-left hover:bg-accent [&>svg:not([class*=size-])]:size-4 [&>svg]:shrink-0 [&>svg:not([class*=text-])]:text-muted-foreground';
/** Beside `rowLook`, for the row that is chosen. */
export const chosenRowLook = 'bg-accent font-medium';
