// What the parts of a popover share.
import { createContext, type RefObject, useContext } from 'react';

export interface PopoverState {
  open: boolean;
  setOpen: (open: boolean) => void;
  triggerRef: RefObject<HTMLElement | null>;
}

export const PopoverContext = createContext<PopoverState | undefined>(undefined);

/**
 * The context has no default state, so a part outside a provider fails at once, and callers get a
 * state without checking for undefined.
 */
export function usePopover(): PopoverState {
  const state = useContext(PopoverContext);
  if (!state) throw new Error('usePopover must be used within a Popover');
  return state;
}
