// @vitest-environment jsdom
// Pages as they are rendered, with valid and with broken blocks.

import { getBlockstoreService, getFileService } from '@corvantile/desktop-adapter/service-registry.ts';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { toast } from 'sonner';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '@/lib/realtime/route-blockstore-events.ts';
import { TextPrompt } from '@/components/ui/text-prompt.tsx';
import { buildAddOptions, seedIndicatorData } from '@/lib/blocks/add-options.ts';
import { makeDispatcher, nestSiblingIDs } from '@/lib/blocks/block-dispatcher.ts';
import { redrawBlocks } from '@/lib/blocks/block-subscriptions.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { openOpQueue } from '@/lib/blocks/dispatch-ops.ts';
import { useJumpToBlock } from '@/lib/blocks/jump-to-block.ts';
import { buildPageQuery } from '@/lib/blocks/page-query.ts';
import { buildPageTree, colorForType, type PageTreeNode } from '@/lib/blocks/page-tree.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { MemoryStorage } from '@/lib/blocks/testing/memory-storage.ts';
import { readLeftoverTexts } from '@/lib/drafts/leftover-texts.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { resetOrgScopedServices } from '@/lib/workspace/org-scoped-resets.ts';
import { BlockRenderer } from './BlockRenderer.tsx';
import { BlockSurface } from './BlockSurface.tsx';
import { setHoveredBlock } from './hovered-block.ts';
import { SelectionActionBar } from './SelectionActionBar.tsx';
import './block-renderers.ts';

/**
 * Opened anew before each test, so answers that one test scripts don't reach the next.
 */
let host: ScriptedHost;
/**
 * Runs on through all tests without a reset, so no two operations share an id.
 */
let lastOp = 0;
/**
 * Puts an operation straight into the cache, as if it had come from the log of the workspace.
 * Mounted blocks don't have to notice: tests that change a drawn page call `redrawBlocks`
 * afterwards.
 */
const logged = (op: string, forward: JsonObject) => {
  lastOp += 1;
  // Each operation is one second later than the one before, so times and ids agree in order:
  // operation 3 is applied three seconds after the epoch.
  const applied_at = new Date(lastOp * 1000).toISOString();
  getBlockstoreService().cache.applyOp({ id: lastOp, workspace_id: 'w', op, forward, applied_at });
};
/**
 * Creates a block and then nests it, which takes two operations. The parent needn't exist, and
 * tests use that to keep a block off the drawn page.
 */
const block = (id: string, type: string, data: JsonObject = {}, parent = 'root') => {
  logged('createBlock', { id, type, data });
  nest(parent, id);
};
/**
 * The argument is built before `logged` counts up, so `lastOp + 1` is the id of this very
 * operation, and references get unique ids too.
 */
const nest = (from: string, to: string) => logged('addRef', { id: lastOp + 1, from, to, rel: 'nest' });

// The `??=` lines supply browser functions that the test environment may lack and keep those it
// has. The root page is logged after `forget`, so that it belongs to the state the test starts
// with.
beforeEach(async () => {
  globalThis.requestIdleCallback ??= (run) => setTimeout(run) as unknown as number;
  globalThis.cancelIdleCallback ??= clearTimeout;
  Element.prototype.scrollIntoView ??= () => {};
  host = await openScriptedWindow();
  getBlockstoreService().forget();
  logged('createBlock', { id: 'root', type: 'page', data: { title: 'Root' } });
});
// Unmounting comes first, so whatever components store while they unmount is cleared as well.
afterEach(() => {
  cleanup();
  window.localStorage.clear();
});

/**
 * Draws a block and what is below it, without the surface that has the toolbar and the menu. See
 * `drawWithMenu` for those.
 */
const draw = (id = 'root') => render(<BlockRenderer id={id} />, { wrapper: MemoryRouter }).container;

it('focuses a new task where the user added it, not in a view that lists it too', () => {
  const view = { source_type: 'task', layout: 'kanban' };
  block('above', 'view', view);
  block('a', 'task', { title: 'a' });
  block('below', 'view', view);
  const page = draw();
  // Both views list the task too. The child selector picks the copy that is nested in the page
  // itself.
  const own = (text: string) => page.querySelector(`[data-nest-ref] > [data-block="${text}"]`)!;
  own('a').querySelector<HTMLElement>('[data-block-field]')!.focus();
  act(() => {
    logged('createBlock', { id: 'b', type: 'task' });
    // The key makes it the first child.
    logged('addRef', { id: lastOp + 1, from: 'root', to: 'b', rel: 'nest', order_key: 'h' });
    // The request is made before the redraw, when no copy of the block exists yet. It has to wait
    // for the right one to mount, although the view above is drawn earlier in the page.
    useBlockstoreStore.getState().actions.requestFocus('b');
    redrawBlocks();
  });
  // One copy in the page and one in each of the two views.
  expect(page.querySelectorAll('[data-block="b"]')).toHaveLength(3);
  expect(own('b').contains(document.activeElement)).toBe(true);
});

it('shows a new card in a gallery that is not fully rendered', () => {
  // An answer that never comes leaves the operations unconfirmed, so the cards have to appear from
  // the local change alone.
  host.answer(BlockstoreService.method.applyOps, () => new Promise(() => {}));
  openOpQueue(new MemoryStorage().open());
  block('gallery', 'view', { source_type: 'job', layout: 'gallery' });
  // The parent "elsewhere" keeps the jobs from being drawn as blocks of the page. The gallery
  // finds them by their type.
  for (let job = 0; job < 60; job++) block(`job-${job}`, 'job', { title: `Job ${job}` }, 'elsewhere');
  draw();
  // After the two clicks there are 61 and 62 jobs, but 51 and 52 cards. The new job must be the
  // last card and have the focus, although older jobs are still left out.
  for (const count of [51, 52]) {
    fireEvent.click(screen.getByText('+ Add job'));
    const cards = screen.getAllByRole('article');
    expect([cards.length, cards.at(-1)]).toEqual([count, document.activeElement]);
  }
});

const drawWithMenu = () =>
  render(
    <MemoryRouter>
      <BlockSurface>
        <BlockRenderer id="root" />
      </BlockSurface>
    </MemoryRouter>,
  );

it('returns the focus to a block whose toolbar was unmounted while its thread was open', async () => {
  block('a', 'paragraph', { text: 'one' });
  drawWithMenu();
  const field = screen.getByText('one');
  fireEvent.pointerOver(field);
  const comment = screen.getByRole('button', { name: 'Comment' });
  comment.focus();
  fireEvent.click(comment);
  await vi.waitFor(() => expect(document.activeElement?.tagName).toBe('TEXTAREA'));
  // Removes the toolbar together with the button that opened the thread. Escape can't return the
  // focus to that button, so it must go to the text of the block.
  act(() => setHoveredBlock(null));
  fireEvent.keyDown(document.activeElement!, { key: 'Escape' });
  await vi.waitFor(() => expect(document.activeElement).toBe(field));
});

it('moves the focus to the block of a search result, unless the user clicks elsewhere before', async () => {
  block('a', 'paragraph', { text: 'one' });
  block('b', 'paragraph', { text: 'two' });
  const { result } = renderHook(useJumpToBlock, { wrapper: MemoryRouter });
  draw();
  Element.prototype.animate ??= () => ({}) as Animation;
  // The jump takes time, which the test advances by hand. Real timers return in `finally`, as a
  // failed check would otherwise leave later tests waiting on a stopped clock.
  vi.useFakeTimers();
  try {
    result.current('a');
    await vi.advanceTimersByTimeAsync(1000);
    expect(document.activeElement).toBe(screen.getByText('one'));
    result.current('b');
    // The press comes before the timers run, so it must cancel the jump to "b". The simulated
    // event moves no focus itself, which is why the focus stays where the first jump put it.
    fireEvent.pointerDown(screen.getByText('one'));
    await vi.advanceTimersByTimeAsync(1000);
    expect(document.activeElement).toBe(screen.getByText('one'));
  } finally {
    vi.useRealTimers();
  }
});

it('runs an action of the block menu once', async () => {
  block('a', 'paragraph', { text: 'one' });
  drawWithMenu();
  const thread = () => useBlockstoreStore.getState().activeCommentBlockID;
  const openMenu = () => fireEvent.contextMenu(screen.getByText('one'));
  openMenu();
  fireEvent.click(await screen.findByRole('menuitem', { name: 'Comment' }));
  await vi.waitFor(() => expect(thread()).toBe('a'));
  // Closes the thread, so that a second run of the action would show up as "a" again.
  act(() => useBlockstoreStore.getState().actions.setActiveCommentBlockID(null));
  openMenu();
  fireEvent.keyDown(await screen.findByRole('menu'), { key: 'Escape' });
  await vi.waitFor(() => expect(screen.queryByRole('menu')).toBeNull());
  // The menu returns the focus in the next task, and runs the action in the one after that.
  for (let turn = 0; turn < 5; turn++) await act(() => new Promise((resolve) => setTimeout(resolve)));
  expect(thread()).toBeNull();
});

// The toggle is collapsed, so its user can't see that something is inside. Backspace in the empty
// summary must keep the child and leave the focus in the field.
it('does not delete an emptied block that has children', () => {
  block('toggle', 'toggle', { summary: '', collapsed: true });
  block('inside', 'paragraph', { text: 'unseen' }, 'toggle');
  draw();
  const field = screen.getByLabelText('Toggle…');
  field.focus();
  fireEvent.keyDown(field, { key: 'Backspace' });
  expect([readBlock('inside')?.data.text, document.activeElement]).toEqual(['unseen', field]);
});

it('renders a table whose last column is removed while the user types in it', () => {
  block('table', 'table', { rows: [['a', 'b']] });
  draw();
  const cell = screen.getByLabelText('Row 1, column 2');
  // The text is typed but the cell is not left, so the input is still pending when its column
  // disappears.
  cell.textContent = 'bc';
  fireEvent.input(cell);
  act(() => {
    logged('updateBlock', { id: 'table', data: { rows: [['a']] } });
    redrawBlocks();
  });
  expect(screen.getByLabelText('Row 1, column 1').textContent).toBe('a');
});

// The new row "Oslo" pushes "Kiel" from row 2 to row 3. The cell has to move with its row, because
// writing the text by its old position would overwrite "Oslo".
it('keeps a text in its cell when an agent moves the row while the user types in it', () => {
  block('ports', 'table', { rows: [['Port'], ['Kiel']] });
  draw();
  const cell = screen.getByLabelText('Row 2, column 1');
  act(() => cell.focus());
  cell.textContent = 'Kiel harbour';
  fireEvent.input(cell);
  act(() => {
    logged('updateBlock', { id: 'ports', data: { rows: [['Port'], ['Oslo'], ['Kiel']] } });
    redrawBlocks();
  });
  // It must be the same element, not an equal one, since a new element would lose the caret and
  // the typed text.
  expect(screen.getByLabelText('Row 3, column 1')).toBe(cell);
  expect(document.activeElement).toBe(cell);
  fireEvent.blur(cell);
  expect(readBlock('ports')?.data.rows).toEqual([['Port'], ['Oslo'], ['Kiel harbour']]);
});

// Each case has a block, the event that takes its field away and the texts that must be offered
// afterwards. Typed text is kept when its block or row is deleted, but a change of organisation
// deletes nothing and must offer nothing.
it.each<[string, [type: string, data: JsonObject], () => void, string[]]>([
  [
    'offers to copy the typed text when another user deletes the block',
    ['paragraph', { text: 'one' }],
    () => logged('deleteBlock', { id: 'a' }),
    ['one'],
  ],
  [
    'offers to copy the typed text when another user removes the row of a table',
    ['table', { rows: [['Port'], ['one']] }],
    () => logged('updateBlock', { id: 'a', data: { rows: [['Port']] } }),
    ['one'],
  ],
  [
    'reports no deleted block after a change of organisation',
    ['paragraph', { text: 'one' }],
    resetOrgScopedServices,
    [],
  ],
])('%s', (_what, written, takeAway, offered) => {
  block('a', ...written);
  draw();
  const field = screen.getByText('one');
  act(() => field.focus());
  // The event alone marks the field as typed in. Its text is still "one", which is the text the
  // cases expect.
  fireEvent.input(field);
  act(() => {
    takeAway();
    redrawBlocks();
  });
  expect(field.isConnected).toBe(false);
  expect(readLeftoverTexts().map(({ text }) => text)).toEqual(offered);
});

// Both uploads end after the page is gone. The first is rejected with its own message; the second
// succeeds, and `BlockUpload` then finds no block to put the address in.
it.each([
  ['has failed', () => Promise.reject(new Error('No room')), 'plan.pdf: No room'],
  [
    'has lost its block',
    async () => 'https://a.example/plan.pdf',
    'plan.pdf: The file was not added to its page.',
  ],
])('tells a user who has left the page that an upload %s', async (_what, answer, message) => {
  const notice = vi.spyOn(toast, 'error').mockReturnValue(0);
  const isUploaded = Promise.withResolvers<void>();
  // The answer is made only once `isUploaded` resolves, so the test decides that the upload ends
  // after the page was left.
  vi.spyOn(getFileService(), 'upload_file').mockImplementation(() => isUploaded.promise.then(answer));
  block('a', 'file');
  draw();
  const files = [new File(['x'], 'plan.pdf')];
  fireEvent.change(screen.getByLabelText('Click to upload file'), { target: { files } });
  // Unmounts the file input. `BlockUpload` sees from its empty ref that it can't show the error in
  // the page, and uses a toast that names the file.
  cleanup();
  logged('deleteBlock', { id: 'a' });
  isUploaded.resolve();
  // The upload goes on asynchronously after `resolve`, so the calls are polled. Comparing the
  // whole list also proves that there is just one notice.
  await expect.poll(() => notice.mock.calls).toEqual([[message]]);
  vi.restoreAllMocks();
});

// The other user's image arrives while the upload is running. It must stay in the block, and the
// own image must go into a new block after it instead of replacing it.
it('keeps both images when two users fill an empty block at the same time', async () => {
  const isUploaded = Promise.withResolvers<string>();
  vi.spyOn(getFileService(), 'upload_file').mockReturnValue(isUploaded.promise);
  host.answer(BlockstoreService.method.applyOps, () => new Promise(() => {}));
  openOpQueue(new MemoryStorage().open());
  block('a', 'image');
  draw();
  const files = [new File(['x'], 'mine.png')];
  fireEvent.change(screen.getByLabelText('Click to upload image'), { target: { files } });
  act(() => {
    logged('updateBlock', { id: 'a', data: { url: 'https://a.example/theirs.png', alt: 'theirs' } });
    redrawBlocks();
  });
  isUploaded.resolve('https://a.example/mine.png');
  // Reads the children of the page in order, so the check covers the place of the second image as
  // well as its presence.
  const pictures = () => nestSiblingIDs('root').map((id) => readBlock(id)?.data.alt);
  await expect.poll(pictures).toEqual(['theirs', 'mine.png']);
  vi.restoreAllMocks();
});

// The answer of the server is held back until "b" has been selected too. Finishing the duplication
// may then deselect "a", which was duplicated, but not "b".
it('keeps blocks selected that the user has selected during a duplication', async () => {
  for (const id of ['a', 'b']) block(id, 'paragraph', { text: id });
  const answer = Promise.withResolvers<{ opIds: bigint[] }>();
  host.answer(BlockstoreService.method.applyOps, () => answer.promise);
  openOpQueue(new MemoryStorage().open());
  const { toggleSelection } = useBlockstoreStore.getState().actions;
  toggleSelection('a');
  render(<SelectionActionBar workspaceID="w" />);
  fireEvent.click(screen.getByText('Duplicate'));
  act(() => toggleSelection('b'));
  await act(async () => answer.resolve({ opIds: [100n, 101n] }));
  await expect.poll(() => useBlockstoreStore.getState().selectedBlockIDs).toEqual(['b']);
});

// Another user's collapse must not take away the text that is being edited. It takes effect once
// the focus leaves the children, here for the summary of the same toggle.
it('keeps a toggle open while the user is editing in it', () => {
  block('toggle', 'toggle', { summary: 'Open' });
  block('inside', 'paragraph', { text: 'seen' }, 'toggle');
  draw();
  act(() => screen.getByText('seen').focus());
  act(() => {
    logged('updateBlock', { id: 'toggle', data: { summary: 'Open', collapsed: true } });
    redrawBlocks();
  });
  expect(document.activeElement?.textContent).toBe('seen');
  act(() => screen.getByText('Open').focus());
  expect(screen.queryByText('seen')).toBeNull();
});

it('keeps the menu for new blocks open until the user moves on', () => {
  block('a', 'paragraph', { text: '' });
  block('b', 'paragraph', { text: 'b' });
  draw();
  const [first, second] = screen.getAllByLabelText(/^Write something/);
  const isOffered = () => screen.queryByLabelText('Insert a block') !== null;
  act(() => first!.focus());
  fireEvent.keyDown(first!, { key: '/' });
  // Moving into the menu and back to the block it belongs to doesn't count as moving on. Focusing
  // the second block does.
  act(() => screen.getByRole('button', { name: /^Quote/ }).focus());
  act(() => first!.focus());
  expect(isOffered()).toBe(true);
  act(() => second!.focus());
  expect(isOffered()).toBe(false);
});

it('numbers consecutive list items, and restarts after any other block', () => {
  // The empty type of "c" stands for a paragraph between the list items.
  for (const [id, type] of Object.entries({ a: 'numbered', b: 'numbered', c: '', d: 'numbered' })) {
    block(id, type ? 'numbered_list_item' : 'paragraph', { text: id });
  }
  draw();
  const markers = () => screen.getAllByText(/^\d+\.$/).map(({ textContent }) => textContent);
  expect(markers()).toEqual(['1.', '2.', '1.']);
  act(() => {
    // Without the paragraph the two lists are one, so "d" goes from 1 to 3 although it has not
    // changed itself.
    logged('deleteBlock', { id: 'c' });
    redrawBlocks();
  });
  expect(markers()).toEqual(['1.', '2.', '3.']);
});

it('renders another user’s change of a block everywhere it is shown', () => {
  block('a', 'paragraph', { text: 'ebb' });
  block('mirror', 'synced_block', { source_id: 'a' });
  draw();
  expect(screen.getAllByText('ebb')).toHaveLength(2);
  act(() => {
    logged('updateBlock', { id: 'a', data: { text: 'flood' }, text: 'flood' });
    // Names the changed block alone. The mirror has its own id, so its copy has to follow the
    // source.
    redrawBlocks(new Set(['a']));
  });
  expect(screen.getAllByText('flood')).toHaveLength(2);
  expect(screen.queryByText('ebb')).toBeNull();
});

// The dialog was opened with the old emoji. Confirming it untouched must not write that value over
// the newer one.
it('keeps the emoji that another user has chosen when the dialog is confirmed unchanged', async () => {
  block('a', 'callout', { emoji: '⚓' });
  draw();
  render(<TextPrompt />);
  fireEvent.click(screen.getByLabelText('Change emoji'));
  act(() => {
    logged('updateBlock', { id: 'a', data: { emoji: '🌊' } });
    redrawBlocks(new Set(['a']));
  });
  await act(async () => screen.getByText('OK').click());
  expect(readBlock('a')?.data.emoji).toBe('🌊');
});

it('keeps the caret in a record when another user moves its card', async () => {
  // Defines the type "ship" with a column "name", which gives the card the field that the test
  // types in.
  block('def', 'block_type_def', { type_key: 'ship', columns: [{ key: 'name', type: 'text' }] });
  block('ship', 'ship', { name: 'Aurora', state: 'sea' });
  block('view', 'view', { source_type: 'ship', layout: 'kanban', group_by: 'state' });
  draw('view');
  const field = () => screen.getByLabelText<HTMLInputElement>('name');
  const before = field();
  before.focus();
  before.setSelectionRange(3, 3);
  await act(async () => {
    logged('updateBlock', { id: 'ship', data: { name: 'Aurora', state: 'yard' } });
    redrawBlocks(new Set(['ship']));
  });
  // The card moves to the column "yard" and is mounted again there, so the field is a new element.
  // Focus and caret position 3 must be carried over to it.
  expect(field()).not.toBe(before);
  expect([document.activeElement, field().selectionStart]).toEqual([field(), 3]);
});

it('focuses a new card in a column that is not fully rendered', () => {
  // These cards fill the column beyond what it renders at first, so the new card is drawn only if
  // the request for focus is taken into account.
  for (let card = 0; card < 60; card++) block(`card ${card}`, 'task', { status: 'todo' });
  block('view', 'view', { source_type: 'task', layout: 'kanban' });
  draw('view');
  act(() => {
    block('new', 'task', { status: 'todo' });
    useBlockstoreStore.getState().actions.requestFocus('new');
    redrawBlocks();
  });
  expect(document.activeElement?.closest('[data-block]')?.getAttribute('data-block')).toBe('new');
});

it('keeps a block in a filtered view while the user is editing it', () => {
  block('a', 'task', { title: 'Tide' });
  const filters = [{ key: 'title', op: 'contains', value: 'Tide' }];
  block('view', 'view', { source_type: 'task', layout: 'list', filters });
  draw('view');
  act(() => screen.getByText('Tide').focus());
  act(() => {
    // "ide" no longer contains "Tide", so the filter rejects the task. It may disappear only after
    // the field has lost the focus.
    logged('updateBlock', { id: 'a', data: { title: 'ide' } });
    redrawBlocks(new Set(['a']));
  });
  const field = screen.getByText('ide');
  expect(document.activeElement).toBe(field);
  act(() => field.blur());
  expect(screen.queryByText('ide')).toBeNull();
});

it('shows notices for a page that contains itself and for an unknown block type', () => {
  block('toggle', 'toggle', { summary: 'Round' });
  // The toggle becomes its own child. Its summary must be drawn once, with a notice in place of
  // the second round, or the rendering would never end.
  nest('toggle', 'toggle');
  block('strange', 'hologram');
  block('after', 'paragraph', { text: 'still here' });
  draw();
  expect(screen.getAllByText('Round')).toHaveLength(1);
  // `getByText` throws if it finds nothing, so these three lines are checks without an `expect`.
  screen.getByText(/contains itself/);
  screen.getByText('hologram');
  screen.getByText('still here');
});

it('renders blocks with invalid data', () => {
  block('a', 'heading', { level: 4 });
  block('b', 'table', { rows: 'none' });
  // The 7 is not a row and is dropped, so the third entry is rendered as row 2. That is why "y" is
  // expected in row 2, column 2.
  block('c', 'table', { rows: [['x'], 7, [null, 'y']] });
  block('d', 'task', { title: 5 });
  block('e', 'code', { code: {}, language: 'cobol' });
  draw();
  // Level 4 is not supported and falls back to a heading of level 1.
  expect(screen.getByLabelText('Heading 1')).toBeTruthy();
  expect(screen.getByText('y').getAttribute('aria-label')).toBe('Row 2, column 2');
});

// The data has a blank title, a second reference to "a" and a cycle from "b" back to "a". The page
// below a paragraph is missing from the tree of the root, but is found when the tree starts at
// that paragraph.
it('lists the pages of a workspace, even with invalid references', () => {
  block('a', 'page', { title: '   ' });
  block('b', 'page', { title: 'B', icon: '⚓' }, 'a');
  nest('root', 'a');
  nest('b', 'a');
  block('p', 'paragraph');
  block('hidden', 'page', { title: 'Below a paragraph' }, 'p');
  const outline = (nodes: readonly PageTreeNode[]): unknown[] =>
    nodes.map(({ title, children }) => [title, ...outline(children)]);
  expect(outline(buildPageTree('root'))).toEqual([['Root', ['Untitled', ['B']]]]);
  expect(outline(buildPageTree('p'))).toEqual([['Below a paragraph']]);
});

// The last argument is the root page. Going there removes `page` from the address instead of
// naming the root, and other parameters such as `ws` are kept.
it.each([
  ['ws=1&page=old', 'new', '?ws=1&page=new'],
  ['ws=1&page=old', 'root', '?ws=1'],
  ['page=old', 'root', '?'],
])('from %s to the page "%s"', (query, page, next) => {
  expect(buildPageQuery(new URLSearchParams(query), page, 'root')).toBe(next);
});

// The colours are written out, so a change in how they are derived from the key would fail here
// instead of recolouring existing types.
it.each([
  ['', '#8250DF'],
  ['a', '#1A7F37'],
  ['task', '#0969DA'],
  ['okr', '#D29922'],
])('gives the type "%s" its colour', (key, colour) => expect(colorForType(key)).toBe(colour));

it('offers the record types of the workspace last', () => {
  const spec = { type: 'incident', revision: 1, label: 'Incident' };
  const dynamicSpecs = new Map([['incident', spec]]);
  const options = buildAddOptions({ dispatch: makeDispatcher('w'), rootBlockID: 'root', dynamicSpecs });
  expect(options.at(-1)).toMatchObject({
    id: 'indicator-incident',
    label: 'Incident',
    hint: 'New incident',
  });
});

// A required select takes its first option, or an empty text if it has none, and a default of null
// counts as a default. Computed and deprecated columns are left out even if required, as is the
// optional one without a default. A required date starts as today in UTC.
it('starts a record with the defaults of its columns', () => {
  const columns = [
    { key: 'grade', type: 'select', required: true, options: [{ value: 'low' }, { value: 'high' }] },
    { key: 'none', type: 'select', required: true },
    { key: 'note', type: 'text', default: null },
    { key: 'sum', type: 'number', required: true, computed: '{a}' },
    { key: 'old', type: 'text', required: true, deprecated: true },
    { key: 'may', type: 'text' },
    { key: 'day', type: 'date', required: true },
  ];
  expect(seedIndicatorData({ type: 't', revision: 1, columns })).toEqual({
    grade: 'low',
    none: '',
    note: null,
    day: new Date().toISOString().slice(0, 10),
  });
});
