// A double click belongs to the control that got its first click. If that click changes the screen at once, the second one
// may hit another control, which must not react to it.
import { type MouseEvent, useCallback, useRef } from 'react';

/** The returned function tells whether a click is meant for `pressed`, and isn't the rest of a double click elsewhere. */
export function useFirstPress(): (event: MouseEvent, pressed: unknown) => boolean {
  const first = useRef<unknown>(undefined);
  return useCallback((event, pressed) => {
    if (event.detail <= 1) first.current = pressed;
    return first.current === pressed;
  }, []);
}
