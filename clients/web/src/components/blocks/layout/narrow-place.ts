// Beside a block on a page there is room for its handle and its toolbar. Between others there is none.

/** The toolbars of the blocks inside lie over their own upper end. */
export const toolbarInside =
  '[&_[data-block]>.left-full]:-top-4 [&_[data-block]>.left-full]:right-0 [&_[data-block]>.left-full]:left-auto [&_[data-block]>.left-full]:rounded-md [&_[data-block]>.left-full]:border [&_[data-block]>.left-full]:bg-popover [&_[data-block]>.left-full]:pl-0';

/** For blocks that can't be dragged from here. */
export const noHandle = '[&_[data-block]>.right-full]:hidden';
