// Handles the keyboard shortcuts of the tickets page. Renders nothing.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useEffect, useRef } from 'react';
import { isHandledElsewhere, ticketKeyAction } from './ticket-keys.ts';

export interface TicketKeyboardHandlerProps {
  tickets: readonly CachedTicket[];
  selectedSlug: string | null;
  onSelect: (slug: string) => void;
  onOpen: (ticket: CachedTicket) => void;
  onClose: () => void;
  /** For the "c" key. */
  onCreate?: () => void;
  enabled?: boolean;
}

/** The link that has opened the page may still have the focus: Enter must open the selected ticket, not that link. */
function blurNavigation(target: EventTarget | null): void {
  if (target instanceof HTMLElement && !target.closest('main')) target.blur();
}

export function TicketKeyboardHandler(props: TicketKeyboardHandlerProps) {
  const latest = useRef(props);
  latest.current = props;
  const { enabled = true } = props;
  useEffect(() => {
    if (!enabled) return;
    const handle = (event: KeyboardEvent) => {
      if (isHandledElsewhere(event)) return;
      const { tickets, selectedSlug, onSelect, onOpen, onClose, onCreate } = latest.current;
      const action = ticketKeyAction(event.key, tickets, selectedSlug);
      if (!action || (action.do === 'create' && !onCreate)) return;
      event.preventDefault();
      if (action.do === 'select') {
        onSelect(action.ticket.slug);
        blurNavigation(event.target);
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
