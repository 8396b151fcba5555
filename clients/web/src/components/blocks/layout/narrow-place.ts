// Beside a block on a page there is room for its handle and its toolbar. Between others there is none: the element around
// such a place says so, and the frames of its blocks follow.

/** The toolbars of the blocks inside lie over their own upper end. */
export const narrowBlocks = { 'data-narrow-blocks': '' };

/** The blocks inside have no handle: they can't be dragged from here. */
export const fixedBlocks = { 'data-fixed-blocks': '' };
