// Scrolls to a place on a page. Blocks get their real height only when they become visible, which may move the place,
// so one step is not always enough.

/** The number of consecutive frames without movement. */
const STABLE_FRAMES = 5;

export const nextFrame = () => new Promise(requestAnimationFrame);

/** `step` scrolls to the place and returns the resulting position. */
export async function scrollUntilStable(step: () => number, isOver: () => boolean): Promise<void> {
  for (let still = 0, before = Number.NaN; still < STABLE_FRAMES && !isOver(); ) {
    const now = step();
    still = Math.abs(now - before) < 1 ? still + 1 : 0;
    before = now;
    await nextFrame();
  }
}
