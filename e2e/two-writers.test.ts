// Two users write in one document at the same moment: in the same line, list and table. Both go on without a click, and
// end with the same words.

import { randomUUID } from 'node:crypto';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import { TicketService } from '@corvantile/schema/ticket';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { TestClient } from '../tools/local-service/src/testing/test-client.ts';
import { type Application, startApplication } from './harness/application.ts';

const orgSlug = 'harbor-labs';
let applications: Application[];
let client: TestClient;
let writers: [Page, Page];

// Both windows work on one service: the second application is pointed at the address of the first
// one's. The first therefore has to be running before the second starts.
beforeAll(async () => {
  const first = await startApplication();
  const second = await startApplication({ environment: { CORVANTILE_API_URL: first.service.address } });
  applications = [first, second];
  client = await TestClient.signIn(first.service);
  writers = [await first.window(), await second.window()];
  await first.signIn(writers[0]);
  await second.signIn(writers[1], 'jonas@harbor.example');
  // The tests move on by links and by the address, so both sign-ins must have reached the
  // workspace before the first test begins.
  for (const page of writers) await page.waitForURL(/harbor-labs\/workspace$/);
});
// If the setup fails halfway, the client or the list is still undefined. The optional steps keep
// that from raising a second error here.
afterAll(async () => {
  client?.dispose();
  for (const application of applications ?? []) await application.end();
});

const text = (words: string) => ({ type: 'text', text: words, styles: {} });
const part = (id: string, type: string, content: unknown, children: unknown[] = []) => ({
  id,
  type,
  content,
  children,
});
/**
 * The first paragraph is cut into three pieces by its link, yet reads as one line: "See the table
 * of today". The second list item hangs below the first as its child, and the table has two rows
 * of two cells.
 */
const DOCUMENT = [
  part('line', 'paragraph', [
    text('See '),
    { type: 'link', href: 'https://tides.example/', content: [text('the table')] },
    text(' of today'),
  ]),
  part('item', 'bulletListItem', 'Check the ropes', [part('below', 'bulletListItem', 'the bow line')]),
  part('table', 'table', {
    type: 'tableContent',
    rows: [{ cells: ['Anna', 'six'] }, { cells: ['Jonas', 'noon'] }],
  }),
];

/** Of a ticket and of a page. */
const EDITORS = /^(Content|Document)$/;

/**
 * Gives the text of each paragraph, list item and table cell on its own, in the order of the
 * document, so a comparison covers untouched cells too.
 */
const lines = (page: Page) =>
  page.getByRole('textbox', { name: EDITORS }).locator('.bn-inline-content, td p, th p').allTextContents();

type Place = [line: string, at: 'start' | 'end', words: string];

/** While each types, the words of the other are saved and come in. */
async function writeTogether(...places: readonly [Place, Place]): Promise<void> {
  // Finds the line by a part of its text, sets the cursor with a single click and then only types.
  // If incoming words moved the cursor, the rest would land in the wrong place and the final
  // comparison would fail.
  const write = async (page: Page, [line, at, words]: Place) => {
    const field = page.getByRole('textbox', { name: EDITORS }).getByText(line).last();
    const { width, height } = (await field.boundingBox())!;
    // One pixel from the left edge puts the cursor before the first letter, one pixel from the
    // right edge behind the last. Half the height keeps the click on the line.
    await field.click({ position: { x: at === 'start' ? 1 : width - 1, y: height / 2 } });
    // The delay stretches the typing so that both overlap: the 17 characters of "Before you sail:
    // " take about two seconds.
    await page.keyboard.type(words, { delay: 120 });
  };
  await Promise.all(writers.map((page, index) => write(page, places[index]!)));
}

/**
 * Three rounds, each with both writers at work: two ends of the same line, an item and the item
 * below it, two cells of one table. Each round starts only when both have finished typing.
 */
async function expectWordsOfBoth(): Promise<void> {
  await writeTogether([' of today', 'start', 'Before you sail: '], [' of today', 'end', ' and tomorrow']);
  await writeTogether(['Check the ropes', 'end', ' twice a day'], ['the bow line', 'end', ' before others']);
  await writeTogether(['Anna', 'end', ' and her crew'], ['noon', 'end', ' or later']);
  const words = [
    'Before you sail: See the table of today and tomorrow',
    'Check the ropes twice a day',
    'the bow line before others',
    ...['Anna and her crew', 'six', 'Jonas', 'noon or later'],
  ];
  // The whole list is compared in both windows, so a word that is lost, doubled or misplaced in
  // either one fails the test.
  for (const page of writers) await expect.poll(() => lines(page)).toEqual(words);
}

it('in the description of a ticket', async () => {
  const content = JSON.stringify(DOCUMENT);
  await client.calls(TicketService).updateTicket({ orgSlug, ticketSlug: 'TASK-2', content });
  for (const page of writers) {
    // Changing only the hash leads to the ticket without loading the page again.
    await page.evaluate(() => {
      window.location.hash = '#/harbor-labs/tickets/TASK-2';
    });
    await page.getByText('the bow line').waitFor();
  }
  await expectWordsOfBoth();
});

it('in a document on a page', async () => {
  const calls = client.calls(BlockstoreService);
  const { id: workspaceId } = await calls.ensureDefaultWorkspace({ orgSlug });
  for (const page of writers) {
    await page.getByRole('link', { name: 'Blocks' }).click();
    await page.getByRole('button', { name: 'Notes of the week' }).first().click();
    await page.getByText('the crew of the Aurora').waitFor();
  }
  // The address of the open page carries the id of its root block, and the subtree below that root
  // holds the document block to be overwritten.
  const rootId = /page=([^&]+)/.exec(writers[0].url())![1]!;
  const { blocks } = await calls.getSubtree({ orgSlug, workspaceId, rootId });
  const { id } = blocks.find(({ type }) => type === 'document')!;
  const payloadJson = JSON.stringify({ id, data: { blocknote_ast: DOCUMENT }, text: '' });
  // Both windows already show the page at this point, so the new content has to reach editors that
  // are open.
  await calls.applyOps({
    orgSlug,
    workspaceId,
    ops: [{ op: 'updateBlock', payloadJson }],
    idempotencyKey: randomUUID(),
  });
  for (const page of writers) await page.getByText('the bow line').waitFor();
  await expectWordsOfBoth();
});

it('while one of them chooses from the "/" menu', async () => {
  const [mira, jonas] = writers;
  const { slug } = await client.calls(TicketService).createTicket({ orgSlug, title: 'Fees' });
  const fields = writers.map((page) => page.getByRole('textbox', { name: 'Content' }));
  for (const page of writers) {
    await page.evaluate((id) => {
      window.location.hash = `#/harbor-labs/tickets/${id}`;
    }, slug);
    await page.getByRole('button', { name: 'Fees', exact: true }).waitFor();
  }
  await fields[0]!.click();
  await mira.keyboard.type('Berths: ');
  // A click at the left edge puts the second writer in front of "Berths:", in the very line where
  // the first is about to open the menu.
  await fields[1]!.getByText('Berths:').click({ position: { x: 1, y: 10 } });
  await mira.keyboard.type('/tab');
  await mira.getByRole('option', { name: /^Table/ }).waitFor();
  await jonas.keyboard.type('Due at noon. ');
  // Asks the service itself, as the words must be saved before the title is changed below.
  await expect
    .poll(async () => (await client.calls(TicketService).getTicket({ orgSlug, ticketSlug: slug })).content)
    .toContain('Due at noon.');
  // The new title tells that these words have reached the window as well.
  await client.calls(TicketService).updateTicket({ orgSlug, ticketSlug: slug, title: 'Harbour fees' });
  await mira.getByRole('button', { name: 'Harbour fees', exact: true }).waitFor();
  // Completes "/tab" to "/table" in the menu that has stayed open. Enter then has to choose the
  // table, and "Six" goes into its first cell.
  await mira.keyboard.type('le');
  await mira.keyboard.press('Enter');
  await mira.keyboard.type('Six');
  // The other cells of the new table are empty and "Berths: " ends in a space, so lines are
  // trimmed and empty ones left out.
  const shown = async (page: Page) => (await lines(page)).map((line) => line.trim()).filter(Boolean);
  for (const page of writers) await expect.poll(() => shown(page)).toEqual(['Due at noon. Berths:', 'Six']);
});
