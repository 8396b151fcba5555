// What a finger's movement over the terminals of a narrow window means.

/** One movement of a drag, as the recogniser reports it. Left and up are negative. */
export interface DragMovement {
  /** Pixels since the drag began. */
  movement: readonly [x: number, y: number];
  /** Of the latest step: -1, 0 or 1. */
  direction: number;
  /** Sideways, in pixels a millisecond. */
  velocity: number;
  /** The finger was lifted. */
  last: boolean;
}

export type SwipeStep =
  /** Going up or down is no swipe: the drag ends here. */
  { kind: 'cancel' } | { kind: 'shift'; pixels: number } | { kind: 'settle'; index: number };

const MOST_SHIFT = 100;
const FAR_PIXELS = 50;
const FAST = 0.5;
const STEEP = 1.2;

export function swipeStep(drag: DragMovement, index: number, paneCount: number): SwipeStep {
  const [x, y] = drag.movement;
  if (drag.last) return { kind: 'settle', index: indexAfterSwipe(drag, index, paneCount) };
  if (Math.abs(y) > STEEP * Math.abs(x)) return { kind: 'cancel' };
  return { kind: 'shift', pixels: Math.max(-MOST_SHIFT, Math.min(MOST_SHIFT, x)) };
}

function indexAfterSwipe(drag: DragMovement, index: number, paneCount: number): number {
  const [x] = drag.movement;
  const isFast = drag.velocity > FAST;
  if (x < -FAR_PIXELS || (isFast && drag.direction < 0)) return Math.min(index + 1, paneCount - 1);
  if (x > FAR_PIXELS || (isFast && drag.direction > 0)) return Math.max(index - 1, 0);
  return index;
}
