// Focuses the prompt when the user opens or chooses an agent's pane, as a terminal does.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { goOnIn } from '@/components/ui/type-text.ts';
import { mayTakeFocus } from '@/lib/workspace/may-take-focus.ts';

/** Returns the ref of the prompt box. `focusRequest` is a new object each time the user chooses the pane. */
export function usePromptFocus(focusRequest: object | undefined): RefObject<HTMLTextAreaElement | null> {
  const box = useRef<HTMLTextAreaElement>(null);
  // The cursor goes to the end of a draft.
  useLayoutEffect(() => box.current?.setSelectionRange(-1, -1), []);
  useLayoutEffect(() => {
    if (focusRequest && box.current && mayTakeFocus(box.current)) goOnIn(box.current);
  }, [focusRequest]);
  return box;
}
