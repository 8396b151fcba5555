// The application with two pages of blocks, a short one and one of 2,000, and a colleague who writes on the one that is open.

import { randomUUID } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import { type Application, startApplication } from '../e2e/harness/application.ts';
import { TestClient } from '../tools/local-service/src/testing/test-client.ts';
import { connectQuietly, type QuietPage } from './quiet-page.ts';

/**
 * The `page open` benchmark waits for 2000 blocks by a number of its own: with fewer here it would
 * wait without end.
 */
const LONG = 2000;
const SHORT = 20;
/** At the top of a page, where the measured keys are typed. */
const LEFT_ALONE = 4;
const ORG = 'harbor-labs';
/**
 * A block takes two operations, so a batch holds 250 blocks, and the even number keeps a block's
 * creation and its place in the page together. The long page goes out in 4000 / 500 = 8 batches.
 */
const OPS_AT_ONCE = 500;

interface Draft {
  type: string;
  data: Record<string, unknown>;
  text: string | null;
}

/** All kinds of text, mixed as on a real page. */
function draft(index: number): Draft {
  const text = `Block ${index}: the ferry leaves at noon and comes back with the tide, unless the wind turns.`;
  const written = (type: string, data = {}) => ({ type, data: { text, ...data }, text });
  // The kinds repeat after twelve blocks, and what no case names becomes a paragraph: 25 % 12 is
  // 1, so block 25 is one. List items come in pairs, 4 with 5 and 6 with 7.
  switch (index % 12) {
    case 0:
      return written('heading', { level: 1 + (index % 3) });
    case 3:
      return { type: 'task', data: { title: text, status: index % 2 ? 'done' : 'todo' }, text };
    case 4:
    case 5:
      return written('bulleted_list_item');
    case 6:
    case 7:
      return written('numbered_list_item');
    case 8:
      return written('quote');
    case 9:
      return written('callout', { emoji: '⚓' });
    case 10:
      return { type: 'code', data: { code: `quay sail --berth ${index}`, language: 'bash' }, text };
    case 11:
      return { type: 'toggle', data: { summary: text, collapsed: true }, text };
    default:
      return written('paragraph');
  }
}

export interface PageRig {
  application: Application;
  page: QuietPage;
  /** Ids of the pages. */
  long: string;
  short: string;
  /** Opens a page by its entry in the side panel and waits until all of it is there. */
  open(pageId: string): Promise<void>;
  /** Ten edits a second all over the open page, until the result is called. */
  colleagueWrites(): () => Promise<void>;
  end(): Promise<void>;
}

export async function startPageRig(): Promise<PageRig> {
  const application = await startApplication({ host: 'bundle' });
  const colleague = await TestClient.signIn(application.service, 'lena@harbor.example');
  const calls = colleague.calls(BlockstoreService);
  const { id: workspaceId, rootBlockId } = await calls.ensureDefaultWorkspace({ orgSlug: ORG });
  const apply = (ops: [op: string, payload: object][]) =>
    calls.applyOps({
      orgSlug: ORG,
      workspaceId,
      ops: ops.map(([op, payload]) => ({ op, payloadJson: JSON.stringify(payload) })),
      idempotencyKey: randomUUID(),
    });

  const blocksOf = new Map<string, string[]>();
  const addPage = async (title: string, count: number) => {
    const pageId = randomUUID();
    const blocks: string[] = [];
    blocksOf.set(pageId, blocks);
    // The page has to stand before its blocks, whose references start from it.
    await apply([
      ['createBlock', { id: pageId, type: 'page', data: { title }, text: title }],
      ['addRef', { from: rootBlockId, to: pageId, rel: 'nest', order_key: 'zz' }],
    ]);
    const ops: [string, object][] = Array.from({ length: count }).flatMap((_, index) => {
      const id = randomUUID();
      blocks.push(id);
      // 36 ** 3 is 1000 in base 36, so the keys have one length and sort as text in the order of
      // the index: 0 gives 1000h, 35 gives 100zh, 36 gives 1010h and 1999 gives 11jjh.
      const order_key = `${(index + 36 ** 3).toString(36)}h`;
      return [
        ['createBlock', { id, ...draft(index) }],
        ['addRef', { from: pageId, to: id, rel: 'nest', order_key }],
      ] as [string, object][];
    });
    for (let at = 0; at < ops.length; at += OPS_AT_ONCE) await apply(ops.slice(at, at + OPS_AT_ONCE));
    return pageId;
  };
  const short = await addPage('Short page', SHORT);
  const long = await addPage('Long page', LONG);
  // Set by open and read anew by colleagueWrites for each edit, so that the edits follow the page
  // that was opened last.
  let openPage: string = long;

  const first = await application.window();
  await first.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(first);
  await first.waitForURL(/workspace$/);
  await first.evaluate(() => {
    window.location.hash = '#/harbor-labs/blocks';
  });
  // Without an entry to click, open would do nothing and then wait without end, so the side panel
  // has to list the pages first.
  await first.getByRole('button', { name: 'Long page' }).first().waitFor();
  const page = await connectQuietly(application.developerAddress, 'https://desktop.');
  await application.disconnectTools();

  return {
    application,
    page,
    long,
    short,
    async open(pageId) {
      openPage = pageId;
      const title = pageId === long ? 'Long page' : 'Short page';
      await page.run((name: string) => {
        const entries = [...document.querySelectorAll<HTMLElement>('aside button')];
        entries.find(({ textContent }) => textContent === name)?.click();
      }, title);
      const count = pageId === long ? LONG : SHORT;
      // Equality matters on the way from the long page to the short one: the 2000 old blocks may
      // still stand there, and "at least 20" would hold at once.
      await page.until(
        (wanted: number) => document.querySelectorAll('[data-nest-ref]').length === wanted,
        count,
      );
    },
    colleagueWrites() {
      let isOver = false;
      const writing = (async () => {
        for (let edit = 0; !isOver; edit++) {
          const blocks = blocksOf.get(openPage)!.slice(LEFT_ALONE);
          // Steps of 7 spread the edits. As 7 shares no factor with 1996 or 16, the numbers of
          // blocks after the slice, no block comes twice before the others had their turn. On the
          // long page edit 285 takes block 1995 and edit 286 wraps to 2002 % 1996 = 6.
          const id = blocks[(edit * 7) % blocks.length];
          const text = `Edit ${edit} of a colleague who is in a hurry`;
          await apply([['updateBlock', { id, data: { text, title: text }, text }]]);
          await delay(90);
        }
      })();
      // The loop looks at the flag between two edits, so the promise settles once the edit under
      // way is through. It rejects if an edit failed.
      return () => {
        isOver = true;
        return writing;
      };
    },
    // The two connections go before the application that they lead to.
    async end() {
      page.end();
      colleague.dispose();
      await application.end();
    },
  };
}
