// Over a number that somebody has just typed, the browser takes a turn of the wheel for a change of the number. Whoever
// scrolls on means the page.

import type { WheelEvent } from 'react';

/** For `onWheel` of a field: the page scrolls, the number stays, and the field keeps the focus. */
export function keepNumber({ currentTarget: field }: WheelEvent<HTMLInputElement>): void {
  if (field.type !== 'number' || field.readOnly) return;
  field.readOnly = true;
  setTimeout(() => {
    field.readOnly = false;
  });
}
