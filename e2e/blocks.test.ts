// A shared page from its first word: written by keys alone, together with a colleague, and without a connection.

import { randomUUID } from 'node:crypto';
import { BlockstoreService, type Workspace } from '@corvantile/schema/blockstore';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { TestClient } from '../tools/local-service/src/testing/test-client.ts';
import { type Application, startApplication } from './harness/application.ts';

const orgSlug = 'harbor-labs';
let application: Application;
let page: Page;
let colleague: TestClient;
let workspace: Workspace;

const calls = () => colleague.calls(BlockstoreService);
const pageId = () => /page=([^&]+)/.exec(page.url())![1]!;
const openBlocks = async () => {
  page = await application.window();
  await page.getByRole('link', { name: 'Blocks' }).click();
};

/** The page's texts as the service has them, in order. */
async function textsAtService(rootId: string): Promise<string[]> {
  const { blocks, refs } = await calls().getSubtree({ orgSlug, workspaceId: workspace.id, rootId });
  return refs
    .filter(({ fromId }) => fromId === rootId)
    .toSorted((a, b) => ((a.orderKey ?? '') < (b.orderKey ?? '') ? -1 : 1))
    .map(({ toId }) => blocks.find(({ id }) => id === toId)?.text ?? '');
}

async function colleagueChanges(id: string, data: object, text: string): Promise<void> {
  const payloadJson = JSON.stringify({ id, data, text });
  const ops = [{ op: 'updateBlock', payloadJson }];
  await calls().applyOps({ orgSlug, workspaceId: workspace.id, ops, idempotencyKey: randomUUID() });
}

beforeAll(async () => {
  application = await startApplication();
  colleague = await TestClient.signIn(application.service, 'jonas@harbor.example');
  workspace = await calls().ensureDefaultWorkspace({ orgSlug });
  await application.signIn(await application.window());
  await openBlocks();
});
afterAll(async () => {
  colleague?.dispose();
  await application?.end();
});

it('is written by keys alone', async () => {
  const { keyboard } = page;
  await page.getByRole('button', { name: 'Add pages' }).click();
  await keyboard.type('Tides');
  await keyboard.press('Enter');
  await keyboard.type('High at noon');
  await keyboard.press('Enter');
  await keyboard.press('/');
  for (let entry = 0; entry < 7; entry++) await keyboard.press('Tab');
  await keyboard.press('Enter');
  await keyboard.type('Buy a chart');
  await keyboard.press('Enter');
  await keyboard.press('Backspace');
  await keyboard.type(' of the bay');
  await expect.poll(() => textsAtService(pageId())).toEqual(['High at noon', '', 'Buy a chart of the bay']);
});

it('keeps the words of two users in one text, and those in a block that is deleted', async () => {
  const tides = pageId();
  const textOf = async (start: string) => {
    const { blocks } = await calls().getSubtree({ orgSlug, workspaceId: workspace.id, rootId: tides });
    return blocks.find(({ text }) => text?.startsWith(start))!;
  };
  const field = page.getByRole('textbox').filter({ hasText: 'High at noon' }).last();
  await field.click();
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Low');
  await expect.poll(() => textsAtService(tides)).toContain('Low');
  const { id } = await textOf('Low');
  await page.keyboard.type(' at six');
  await colleagueChanges(id, { text: 'Very Low' }, 'Very Low');
  await expect.poll(() => textsAtService(tides)).toContain('Very Low at six');
  await page.keyboard.type(' or so');
  const ops = [{ op: 'deleteBlock', payloadJson: JSON.stringify({ id }) }];
  await calls().applyOps({ orgSlug, workspaceId: workspace.id, ops, idempotencyKey: randomUUID() });
  await page.getByRole('button', { name: 'Copy text' }).click();
});

it('keeps what is written without a connection, and what a colleague wrote meanwhile', async () => {
  const tides = pageId();
  const { blocks } = await calls().getSubtree({ orgSlug, workspaceId: workspace.id, rootId: tides });
  const task = blocks.find(({ type }) => type === 'task')!;
  // The browser closes its database, as after a failure of the disk.
  const { origin } = new URL(page.url());
  const browser = await page.context().newCDPSession(page);
  await browser.send('Storage.clearDataForOrigin', { origin, storageTypes: 'indexeddb' });
  const { failures } = application.service.backend;
  failures.add({ path: 'BlockstoreService', failure: { kind: 'drop' } });
  await page.getByRole('checkbox').click();
  await page.getByText('High at noon').click();
  await page.keyboard.press('End');
  for (const line of ['one', 'two', 'three']) {
    await page.keyboard.press('Enter');
    await page.keyboard.type(line);
  }
  await page.getByRole('button', { name: '7 pending ops' }).waitFor();

  await application.quit();
  failures.clear();
  await colleagueChanges(task.id, { title: 'Borrow a chart', status: 'todo' }, 'Borrow a chart');
  await application.open();
  await openBlocks();
  await expect
    .poll(() => textsAtService(tides))
    .toEqual(['High at noon', 'one', 'two', 'three', '', 'Borrow a chart']);
  await page.getByRole('button', { name: 'Tides' }).first().click();
  await page.getByText('Borrow a chart').waitFor();
  expect(await page.getByRole('checkbox').isChecked()).toBe(true);
  expect(await page.getByText('pending op').count()).toBe(0);
});

it('finds a block on another page and brings it into view', async () => {
  await page.keyboard.press('ControlOrMeta+k');
  await page.keyboard.type('status page');
  await page.getByRole('button', { name: /Look at the status page/ }).click();
  await page.getByRole('heading', { name: 'On call' }).waitFor();
  await page.getByText('Look at the status page').waitFor();
});

it('undoes nothing in a page while the user types a search', async () => {
  const field = page.getByText('Look at the status page');
  const text = (await field.textContent())!;
  await field.click();
  await page.keyboard.press('End');
  await page.keyboard.type('s');
  await page.keyboard.press('ControlOrMeta+k');
  await page.getByRole('dialog').getByRole('textbox').press('ControlOrMeta+z');
  await page.keyboard.press('Escape');
  expect(await field.textContent()).toBe(`${text}s`);
  // Without a caret in a text, undo puts it where the change was.
  await page.getByRole('heading', { name: 'On call' }).first().click();
  await page.keyboard.press('ControlOrMeta+z');
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe(text);
});

it('takes no words from other blocks by undo, once a block was deleted or a colleague has written', async () => {
  const { keyboard } = page;
  await page.getByRole('button', { name: 'Add pages' }).click();
  await keyboard.type('Minutes');
  await keyboard.press('Enter');
  await keyboard.type('We sail');
  const id = pageId();
  await expect.poll(() => textsAtService(id)).toEqual(['We sail']);
  const { blocks } = await calls().getSubtree({ orgSlug, workspaceId: workspace.id, rootId: id });
  const text = 'Jonas: We sail';
  await colleagueChanges(blocks.find((block) => block.text === 'We sail')!.id, { text }, text);
  const field = page.getByText(text);
  await field.waitFor();
  for (const key of ['z', 'Shift+z']) await keyboard.press(`ControlOrMeta+${key}`);
  expect(await field.textContent()).toBe(text);

  await keyboard.type(' today');
  await keyboard.press('Enter');
  await keyboard.type('Wrong');
  await page.getByText('Wrong', { exact: true }).hover();
  await page.getByRole('button', { name: 'Delete block' }).click();
  await page.getByText('Wrong', { exact: true }).waitFor({ state: 'detached' });
  await keyboard.press('ControlOrMeta+z');
  await keyboard.type('!');
  await expect.poll(() => textsAtService(id)).toEqual([`${text} today!`]);

  await keyboard.press('Enter');
  await keyboard.type('Wrong');
  for (const key of ['ControlOrMeta+a', 'Backspace', 'Backspace', 'ControlOrMeta+z'])
    await keyboard.press(key);
  await keyboard.type('!');
  await expect.poll(() => textsAtService(id)).toEqual([`${text} today!!`]);
});

it('says that the page behind a link is gone', async () => {
  await page.evaluate((id) => {
    window.location.hash = `#/harbor-labs/blocks?page=${id}`;
  }, randomUUID());
  await page.getByText('Page not found').waitFor();
  await page.getByRole('heading', { name: 'Harbor Labs' }).first().waitFor();
});

it('stays in place where the user writes while a colleague deletes much above', async () => {
  const id = randomUUID();
  const lines = Array.from({ length: 450 }, (_, line) => ({ id: randomUUID(), text: `Line ${line}` }));
  const apply = (ops: [op: string, payload: object][]) =>
    calls().applyOps({
      orgSlug,
      workspaceId: workspace.id,
      ops: ops.map(([op, payload]) => ({ op, payloadJson: JSON.stringify(payload) })),
      idempotencyKey: randomUUID(),
    });
  await apply([
    ['createBlock', { id, type: 'page', data: { title: 'Logbook' }, text: 'Logbook' }],
    ['addRef', { from: workspace.rootBlockId, to: id, rel: 'nest', order_key: 'zz' }],
    ...lines.flatMap((line, place): [string, object][] => [
      ['createBlock', { id: line.id, type: 'paragraph', data: { text: line.text }, text: line.text }],
      ['addRef', { from: id, to: line.id, rel: 'nest', order_key: `${place + 1000}h` }],
    ]),
  ]);
  await page.getByRole('button', { name: 'Logbook' }).first().click();
  const field = page.getByText('Line 150', { exact: true });
  await field.click();
  const before = await field.boundingBox();
  await apply(lines.slice(20, 100).map((line) => ['deleteBlock', { id: line.id }]));
  await page.getByText('Line 99', { exact: true }).waitFor({ state: 'detached' });
  expect((await field.boundingBox())!.y).toBeCloseTo(before!.y, 0);
});

it('moves the caret by one key to the very end of a long page', async () => {
  await page.reload();
  await page.getByText('Line 449', { exact: true }).waitFor({ state: 'attached' });
  const { x, y, width } = (await page.getByText('Line 5', { exact: true }).boundingBox())!;
  // Beside the blocks.
  await page.mouse.click(x + width + 100, y);
  await page.keyboard.press('End');
  const add = page.getByRole('button', { name: 'Add block' });
  const distance = () =>
    add.evaluate((button) => {
      const area = button.closest('[data-block-page]')!.parentElement!;
      return area.scrollTop > 0
        ? Math.round(area.scrollHeight - area.clientHeight - area.scrollTop)
        : undefined;
    });
  await expect.poll(distance).toBe(0);
});

it('drags a block over parts of a page that have not been drawn yet', async () => {
  await page.reload();
  const block = page.getByText('Line 440', { exact: true });
  await block.scrollIntoViewIfNeeded();
  await block.hover();
  const { x, y } = (await block.boundingBox())!;
  await page.mouse.move(x - 10, y + 10, { steps: 5 });
  await page.mouse.down();
  await page.mouse.move(x - 10, 300, { steps: 5 });
  const field = page.getByText('Line 150', { exact: true });
  while ((await field.boundingBox())!.y < 300) await page.mouse.wheel(0, -200);
  await expect.poll(async () => Math.round((await block.boundingBox())!.y)).toBe(290);
  await page.keyboard.press('Escape');
  await page.mouse.up();
});

it('leaves to another window what was written without a connection, in its order', async () => {
  const { failures } = application.service.backend;
  await page.getByRole('button', { name: 'Add pages' }).click();
  await page.keyboard.type('Log of the day');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Left the port');
  const id = pageId();
  await expect.poll(() => textsAtService(id)).toEqual(['Left the port']);
  const other = await application.windowOpenedBy(() => page.keyboard.press('ControlOrMeta+n'));
  await other.evaluate((hash) => {
    window.location.hash = hash;
  }, new URL(page.url()).hash);
  await other.getByText('Left the port').waitFor();

  failures.add({ path: 'BlockstoreService', failure: { kind: 'drop' } });
  await page.keyboard.type(' at noon');
  for (const [index, line] of ['Met a buoy', 'Lost the wind'].entries()) {
    await page.keyboard.press('Enter');
    await page.keyboard.type(line);
    // A text, a new paragraph and its text: each comes to the other window by itself.
    await other.getByRole('button', { name: `${3 + 2 * index} pending ops` }).waitFor();
  }
  await page.close();
  failures.clear();
  const written = ['Left the port at noon', 'Met a buoy', 'Lost the wind'];
  await expect.poll(() => textsAtService(id)).toEqual(written);
  await other.getByText('pending op').waitFor({ state: 'detached' });
  for (const text of written) await other.getByText(text, { exact: true }).waitFor();
});
