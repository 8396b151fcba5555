// Beside a block on a page there is room for its handle and its toolbar. Between others there is none: the element around
// such a place says so, and the frames of its blocks follow.

/** The toolbars of the blocks inside lie over their own upper end. */
export const narrowPlace = { 'data-narrow-place': '' };

/** The same for a card, which is frame enough, and can't be dragged. */
export const blockCard = { ...narrowPlace, 'data-block-card': '' };
