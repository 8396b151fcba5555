// Attributes for places without room for a handle and toolbar beside a block. `BlockChrome` adapts to them.

/** Toolbars lie over the upper edge of their block. */
export const narrowPlace = { 'data-narrow-place': '' };

/** The same for a card, which can't be dragged and has a frame of its own. */
export const blockCard = { ...narrowPlace, 'data-block-card': '' };
