// A double click is meant for what its first press met. Where a press is answered at once, another control may stand in
// that place by then.
import { type MouseEvent, useCallback, useRef } from 'react';

/** Gives whether a click on `pressed` is no rest of one that began on something else. */
export function useFirstPress(): (event: MouseEvent, pressed: unknown) => boolean {
  const first = useRef<unknown>(undefined);
  return useCallback((event, pressed) => {
    if (event.detail <= 1) first.current = pressed;
    return first.current === pressed;
  }, []);
}
