// What the parts of a drop-down choice share.
import { createContext, type RefObject, useContext } from 'react';

export interface SelectState {
  value: string;
  choose: (value: string) => void;
  open: boolean;
  setOpen: (open: boolean) => void;
  listId: string;
  listRef: RefObject<HTMLDivElement | null>;
  /** The id of the row that the keyboard or the pointer is on. */
  activeRow: string | undefined;
  setActiveRow: (id: string | undefined) => void;
}

export const SelectContext = createContext<SelectState | undefined>(undefined);

export function useSelect(): SelectState {
  const state = useContext(SelectContext);
  if (!state) throw new Error('useSelect must be used within a Select');
  return state;
}
