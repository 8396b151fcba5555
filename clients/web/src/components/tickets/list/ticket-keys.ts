// The keyboard shortcuts of the tickets page, and when another element handles the key instead.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { targetIndex } from '@/components/ui/list-keys.ts';

export type TicketKeyAction =
  | { do: 'select'; ticket: CachedTicket }
  | { do: 'open'; ticket: CachedTicket }
  | { do: 'close' | 'create' | 'nothing' };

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
  const move = () => select(targetIndex(key, current, tickets.length, { letterKeys: true }) ?? -1);
  switch (key) {
    case 'k':
    case 'ArrowUp':
      // Without a selection, going up begins at the last ticket.
      return current < 0 ? select(-1) : move();
    case 'j':
    case 'ArrowDown':
    case 'PageDown':
    case 'PageUp':
    case 'Home':
    case 'End':
      return move();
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
