// A ticket from its first word until it is done: described, dragged, handed to a pod, talked about, closed. A second
// window sees each step by itself.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

/**
 * The tests tell the life of one ticket in order, and each starts where the last has left both
 * windows, even with a dialog still open.
 */
let application: Application;
let page: Page;
let other: Page;

beforeAll(async () => {
  application = await startApplication();
  page = await application.window();
  await application.signIn(page);
  // Opened after the sign-in. This window mostly watches: it is not reloaded, so what it shows of
  // the changes has to reach it by itself.
  other = await application.openAnother(page);
  for (const window of [page, other]) await openBoard(window);
});
afterAll(() => application?.end());

async function openBoard(window: Page): Promise<void> {
  await window.setViewportSize({ width: 1600, height: 900 });
  await window.getByRole('navigation').first().getByRole('link', { name: 'Tickets' }).click();
  // The heading alone would not do: a known card shows that the tickets have been loaded.
  await card(window, 'TASK-2').waitFor();
}

const card = (window: Page, slug: string) => window.locator(`[data-ticket="${slug}"]`);
/** Also behind a dialog. */
const column = (window: Page, name: string) => window.locator(`section[aria-label="${name}"]`);
/**
 * The last part of the route in the first window: "#/harbor-labs/tickets/API-20" gives "API-20".
 * Correct only while that window shows a ticket.
 */
const slugOf = () => new URL(page.url()).hash.split('/').at(-1) ?? '';
const rail = (window: Page) => window.getByRole('complementary').last();

async function drag(slug: string, to: string): Promise<void> {
  // Both boxes are measured before the button goes down, as the board may rearrange itself during
  // the drag. An element that is not visible has no box.
  const [start, end] = [await card(page, slug).boundingBox(), await column(page, to).boundingBox()];
  if (!start || !end) throw new Error('The board is not there.');
  await page.mouse.move(start.x + 80, start.y + 40);
  await page.mouse.down();
  // Several moves, because a drag is recognised by movement while the button is down. The offsets
  // lead from a point within the card to one within the column.
  await page.mouse.move(end.x + 120, end.y + 200, { steps: 10 });
  await page.mouse.up();
}

it('is created, described and dragged into work; the other window follows', async () => {
  await page.getByRole('button', { name: 'New Ticket' }).click();
  await page.getByRole('textbox', { name: 'Title' }).waitFor();
  // The outer spaces must be dropped: the prompt in the next test has to hold "Fix login" followed
  // directly by a line break.
  await page.keyboard.type('  Fix login  ');
  await page.getByLabel('Repository').selectOption('harbor-labs/fares-api');
  await page.getByRole('textbox', { name: 'Content' }).click();
  await page.keyboard.type('Nobody gets in.');
  await page.getByRole('button', { name: 'Create Ticket' }).click();
  // The title as a button shows that the new ticket is open; only then does the address end in its
  // slug.
  await page.getByRole('button', { name: 'Fix login', exact: true }).waitFor();

  // Leaving right after the last key must lose nothing.
  const slug = slugOf();
  await page.getByRole('textbox', { name: 'Content' }).getByText('Nobody gets in.').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Since Monday.');
  // Follows the last key at once, with no wait for saving. The other window then has to show the
  // complete sentence.
  await page.getByRole('main').getByRole('link', { name: 'Tickets' }).click();
  await card(other, slug).click();
  await other.getByText('Nobody gets in. Since Monday.').waitFor();

  await drag(slug, 'In Progress');
  // Moving the card into this column brings up a dialog, which stays open for the next test. The
  // card is already in its new place behind it.
  await page.getByRole('dialog').waitFor();
  await column(page, 'In Progress').locator(card(page, slug)).waitFor();
  // The other window still shows the ticket itself, where the new state appears as a button.
  await other.getByRole('main').getByRole('button', { name: 'In Progress' }).waitFor();
});

it('gets a pod, which works in the rail of both windows', async () => {
  // Works in the dialog that the drag has opened.
  await page.getByRole('combobox', { name: 'Select Agent' }).click();
  await page.getByRole('option', { name: 'Claude Code' }).click();
  await expect
    .poll(() => page.getByRole('textbox', { name: 'Initial Prompt' }).inputValue())
    .toContain('Fix login\n\nTicket Description:\nNobody gets in. Since Monday.');
  await page.getByRole('button', { name: 'Create Pod' }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // By keyboard: the card that was dragged is the first of its column.
  await column(page, 'In Progress').getByRole('group').first().focus();
  await page.keyboard.press('Enter');
  for (const window of [page, other]) {
    // Steps from the label to its parent to find the number beside it. The exact match keeps a
    // "10" from passing for "1".
    await rail(window).getByText('Working Pods').locator('..').getByText('1', { exact: true }).waitFor();
  }
});

it('is talked about, and closed', async () => {
  const box = page.getByRole('textbox', { name: 'Add a comment...' });
  await box.click();
  await page.keyboard.type('Is it yours, @jon');
  // Enter picks the suggestion only while the list is open; pressed too early, it would send the
  // unfinished comment.
  await page.getByRole('option', { name: 'Jonas' }).waitFor();
  await page.keyboard.press('Enter');
  await page.keyboard.type('?');
  // With Shift the key breaks the line, without it the comment is sent.
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('Then take it.');
  await page.keyboard.press('Enter');
  // The emptied box is the sign that the comment was accepted.
  await expect.poll(() => box.inputValue()).toBe('');
  const comment = other.getByRole('article').getByText('Is it yours, @jonas ?');
  // innerText keeps the line break as it is displayed, which a search by text would treat as a
  // mere space. The space before the question mark comes from picking the suggestion.
  await expect.poll(() => comment.innerText()).toBe('Is it yours, @jonas ?\nThen take it.');

  await page.getByRole('main').getByRole('button', { name: 'In Progress' }).click();
  await page.getByRole('menuitem', { name: 'Done' }).click();
  await other.getByRole('main').getByRole('button', { name: 'Done' }).waitFor();
});

it('is deleted while a user writes in it: the text stays to be copied', async () => {
  await other.getByRole('textbox', { name: 'Content' }).getByText('Nobody gets in.').click();
  // The caret is placed before the first window opens its dialog, so that later the typing can
  // begin without delay.
  await other.keyboard.press('End');
  await page.getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  // The confirmation stands ready before the last words are typed. The deletion thus follows the
  // typing directly and meets a text that is still being written.
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).waitFor();
  await other.keyboard.type(' Nor out.');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => page.url()).toMatch(/\/tickets$/);
  await other.getByText('This ticket was deleted.').waitFor();
  const left = other.getByRole('region', { name: /was deleted while you were writing this/ });
  // The words typed last must be in the part that is kept, not only those saved earlier.
  await left.getByText('Since Monday. Nor out.').waitFor();
});

it('does not slide the board away when a card is dragged quickly', async () => {
  await page.setViewportSize({ width: 1280, height: 800 });
  // Gives the whole box, not only its left edge. A board that has scrolled sideways would show in
  // its x.
  const left = () => column(page, 'Backlog').boundingBox();
  const before = await left();
  for (let round = 0; round < 8; round++) {
    const start = await column(page, 'Backlog').locator('[data-ticket]').first().boundingBox();
    const end = await column(page, 'To Do').boundingBox();
    if (!start || !end) throw new Error('The board is not there.');
    await page.mouse.move(start.x + 150, start.y + 40);
    await page.mouse.down();
    // Two, three or four moves in turn, so the speed differs from round to round. The card goes
    // from Backlog towards the next column at nearly the same height.
    await page.mouse.move(end.x + 150, start.y + 100, { steps: 2 + (round % 3) });
    // The button stays down for a moment, so that any scrolling set off by the drag has time to
    // happen.
    await new Promise((resolve) => setTimeout(resolve, 100));
    // Comes before the button is released, so that the drag is given up and no card is dropped.
    await page.keyboard.press('Escape');
    await page.mouse.up();
  }
  expect(await left()).toEqual(before);
});

it('can be written at once from the side panel of a narrow window', async () => {
  await page.setViewportSize({ width: 700, height: 800 });
  await page.getByRole('button', { name: 'Tickets Panel' }).click();
  // In the narrow window the panel is itself a dialog, and the form for the ticket is a second
  // one, told apart by its name.
  await page.getByRole('dialog').getByRole('button', { name: 'New Ticket' }).click();
  await page.getByRole('dialog', { name: 'Create Ticket' }).waitFor();
  // Typed without a click into any field: the title must have the focus as soon as the form is
  // open.
  await page.keyboard.type('Paint the pier');
  expect(await page.getByLabel('Title').inputValue()).toBe('Paint the pier');
});
