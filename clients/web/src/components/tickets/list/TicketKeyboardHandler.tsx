// Listens to the keys of the tickets page while it is shown. Draws nothing.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useEffect, useRef } from 'react';
import { isTakenElsewhere, ticketKeyAction } from './ticket-keys.ts';

export interface TicketKeyboardHandlerProps {
  tickets: readonly CachedTicket[];
  selectedSlug: string | null;
  onSelect: (slug: string) => void;
  onOpen: (ticket: CachedTicket) => void;
  onClose: () => void;
  /** Without it "c" does nothing. */
  onCreate?: () => void;
  enabled?: boolean;
}

/** Whoever came by a click on the page's link and goes through the tickets now means them with Enter, not the link. */
function leaveNavigation(target: EventTarget | null): void {
  if (target instanceof HTMLElement && !target.closest('main')) target.blur();
}

export function TicketKeyboardHandler(props: TicketKeyboardHandlerProps) {
  const latest = useRef(props);
  latest.current = props;
  const { enabled = true } = props;
  useEffect(() => {
    if (!enabled) return;
    const handle = (event: KeyboardEvent) => {
      if (isTakenElsewhere(event)) return;
      const { tickets, selectedSlug, onSelect, onOpen, onClose, onCreate } = latest.current;
      const action = ticketKeyAction(event.key, tickets, selectedSlug);
      if (!action || (action.do === 'create' && !onCreate)) return;
      event.preventDefault();
      if (action.do === 'select') {
        onSelect(action.ticket.slug);
        leaveNavigation(event.target);
      }
      if (action.do === 'open') onOpen(action.ticket);
      else if (action.do === 'close') onClose();
      else if (action.do === 'create') onCreate?.();
    };
    document.addEventListener('keydown', handle);
    return () => document.removeEventListener('keydown', handle);
  }, [enabled]);
  return null;
}
