// The position of a popover's box: below its trigger, at least 8 pixels from the window's left and right edges.

export interface PlacementOptions {
  align: 'start' | 'center' | 'end';
  sideOffset: number;
}

const MARGIN = 8;

export function placeUnder(
  trigger: { left: number; right: number; bottom: number },
  boxWidth: number,
  windowWidth: number,
  { align, sideOffset }: PlacementOptions,
): { left: number; top: number } {
  const wanted = {
    start: trigger.left,
    end: trigger.right - boxWidth,
    center: (trigger.left + trigger.right) / 2 - boxWidth / 2,
  }[align];
  // The right edge has priority: a box wider than the window overflows at the left.
  const left = Math.min(Math.max(wanted, MARGIN), windowWidth - boxWidth - MARGIN);
  return { left, top: trigger.bottom + sideOffset };
}
