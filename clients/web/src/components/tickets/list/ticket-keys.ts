// The keys of the tickets page: what they do, and when they belong to somebody else.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';

export type TicketKeyAction =
  | { do: 'select'; ticket: CachedTicket }
  | { do: 'open'; ticket: CachedTicket }
  | { do: 'close' | 'create' | 'nothing' };

/** So far Page Up and Page Down go: about what a small window shows. */
const PAGE = 10;

/** `key` is that of the event, exactly. Nothing at all for keys that mean nothing here. */
export function ticketKeyAction(
  key: string,
  tickets: readonly CachedTicket[],
  selectedSlug: string | null,
): TicketKeyAction | undefined {
  const current = tickets.findIndex(({ slug }) => slug === selectedSlug);
  const select = (index: number): TicketKeyAction => {
    const ticket = tickets.at(index);
    return ticket ? { do: 'select', ticket } : { do: 'nothing' };
  };
  switch (key) {
    case 'j':
    case 'ArrowDown':
      return select(Math.min(current + 1, tickets.length - 1));
    case 'k':
    case 'ArrowUp':
      return select(current < 0 ? -1 : Math.max(current - 1, 0));
    case 'PageDown':
      return select(Math.min(Math.max(current, 0) + PAGE, tickets.length - 1));
    case 'PageUp':
      return select(Math.max(current - PAGE, 0));
    case 'Home':
      return select(0);
    case 'End':
      return select(-1);
    case 'Enter':
      return current < 0 ? undefined : { do: 'open', ticket: tickets[current]! };
    case 'Escape':
      return { do: 'close' };
    case 'c':
      return { do: 'create' };
    default:
      return undefined;
  }
}

const TICKED = 'input:is([type=checkbox], [type=radio])';
const TEXTS = `input:not(${TICKED}), textarea, select, [contenteditable]:not([contenteditable="false"])`;
/** These live from keys of their own, letters included. */
const OVERLAYS = '[role=dialog], [role=alertdialog], [role=menu], [role=listbox]';
const PRESSED = `a[href], button, summary, [role=button], [role=group][tabindex], ${TICKED}`;
const MOVED_IN = `[role=tab], [role=radio], [role=slider], [role=separator], ${TICKED}`;

/** True when a control, a text, a menu or a dialog has taken the key or is about to. */
export function isTakenElsewhere(event: KeyboardEvent): boolean {
  if (event.defaultPrevented || event.isComposing) return true;
  if (event.ctrlKey || event.metaKey || event.altKey) return true;
  const target = event.target instanceof Element ? event.target : undefined;
  const isIn = (selector: string) => Boolean(target?.closest(selector));
  if (isIn(OVERLAYS)) return true;
  if (isIn(TEXTS)) return event.key !== 'Escape';
  if (event.key === 'Enter') return isIn(PRESSED);
  return /^(Arrow|Home|End|Page)/.test(event.key) && isIn(MOVED_IN);
}
