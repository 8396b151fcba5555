// The drop target of a dragged card. Cards can't be sorted by hand, so only the columns are targets, which also stays fast
// with hundreds of cards.

import {
  type ClientRect,
  type CollisionDetection,
  type KeyboardCoordinateGetter,
  pointerWithin,
  rectIntersection,
} from '@dnd-kit/core';

/** The column under the pointer; without one, the column that the card covers most. */
export const columnUnderCard: CollisionDetection = (args) => {
  const pointed = pointerWithin(args);
  return (pointed.length > 0 ? pointed : rectIntersection(args)).slice(0, 1);
};

/** The left and right arrow keys move the card to the next column. */
export const nextColumn: KeyboardCoordinateGetter = (event, { currentCoordinates, context }) => {
  const step = { ArrowRight: 1, ArrowLeft: -1 }[event.code];
  if (!step) return undefined;
  event.preventDefault();
  const columns = [...context.droppableRects.entries()].sort(([, a], [, b]) => a.left - b.left);
  const here = columns.findIndex(([id]) => id === context.over?.id);
  const next: ClientRect | undefined = columns[here + step]?.[1];
  return next && { x: next.left + 8, y: currentCoordinates.y };
};

/** When work on a ticket starts, the board offers to create a pod for it. */
const NOT_BEGUN = new Set(['backlog', 'todo']);

export function asksForPod(before: string, after: string): boolean {
  return after === 'in_progress' && NOT_BEGUN.has(before);
}
