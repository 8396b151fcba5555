// Scrolls to a place on a page. What comes into sight on the way gets its true height only then, so one step may not lead
// there.

/** Frames in a row in which nothing moves. */
const STABLE_FRAMES = 5;

export const nextFrame = () => new Promise(requestAnimationFrame);

/** `step` scrolls to the place and tells where that has led. */
export async function scrollUntilStable(step: () => number, isOver: () => boolean): Promise<void> {
  for (let still = 0, before = Number.NaN; still < STABLE_FRAMES && !isOver(); ) {
    const now = step();
    still = Math.abs(now - before) < 1 ? still + 1 : 0;
    before = now;
    await nextFrame();
  }
}
