// How high the bottom panel may be.

const MIN_HEIGHT = 100;
const MAX_SHARE = 0.6;

/** In a very low window, the greatest share of it is less than the least height, and wins. */
export function clampPanelHeight(height: number, windowHeight: number): number {
  return Math.min(Math.max(height, MIN_HEIGHT), MAX_SHARE * windowHeight);
}
