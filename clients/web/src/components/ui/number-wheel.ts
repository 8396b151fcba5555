// The browser changes the number in a focused field when the user turns the wheel over it. Users who scroll on after typing
// a number mean the page.

import type { WheelEvent } from 'react';

/** For `onWheel` of a number field: the page scrolls, the number stays, and the field keeps the focus. */
export function keepNumber({ currentTarget: field }: WheelEvent<HTMLInputElement>): void {
  if (field.type !== 'number' || field.readOnly) return;
  field.readOnly = true;
  setTimeout(() => {
    field.readOnly = false;
  });
}
