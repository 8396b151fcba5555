// The look that tabs and the segmented control share.

/** 32 pixels high; 28 with `data-size="sm"`. */
export const segmentStripLook =
  'inline-grid h-8 min-w-0 max-w-full auto-cols-[minmax(0,1fr)] grid-flow-col gap-0.5 rounded-md bg-muted p-0.5 text-muted-foreground data-[size=sm]:h-7';
/** For several or long choices: each as wide as its text, in more than one line where there is no room. */
export const wrappingStripLook =
  'flex h-auto w-fit flex-wrap *:h-7 data-[size=sm]:h-auto data-[size=sm]:*:h-6';
export const segmentLook =
  'inline-flex h-full min-w-0 cursor-default select-none items-center justify-center gap-1.5 whitespace-nowrap rounded-sm px-3 font-medium text-sm in-data-[size=sm]:px-1.5 in-data-[size=sm]:text-xs [&>svg]:size-4 [&>svg]:shrink-0 in-data-[size=sm]:[&>svg]:size-3.5';
export const chosenSegmentLook = 'bg-background text-foreground shadow-sm';
export const otherSegmentLook = 'hover:text-foreground';
