// What the cards need from their board, without passing it through the columns.

import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { createContext, type RefObject, useContext } from 'react';
import type { TicketPrefetch } from '@/lib/tickets/prefetched-tickets.ts';

export interface BoardOfCards extends TicketPrefetch {
  onTicketClick: (ticket: CachedTicket) => void;
  onFocusTicket: (slug: string) => void;
  /** Tickets whose new status is being saved. */
  movingSlugs: ReadonlySet<string>;
  /** The ticket that is selected by keyboard. */
  selectedSlug: string | null;
  /** The card that had the focus when it left its column. */
  focusOnMove: RefObject<string | undefined>;
}

export const BoardContext = createContext<BoardOfCards | undefined>(undefined);

export function useBoard(): BoardOfCards {
  const board = useContext(BoardContext);
  if (!board) throw new Error('A card needs a board around it');
  return board;
}
