// @vitest-environment jsdom
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { describe, expect, it } from 'vitest';
import { isHandledElsewhere, ticketKeyAction } from './ticket-keys.ts';

/**
 * Only the slug is filled in, because `ticketKeyAction` reads nothing else of a ticket.
 */
const tickets = ['A', 'B', 'C'].map((slug) => ({ slug }) as CachedTicket);

describe('the keys of the tickets page', () => {
  // A slug that was filtered out counts as no selection: its index is -1, so `k` begins at C.
  // Capital `J` matches no case, as the keys are compared exactly.
  it.each([
    ['j', null, 'select A'],
    ['ArrowUp', null, 'select C'],
    ['j', 'A', 'select B'],
    ['ArrowDown', 'C', 'select C'],
    ['k', 'A', 'select A'],
    ['k', 'filtered out', 'select C'],
    ['End', 'A', 'select C'],
    ['PageDown', 'A', 'select C'],
    ['PageUp', 'C', 'select A'],
    ['Enter', 'B', 'open B'],
    ['Enter', null, undefined],
    ['J', 'A', undefined],
    ['Escape', 'A', 'close'],
  ])('%s with %s selected: %s', (key, selected, expected) => {
    const action = ticketKeyAction(key, tickets, selected);
    expect(action && ('ticket' in action ? `${action.do} ${action.ticket.slug}` : action.do)).toBe(expected);
  });

  // Escape passes through a search field but not through a dialog, because overlays are tested
  // before text fields.
  it.each([
    ['j', '<div></div>', false],
    ['j', '<button></button>', false],
    ['Enter', '<button></button>', true],
    ['j', '<input type="search">', true],
    ['Escape', '<input type="search">', false],
    ['j', '<input type="radio">', false],
    ['ArrowDown', '<input type="radio">', true],
    ['j', '<div contenteditable="true"></div>', true],
    ['Escape', '<div role="dialog"><button></button></div>', true],
    ['ArrowDown', '<div role="menu"><div></div></div>', true],
  ])('%s in %s is taken elsewhere: %s', (key, html, expected) => {
    document.body.innerHTML = html;
    let target: Element = document.body;
    // Goes down to the innermost element, so that the check has to climb from the button to the
    // dialog around it.
    while (target.firstElementChild) target = target.firstElementChild;
    let taken: boolean | undefined;
    const listen = (event: KeyboardEvent) => {
      taken = isHandledElsewhere(event);
    };
    // Listens on the document, so the event must bubble. `once` removes the listener before the
    // next case.
    document.addEventListener('keydown', listen, { once: true });
    target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    expect(taken).toBe(expected);
  });
});
