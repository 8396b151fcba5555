// The keyboard shortcuts of the tickets page, and when another element handles the key instead.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';

export type TicketKeyAction =
  | { do: 'select'; ticket: CachedTicket }
  | { do: 'open'; ticket: CachedTicket }
  | { do: 'close' | 'create' | 'nothing' };

/** How many tickets Page Up and Page Down skip: about as many as a small window shows. */
const PAGE = 10;

/** `key` is the key of the event. Undefined for keys that are no shortcut. */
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

const CHECKABLE = 'input:is([type=checkbox], [type=radio])';
const TEXT_FIELDS = `input:not(${CHECKABLE}), textarea, select, [contenteditable]:not([contenteditable="false"])`;
/** These handle all keys, including letters. */
const OVERLAYS = '[role=dialog], [role=alertdialog], [role=menu], [role=listbox]';
const PRESSABLE = `a[href], button, summary, [role=button], [role=group][tabindex], ${CHECKABLE}`;
const ARROW_KEY_WIDGETS = `[role=tab], [role=radio], [role=slider], [role=separator], ${CHECKABLE}`;

/** Whether a control, a text field, a menu or a dialog handles the key. */
export function isHandledElsewhere(event: KeyboardEvent): boolean {
  if (event.defaultPrevented || event.isComposing) return true;
  if (event.ctrlKey || event.metaKey || event.altKey) return true;
  const target = event.target instanceof Element ? event.target : undefined;
  const isIn = (selector: string) => Boolean(target?.closest(selector));
  if (isIn(OVERLAYS)) return true;
  if (isIn(TEXT_FIELDS)) return event.key !== 'Escape';
  if (event.key === 'Enter') return isIn(PRESSABLE);
  return /^(Arrow|Home|End|Page)/.test(event.key) && isIn(ARROW_KEY_WIDGETS);
}
