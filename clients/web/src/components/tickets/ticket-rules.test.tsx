// @vitest-environment jsdom
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { asksForPod } from './board/drop-rules.ts';
import { buildTicketContext } from './build-ticket-context.ts';
import { isEdited, mentionsIn } from './comments/comment-text.ts';
import { dueDateColor, formatDueDate } from './due-date.ts';
import { isHandledElsewhere, ticketKeyAction } from './list/ticket-keys.ts';
import { countBy, haveRepositoriesChanged, repositoryRows } from './sidebar/repository-rows.ts';
import { getPriorityDisplayInfo, getStatusDisplayInfo } from './ticket-looks.tsx';

// Runs the rules behind the ticket screens against tables of inputs and expected results: keys,
// drops, due dates, mentions, repository rows, labels and the text given to an agent. The rules
// are called directly, without rendering a component. Only the test of keys taken elsewhere needs
// the page, and it builds its own markup for each row. The test of calendar days sets the time
// zone, which this hook restores after each test so that it can't leak into the next.
afterEach(() => void vi.unstubAllEnvs());

/**
 * The cast hides that only the slug is there: a rule that read another field would get undefined.
 */
const tickets = ['A', 'B', 'C'].map((slug) => ({ slug }) as CachedTicket);

describe('the keys of the tickets page', () => {
  // Without a selection, moving down starts at the first ticket and moving up at the last. A
  // selected slug that isn't in the list counts as no selection, so "k" gives C. The ends don't
  // wrap around: down from C stays at C. Letters are case-sensitive.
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
    // An action with a ticket becomes "select B", and one without is its bare name, "close". No
    // action stays undefined, which those rows expect.
    expect(action && ('ticket' in action ? `${action.do} ${action.ticket.slug}` : action.do)).toBe(expected);
  });

  // A text field keeps letters but leaves Escape to the page, and a radio button keeps the arrows
  // but not letters. Inside a dialog or a menu the key belongs to that, whatever element has it.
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
    // Goes down to the innermost first child, so that the key starts at the button and the rule
    // has to find the dialog around it.
    while (target.firstElementChild) target = target.firstElementChild;
    let taken: boolean | undefined;
    const listen = (event: KeyboardEvent) => {
      taken = isHandledElsewhere(event);
    };
    // The event gets here only because it bubbles. It is dispatched synchronously, so `taken` is
    // set before it is compared, and `once` keeps this listener from hearing the next row's key.
    document.addEventListener('keydown', listen, { once: true });
    target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    expect(taken).toBe(expected);
  });
});

it('offers a pod only when work on the ticket starts', () => {
  // Going back from review to progress isn't a start, so the third move offers no pod.
  const moves = [
    ['backlog', 'in_progress'],
    ['todo', 'in_progress'],
    ['in_review', 'in_progress'],
    ['todo', 'done'],
  ] as const;
  expect(moves.map(([before, after]) => asksForPod(before, after))).toEqual([true, true, false, false]);
});

const DAY = 86_400_000;
// Due exactly now is not overdue yet, one millisecond earlier is. The warning includes the full
// three days and ends a millisecond later. Being done takes away only the overdue colour: with
// three days left, a done ticket still has the warning.
it.each([
  [-1, 'todo', 'text-destructive'],
  [-1, 'done', 'text-muted-foreground'],
  [0, 'todo', 'text-warning'],
  [3 * DAY, 'done', 'text-warning'],
  [3 * DAY + 1, 'todo', 'text-muted-foreground'],
])('due in %i ms, %s: %s', (left, status, color) => {
  const now = Date.parse('2030-01-01T12:00:00Z');
  expect(dueDateColor(new Date(now + left).toISOString(), status, new Date(now))).toBe(color);
});

// At this moment it is the evening of the 1st in Los Angeles, and the afternoon of the 2nd in Auckland.
it.each([
  ['America/Los_Angeles', ['12/31/2029', '1/1/2030', '1/4/2030', '1/5/2030']],
  ['Pacific/Auckland', ['1/1/2030', '1/2/2030', '1/5/2030', '1/6/2030']],
])('a date without a time is a day in the calendar of the user: %s', (zone, texts) => {
  // Node's dates follow TZ even when it changes while the process runs.
  vi.stubEnv('TZ', zone);
  // Turns "1/4/2030" into "2030-01-04", the stored form, so that formatting it has to give the
  // first text again.
  const days = texts.map((text) => {
    const [month, day, year] = text.split('/').map((part) => part.padStart(2, '0'));
    return `${year}-${month}-${day}`;
  });
  expect(days.map(formatDueDate)).toEqual(texts);
  // In both zones the four days are yesterday, today, and three and four days ahead. Today is not
  // overdue, although its midnight has passed.
  expect(days.map((day) => dueDateColor(day, 'todo', new Date('2030-01-02T04:00:00Z')))).toEqual([
    'text-destructive',
    'text-warning',
    'text-warning',
    'text-muted-foreground',
  ]);
});

// Repeated names are kept. A dot within a name belongs to it, one at its end doesn't, and an @ in
// the middle of a word starts no mention.
it.each([
  ['hi @ops and @ops', ['ops', 'ops']],
  ['Ask @ops.lead-2.', ['ops.lead-2']],
  ['mail ada@example.com, @ nobody', []],
  ['@mira\n@jonas!', ['mira', 'jonas']],
])('%j names %j', (text, names) => {
  expect(mentionsIn(text).map(({ username }) => username)).toEqual(names);
});

it('counts a comment as edited a second after it was made', () => {
  const created_at = '2030-01-01T12:00:00.000Z';
  const edited = (updated_at?: string) => isEdited({ created_at, updated_at });
  expect([edited('2030-01-01T12:00:00.800Z'), edited('2030-01-01T12:00:02Z'), edited()]).toEqual([
    false,
    true,
    false,
  ]);
});

it('offers active repositories, the busiest first, then by name', () => {
  // The ids are the positions in the list: d is 0, b 1, gone 2, a 3 and c 4.
  const repositories = ['d', 'b', 'gone', 'a', 'c'].map(
    (name, id) => ({ id, name, is_active: name !== 'gone' }) as CachedRepository,
  );
  // The inactive repository has the most tickets, three, and is still left out. Then c has two, d
  // has one, and a and b have none, so their names decide.
  const counts = countBy([4, 4, 0, 2, 2, 2], (id) => id);
  expect(repositoryRows(repositories, counts).map(({ name }) => name)).toEqual(['c', 'd', 'a', 'b']);
});

// Only two changes count: a known repository drops to no tickets, or an unknown id turns up. An id
// that was unknown before doesn't count again, or each change of the tickets would cause another
// fetch. Here 0 stands for no repository.
it.each([
  ['a ticket has another repository', [1, 1, 2], [1, 2, 2], false],
  ['a ticket left its repository', [1, 1, 2], [0, 1, 2], false],
  ['all tickets have left a repository', [1, 1, 2], [0, 0, 2], true],
  ['a ticket has an unknown repository', [1, 0], [1, 9], true],
  ['a repository stays unknown', [1, 9], [1, 9, 9], false],
])(
  'fetches the repositories again when tickets show that they have changed: %s',
  (_, before, after, expected) => {
    const repositories = [1, 2].map((id) => ({ id }) as CachedRepository);
    const count = (ids: number[]) => countBy(ids, (id) => id);
    expect(haveRepositoriesChanged(count(before), count(after), repositories)).toBe(expected);
  },
);

it('shows a status and a priority that it does not know', () => {
  // Returns the key itself, which shows that an unknown status is looked up in the catalog too,
  // while without a translator its raw value is the label.
  const t = (key: string) => `<${key}>`;
  expect([
    getStatusDisplayInfo('blocked').label,
    getStatusDisplayInfo('blocked', t).label,
    getPriorityDisplayInfo('none').label,
    getPriorityDisplayInfo('none', t).label,
  ]).toEqual(['blocked', '<tickets.status.blocked>', 'None', '<tickets.priority.none>']);
});

it('gives an agent the text of a ticket, not the editor’s JSON', () => {
  const text = (words: string) => [{ type: 'text', text: words, styles: {} }];
  const content = JSON.stringify([
    { type: 'heading', props: { level: 2 }, content: text('Why') },
    {
      type: 'bulletListItem',
      content: text('Login fails'),
      children: [{ type: 'bulletListItem', content: text('on phones') }],
    },
  ]);
  const ticket = { id: 5, slug: 'WEB-1', title: 'Login', content, repository_id: null } as CachedTicket;
  // Nested items are indented by two spaces, and a null repository becomes undefined.
  expect(buildTicketContext(ticket, 'WEB-1')).toMatchObject({
    description: '## Why\n- Login fails\n  - on phones',
    repositoryId: undefined,
  });
  // A ticket with the id 0 gives no context at all.
  expect(buildTicketContext({ ...ticket, id: 0 }, 'WEB-1')).toBeUndefined();
});
