// What a page holds besides text: an equation, a document, a board whose cards are tasks, a table edited in place.

import { BlockstoreService } from '@corvantile/schema/blockstore';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { TestClient } from '../tools/local-service/src/testing/test-client.ts';
import { type Application, startApplication } from './harness/application.ts';

const orgSlug = 'harbor-labs';
let application: Application;
let page: Page;
let colleague: TestClient;

/** What the service knows of the blocks of one type on the open page. */
async function storedBlocks(type: string): Promise<{ text: string | undefined; data: unknown }[]> {
  const calls = colleague.calls(BlockstoreService);
  const workspace = await calls.ensureDefaultWorkspace({ orgSlug });
  const rootId = /page=([^&]+)/.exec(page.url())![1]!;
  const { blocks } = await calls.getSubtree({ orgSlug, workspaceId: workspace.id, rootId });
  return blocks
    .filter((block) => block.type === type)
    .map(({ text, dataJson }) => ({ text, data: JSON.parse(dataJson) }));
}

async function addBlock(name: RegExp): Promise<void> {
  await page.getByRole('button', { name: 'Add block' }).click();
  await page.getByRole('button', { name }).click();
}

beforeAll(async () => {
  application = await startApplication();
  colleague = await TestClient.signIn(application.service, 'jonas@harbor.example');
  page = await application.window();
  await application.signIn(page);
  await page.getByRole('link', { name: 'Blocks' }).click();
  await page.getByRole('button', { name: 'Add pages' }).click();
  await page.keyboard.type('Kinds');
});
afterAll(async () => {
  colleague?.dispose();
  await application?.end();
});

it('takes what is typed right after a block was added', async () => {
  await addBlock(/^Paragraph/);
  await page.keyboard.type('Ebb at six');
  await expect.poll(() => storedBlocks('paragraph')).toMatchObject([{ text: 'Ebb at six' }]);
});

it('moves the caret by arrow keys into the code above and out of it', async () => {
  await addBlock(/^Code/);
  await page.keyboard.type('quay');
  await page.keyboard.press('ControlOrMeta+Enter');
  await page.keyboard.type('Below');
  await page.keyboard.press('ArrowUp');
  await page.keyboard.type(' sail');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('Far ');
  await expect.poll(() => storedBlocks('code')).toMatchObject([{ text: 'quay sail' }]);
  await expect
    .poll(() => storedBlocks('paragraph'))
    .toContainEqual({ text: 'Far Below', data: expect.anything() });
});

it('typesets an equation', async () => {
  await addBlock(/^Equation/);
  await page.getByRole('button', { name: /empty equation/ }).click();
  await page.keyboard.type('a^2');
  await page.keyboard.press('Enter');
  await page.locator('.katex').waitFor();
  await expect.poll(() => storedBlocks('equation')).toMatchObject([{ text: 'a^2', data: { latex: 'a^2' } }]);
});

it('saves a document that is left at once', async () => {
  await addBlock(/^Document/);
  await page.getByRole('textbox', { name: 'Document' }).click();
  await page.keyboard.type('High at noon');
  const address = page.url();
  await page.getByRole('button', { name: 'On call' }).first().click();
  await page.getByRole('heading', { name: 'On call' }).waitFor();
  await page.getByRole('button', { name: 'Kinds' }).first().click();
  await expect.poll(() => page.url()).toBe(address);
  await page.getByText('High at noon').waitFor();
  await expect.poll(() => storedBlocks('document')).toMatchObject([{ text: 'High at noon' }]);
});

it('leaves what is composed in a document whole while a colleague writes in the same line', async () => {
  await page.getByText('High at noon').click();
  await page.keyboard.press('End');
  const input = await page.context().newCDPSession(page);
  const compose = (text: string) =>
    input.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await compose('하');
  await expect.poll(() => storedBlocks('document')).toMatchObject([{ text: 'High at noon하' }]);

  const calls = colleague.calls(BlockstoreService);
  const workspaceId = (await calls.ensureDefaultWorkspace({ orgSlug })).id;
  const rootId = /page=([^&]+)/.exec(page.url())![1]!;
  const { blocks } = await calls.getSubtree({ orgSlug, workspaceId, rootId });
  const update = (now: string, next: string) => {
    const { id, dataJson } = blocks.find(({ text }) => text === now)!;
    const data = JSON.parse(dataJson.replace(now, next));
    return { op: 'updateBlock', payloadJson: JSON.stringify({ id, data, text: next }) };
  };
  const ops = [update('High at noon하', 'High at noon하 or so'), update('Ebb at six', 'Ebb at seven')];
  await calls.applyOps({ orgSlug, workspaceId, ops, idempotencyKey: 'same-line' });
  await page.getByText('Ebb at seven').waitFor();
  await compose('한');
  await input.send('Input.insertText', { text: '한' });
  await page.getByText('High at noon한 or so', { exact: true }).waitFor();
  await expect.poll(() => storedBlocks('document')).toMatchObject([{ text: 'High at noon한 or so' }]);
});

it('writes on where the user is after the menus of a document', async () => {
  const documents = page.getByRole('textbox', { name: 'Document' });
  const typeOn = (text: string) => page.keyboard.type(text, { delay: 20 });
  await documents.getByText('High').dblclick({ position: { x: 5, y: 5 } });
  await page.getByRole('button', { name: 'Paragraph', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Heading 2', exact: true }).click();
  await typeOn('Tide');
  await expect.poll(() => storedBlocks('document')).toMatchObject([{ text: '## Tide at noon한 or so' }]);

  await addBlock(/^Document/);
  await typeOn('Low');
  await documents.getByText('Tide').hover();
  await page.getByRole('button', { name: 'Open block menu' }).click();
  await documents.getByText('Low').click();
  await page.keyboard.press('End');
  await typeOn(' at six');
  await expect
    .poll(() => storedBlocks('document'))
    .toMatchObject([{ text: '## Tide at noon한 or so' }, { text: 'Low at six' }]);
});

it('adds a card to a board and changes it in a table', async () => {
  await addBlock(/^Kanban view/);
  await page.getByRole('button', { name: '+ status:done' }).click();
  await page.keyboard.type('Paint the hull');
  await addBlock(/^Table view/);
  const row = page.getByRole('row').filter({ has: page.locator('input[value="Paint the hull"]') });
  await row.getByRole('textbox', { name: 'status' }).fill('todo');
  await page.keyboard.press('Enter');
  await expect
    .poll(() => storedBlocks('task'))
    .toEqual([{ text: 'Paint the hull', data: { title: 'Paint the hull', status: 'todo' } }]);
  const todo = page.getByRole('region', { name: 'todo', exact: true });
  await todo.getByText('Paint the hull').waitFor();
});
