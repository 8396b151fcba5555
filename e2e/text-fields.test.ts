// What everybody does all day in a text field, in each that is built in its own way. Every row has to pass, whatever a rule about
// keys or the focus is meant to protect.

import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

/**
 * One application for all rows. What a row writes stays in the service, so each row empties its
 * field before it types.
 */
let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication({ service: { agentPaceMs: 20 } });
  page = await application.window();
  await page.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(page);
});
// Closes the dialog of the last case.
beforeEach(() => page.reload());
afterAll(() => application?.end());

const area = (name: string) => page.getByRole('link', { name }).first().click();
/**
 * Changes the hash alone, so the application moves to another route without loading the page
 * again. "tickets/API-13" becomes "#/harbor-labs/tickets/API-13".
 */
const go = (path: string) =>
  page.evaluate((to) => {
    window.location.hash = `#/harbor-labs/${to}`;
  }, path);
/**
 * Searches the whole page unless a part of it is given. Where several buttons match, the first is
 * taken.
 */
const click = (name: string | RegExp, within: Pick<Page, 'getByRole'> = page) =>
  within.getByRole('button', { name }).first().click();
const side = () => page.getByRole('complementary');
const main = () => page.getByRole('main');
const textbox = (name: string) => page.getByRole('textbox', { name }).last();
const openPod = (name: string) => area('Workspace').then(() => click(name, side()));

/** On a page of its own. */
const block = (kind: RegExp) => {
  // Each call of block has its own address, kept between openings. The first opening makes a page
  // with the block, and the next returns to that page; making another would show an empty field
  // instead of the text to be found again.
  let address = '';
  return async () => {
    if (address) return go(address);
    await area('Blocks');
    await click('Add pages');
    await click(/^Add block/, main());
    await click(kind);
    // Keeps what follows the organisation, the form that go() expects: from
    // ".../#/harbor-labs/blocks/7" it takes "blocks/7".
    address = page.url().split('/harbor-labs/')[1]!;
  };
};
const openSource = async () => {
  await area('Workspace');
  await click('New Pod', side());
  await page.getByRole('dialog').getByRole('combobox').first().click();
  await page.getByRole('option', { name: 'Claude Code' }).click();
  await click('Advanced Options');
  await page.getByRole('switch', { name: 'Source Mode' }).click();
};
/**
 * Covers both kinds of editor, editable elements and plain text areas, and leaves out parts marked
 * as not editable. The last one is the block added most recently.
 */
const lastField = () => main().locator('[contenteditable]:not([contenteditable=false]), textarea').last();

/** How each is opened, also after another area was shown; the field in it; whether that asks before a text is discarded. */
const fields: readonly [string, () => Promise<unknown>, () => Locator, 'asks'?][] = [
  [
    'the message to a channel',
    () => area('Channels').then(() => side().locator('[data-channel]', { hasText: 'fares-api' }).click()),
    () => textbox('Message #fares-api'),
  ],
  ['the prompt of an agent', () => openPod('Refund bug'), () => main().locator('[data-prompt]')],
  ['the description of a ticket', () => go('tickets/API-13'), () => textbox('Content')],
  ['a comment', () => go('tickets/WEB-21'), () => textbox('Add a comment...')],
  ['a paragraph of a page', block(/^Paragraph/), lastField],
  ['code on a page', block(/^Code/), lastField],
  ['a document on a page', block(/^Document/), () => textbox('Document')],
  [
    'the title of a new ticket',
    () => area('Tickets').then(() => click('New Ticket')),
    () => textbox('Title'),
  ],
  ['the source of a new pod', openSource, () => textbox('AgentFile Layer'), 'asks'],
];

/**
 * Reads an editable element by its text and other fields by their value. Browsers often put a
 * no-break space where a plain one would collapse, for example at the end of a line, so these are
 * turned into plain spaces before comparing.
 */
const textOf = (field: Locator) =>
  field.evaluate((element) =>
    (element instanceof HTMLElement && element.isContentEditable
      ? element.textContent
      : (element as HTMLInputElement).value
    ).replace(/\u00a0/g, ' '),
  );

// Each row of the table is one test. The first entry is its name, and `asks` is undefined except
// in the last row.
it.each(fields)('%s takes all that users do in it', async (_name, open, find, asks) => {
  const { keyboard } = page;
  const press = async (key: string, times = 1) => {
    for (let presses = 0; presses < times; presses++) await keyboard.press(key);
  };
  // Polls, as some editors take over a key later than others, and looks the field up again each
  // time, in case it was rendered anew.
  const holds = (text: string) => expect.poll(() => textOf(find())).toBe(text);
  await open();
  await find().click();
  // Some fields hold text from the start, such as the description of an existing ticket, and the
  // exact comparisons need an empty one.
  await press('ControlOrMeta+a');
  await press('Delete');

  await keyboard.type('red blew');
  // "red blew" loses two letters, leaving "red bl", and "ue" makes it "red blue".
  await press('Backspace', 2);
  await keyboard.type('ue');
  await holds('red blue');
  // Selects the four letters of "blue" backwards, and typing has to replace the selection, which
  // gives "red ship".
  await press('Shift+ArrowLeft', 4);
  await keyboard.type('ship');
  await holds('red ship');
  await page.evaluate(() => navigator.clipboard.writeText(' at berth'));
  await press('ControlOrMeta+v');
  await keyboard.type(' seven');
  await holds('red ship at berth seven');
  await press('ControlOrMeta+z');
  // How much one undo takes back differs between editors, so any change will do. One redo must
  // then restore the text completely.
  await expect.poll(() => textOf(find())).not.toBe('red ship at berth seven');
  await press('ControlOrMeta+Shift+Z');
  await holds('red ship at berth seven');

  // Escape may close something, but it must not cost the text.
  await press('Escape');
  // This field asks before it discards a text, so the way to another area and back does not apply
  // to it.
  if (asks) return;
  await area('Loops');
  // Waits until the other area is really shown; opening the field at once might find the old one
  // still in place.
  await page.getByRole('heading', { name: 'Nightly review' }).waitFor();
  await open();
  await holds('red ship at berth seven');
  // On the first line.
  await find().click({ position: { x: 60, y: 12 } });
  // The click puts the caret somewhere in the line; the mark has to land at its end, not where the
  // click hit.
  await press('End');
  await keyboard.type('!');
  await holds('red ship at berth seven!');
});

it('a terminal takes what is typed, corrected and pasted, also after the user was elsewhere', async () => {
  const { keyboard } = page;
  // One element must be both the terminal's input and the focused one. Keys sent earlier would go
  // elsewhere.
  const isReady = () => textbox('Terminal input').and(page.locator(':focus')).waitFor();
  await openPod('Scratch');
  await isReady();
  await keyboard.type('echo red blew');
  for (const key of ['Backspace', 'Backspace']) await keyboard.press(key);
  await keyboard.type('ue');
  await page.evaluate(() => navigator.clipboard.writeText(' at berth'));
  // With Shift, since Control+V alone is a key that a terminal passes to its program.
  await keyboard.press('ControlOrMeta+Shift+V');
  await keyboard.type(' seven');
  // The line has not been entered yet: it waits half written in the shell while another area is
  // shown, and " again" must continue it.
  await area('Loops');
  await page.getByRole('heading', { name: 'Nightly review' }).waitFor();
  await area('Workspace');
  await isReady();
  await keyboard.type(' again');
  await keyboard.press('Enter');
  const rows = main().locator('.xterm-rows > div');
  // A list contains an entry only if it is equal as a whole. The row of the command also holds the
  // prompt and "echo", so only the printed row can match.
  await expect.poll(() => rows.allTextContents()).toContain('red blue at berth seven again');
});
