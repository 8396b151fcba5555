// Pages of the demonstration organisation, written as operations like every page.
import { randomUUID } from 'node:crypto';
import type { Backend } from '../backend.ts';
import { blockSpaceOf } from '../blocks/block-space.ts';
import { createWorkspace } from '../blocks/new-workspace.ts';
import { applyBatch } from '../blocks/operations.ts';
import type { DemoWorld } from './demo-world.ts';

/**
 * A page or a part of one as a plain tree, before it has an id or a place. seedBlocks walks this
 * tree and turns each node into two operations, one that creates the block and one that hangs it
 * under its parent. The order of the children in the array becomes their order on the page.
 */
interface Draft {
  type: string;
  data?: Record<string, unknown>;
  /**
   * The block's content as plain text, beside the structured data. Views and charts leave it out,
   * and the operation then carries null.
   */
  text?: string;
  /**
   * Marks this one block. It is not handed down to the children, whose own meta stays empty.
   */
  isPrivate?: boolean;
  children?: Draft[];
}

/**
 * The title goes in twice, as data and as text, so a changed title must reach both. The same holds
 * for the helpers below.
 */
const page = (icon: string, title: string, ...children: Draft[]): Draft => ({
  type: 'page',
  data: { title, icon },
  text: title,
  children,
});
/**
 * Extra data is spread after the text, so a key named text in it would replace the one in data but
 * leave the outer text as it was.
 */
const says = (type: string, text: string, data = {}): Draft => ({ type, data: { text, ...data }, text });
const heading = (text: string, level = 2) => says('heading', text, { level });
const paragraph = (text: string) => says('paragraph', text);
/**
 * The dates come in through more, as start_date and end_date in the form that day returns.
 */
const task = (title: string, status: 'todo' | 'in_progress' | 'done', more = {}): Draft => ({
  type: 'task',
  data: { title, status, ...more },
  text: title,
});
/**
 * Stores the title under name, because that is the key of the required first column in
 * SHIP_COLUMNS.
 */
const typed = (type: string, title: string, data: Record<string, unknown>): Draft => ({
  type,
  data: { name: title, ...data },
  text: title,
});
/**
 * A node for the inside of a document block, not a Draft. It travels within blocknote_ast as data,
 * so write makes no block of it, and it needs an id of its own here. Its type names differ too:
 * bulletListItem, where a Draft says bulleted_list_item.
 */
const written = (text: string, type = 'paragraph', props = {}) => ({
  id: randomUUID(),
  type,
  props,
  content: [{ type: 'text', text, styles: {} }],
  children: [],
});

/**
 * Each key names a field in the data of the ship blocks below, so renaming one means changing
 * those as well. No ship stores free, since it is given as a formula: the Aurora has 640 seats and
 * 588 sold, which makes 52. The state of a ship must be one of the two option values.
 */
const SHIP_COLUMNS = [
  { key: 'name', type: 'text', label: 'Name', required: true },
  { key: 'seats', type: 'number', label: 'Seats', required: true },
  { key: 'sold', type: 'number', label: 'Sold today' },
  { key: 'free', type: 'number', label: 'Free', computed: '{seats} - {sold}' },
  {
    key: 'state',
    type: 'select',
    label: 'State',
    options: [
      { value: 'sailing', label: 'Sailing' },
      { value: 'yard', label: 'In the yard' },
    ],
  },
  { key: 'since', type: 'date', label: 'In service since' },
];

/**
 * Builds the tree anew at each call, because the task dates depend on the moment of seeding.
 * Offsets count in days from then: -6 is six days back, 4 is four days ahead. The pages come out
 * in the order in which they will stand under the root.
 */
function pagesOf(day: (offset: number) => string): Draft[] {
  return [
    page(
      '☀️',
      'Summer release',
      says('callout', 'The interface freezes on Friday. After that only faults are mended.', { emoji: '🧊' }),
      heading('What is in'),
      says('bulleted_list_item', 'Deck plans drawn from the ships’ own data'),
      says('bulleted_list_item', 'Timetables that work without a network'),
      says('bulleted_list_item', 'Refunds to the card that paid'),
      heading('Who does what'),
      task('Freeze the interface', 'done', { start_date: day(-6), end_date: day(-2) }),
      task('Load test with last summer’s numbers', 'in_progress', { start_date: day(-1), end_date: day(3) }),
      task('Translate the new texts', 'in_progress', { start_date: day(0), end_date: day(4) }),
      task('Rehearse the rollout with the ports', 'todo', { start_date: day(5), end_date: day(6) }),
      task('Write to the partners', 'todo', { start_date: day(7), end_date: day(8) }),
      {
        type: 'view',
        data: { source_type: 'task', layout: 'kanban', group_by: 'status', title: 'Tasks by status' },
      },
      {
        type: 'chart',
        data: {
          type: 'bar',
          title: 'Bookings a week, in thousands',
          x_key: 'week',
          series: [
            {
              name: 'Bookings',
              color: '#2563eb',
              data: [31, 34, 38, 37, 45, 52].map((value, index) => ({ week: `W${index + 20}`, value })),
            },
          ],
        },
      },
    ),
    page(
      '🛟',
      'On call',
      paragraph('You have the phone for a week, Monday to Monday. Nobody expects you to know everything.'),
      says('numbered_list_item', 'Look at the status page: is it us, or the network?'),
      says('numbered_list_item', 'Say in the incidents channel that you have seen it'),
      says('numbered_list_item', 'Undo the last release before you search for the reason'),
      {
        type: 'code',
        data: { language: 'bash', code: 'quay rollback booking-web --to previous\nquay status --watch' },
        text: 'quay rollback booking-web --to previous',
      },
      {
        type: 'toggle',
        data: { summary: 'The queue of bookings stands still', collapsed: true },
        text: 'The queue of bookings stands still',
        children: [
          paragraph(
            'Restart the oldest worker. If that does not help, the payment provider is down: switch to pay-on-board.',
          ),
        ],
      },
      says('quote', 'Slow is smooth, smooth is fast. The harbour master'),
    ),
    page(
      '🚢',
      'Ships',
      paragraph('Every ship that we sell seats for. The gates read these numbers in the morning.'),
      {
        type: 'view',
        data: { source_type: 'ship', layout: 'table', title: 'All ships' },
        // What stands in a view is drawn by the view alone.
        children: [
          {
            type: 'block_type_def',
            data: {
              type_key: 'ship',
              revision: 1,
              label: 'Ship',
              description: 'A ship and its seats',
              default_view: 'table',
              supported_views: ['table', 'gallery'],
              columns: SHIP_COLUMNS,
            },
            text: 'Ship',
          },
        ],
      },
      typed('ship', 'Aurora', { seats: 640, sold: 588, state: 'sailing', since: '2019-04-02' }),
      typed('ship', 'Bodil', { seats: 410, sold: 204, state: 'sailing', since: '2008-06-15' }),
      typed('ship', 'Cormorant', { seats: 180, sold: 0, state: 'yard', since: '2014-03-01' }),
      typed('ship', 'Dagny', { seats: 820, sold: 790, state: 'sailing', since: '2023-05-20' }),
    ),
    page('📝', 'Notes of the week', {
      type: 'document',
      data: {
        blocknote_ast: [
          written('Monday', 'heading', { level: 2 }),
          written('Lena met the crew of the Aurora. They want the scanner to beep louder.'),
          written('Tomás shows the deck plan on Wednesday', 'bulletListItem'),
          written('Somebody please order more stickers', 'bulletListItem'),
        ],
      },
      text: 'Monday Lena met the crew of the Aurora. They want the scanner to beep louder. Tomás shows the deck plan on Wednesday. Somebody please order more stickers',
    }),
    {
      ...page(
        '🔒',
        'Talks with the port',
        paragraph('They offer the second quay from October. Not public yet.'),
      ),
      isPrivate: true,
    },
  ];
}

/**
 * Gathers the operations for all pages first and hands them over as one batch at the end. Until
 * applyBatch is called, nothing of these pages has been passed to the block space.
 */
export function seedBlocks({ store }: Backend, { org, owner, minutesAgo }: DemoWorld): void {
  const space = blockSpaceOf(store);
  const workspace = createWorkspace(space, org, owner.id);
  const ops: { op: string; payloadJson: string }[] = [];
  // The payload becomes JSON text at once, and JSON.stringify drops keys whose value is undefined.
  // That is why a missing text is turned into null below: the key then stays in the payload.
  const add = (op: string, payload: object) => ops.push({ op, payloadJson: JSON.stringify(payload) });
  // Writes a block, its link to the parent, and then its children, depth first. A block is
  // therefore created before any operation refers to it.
  const write = (
    { type, data = {}, text, isPrivate, children = [] }: Draft,
    parent: string,
    order: number,
  ) => {
    // The id is chosen here and not left to the batch, because the link and the children must name
    // this block before anything has been applied.
    const id = randomUUID();
    const meta = isPrivate ? { acl: { visibility: 'private' } } : {};
    add('createBlock', { id, type, data, text: text ?? null, meta });
    // Two digits and one more: in order as texts, with room for new siblings between any two.
    const orderKey = `${(order + 100).toString(36)}h`;
    // Order 0 gives 100, which is 2s in base 36, so the key is 2sh; order 1 gives 2th. The two
    // digits last up to order 1195 (zz). The next would be 100h, which sorts before 2sh.
    add('addRef', { from: parent, to: id, rel: 'nest', order_key: orderKey });
    // The count starts again at 0 under each parent, so the same key can occur under different
    // parents.
    for (const [index, child] of children.entries()) write(child, id, index);
  };
  // minutesAgo counts backwards, hence the minus: day(3) asks for -4320 minutes ago, three days
  // ahead. The first ten characters of the ISO time are the date, in UTC.
  const day = (offset: number) => minutesAgo(-offset * 1440).slice(0, 10);
  for (const [index, draft] of pagesOf(day).entries()) write(draft, workspace.rootBlockId ?? '', index);
  // The key is a fixed word, so a second seeding would send the same one.
  applyBatch(space, { workspace, actorId: owner.id, ops, idempotencyKey: 'demonstration' });
}
