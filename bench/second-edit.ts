// `second-edit`: a user starts the application, changes a paragraph and changes it again: how long the second change
// takes to the service when 60,000 operations stand in the workspace's log, against 6,000.

import { randomUUID } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { startApplication } from '../e2e/harness/application.ts';
import { type BlockSpace, blockSpaceOf } from '../tools/local-service/src/blocks/block-space.ts';
import { applyBatch } from '../tools/local-service/src/blocks/operations.ts';
import { type Figure, median } from './figure.ts';

const SHORT_LOG = 6000;
const LONG_LOG = 60_000;
const ALLOWED = 2;
const ROUNDS = 5;
/** After this time the measurement fails. */
const PATIENCE_MS = 60_000;
const PARAGRAPHS = 100;
const OPS_AT_ONCE = 500;

export async function measure(): Promise<Figure[]> {
  const application = await startApplication({ host: 'bundle' });
  try {
    const { store } = application.service.backend;
    const space = blockSpaceOf(store);
    const log = new PageWithHistory(space);
    const page = await application.window();
    page.setDefaultTimeout(PATIENCE_MS);
    await application.signIn(page);
    await page.waitForURL(/workspace$/);
    const timesWith = async (ops: number) => {
      store.together(() => log.growTo(ops));
      const times: number[] = [];
      // The first start also loads what the later ones find on the disk.
      for (let round = -1; round < ROUNDS; round++) {
        // The paragraph must be the one whose field comes first in the page, because that is the
        // field startAndEditTwice types into.
        const time = await startAndEditTwice(page, log.pageId, space, log.paragraphs[0]!);
        if (round >= 0) times.push(time);
      }
      return median(times);
    };
    // The log can only grow, so the short one has to be measured before the long one.
    const reference = await timesWith(SHORT_LOG);
    const value = await timesWith(LONG_LOG);
    const limit = reference * ALLOWED;
    return [{ name: 'second edit', unit: 'ms', value, limit, ratio: value / reference, ok: value <= limit }];
  } finally {
    await application.end();
  }
}

/** A page with a long history. */
class PageWithHistory {
  readonly pageId = randomUUID();
  readonly paragraphs = Array.from({ length: PARAGRAPHS }, () => randomUUID());
  readonly #space: BlockSpace;
  #length = 0;

  constructor(space: BlockSpace) {
    this.#space = space;
    const { rootBlockId } = this.#workspace;
    // These are 202 operations: two for the page and two for each of the 100 paragraphs. They
    // count towards the log's length.
    this.#apply([
      ['createBlock', { id: this.pageId, type: 'page', data: { title: 'History' }, text: 'History' }],
      ['addRef', { from: rootBlockId, to: this.pageId, rel: 'nest', order_key: 'zz' }],
      ...this.paragraphs.flatMap((id, index): [string, object][] => [
        ['createBlock', { id, type: 'paragraph', data: { text: 'new' }, text: 'new' }],
        ['addRef', { from: this.pageId, to: id, rel: 'nest', order_key: `${index + 1000}h` }],
      ]),
    ]);
  }

  get #workspace() {
    return this.#space.workspaces.all()[0]!;
  }

  /**
   * Adds whole batches, so the log may end up to 499 operations past the length: 6000 gives 202 +
   * 12 * 500 = 6202, and 60,000 gives 60,202. Edits from the window aren't counted. With a length
   * already reached it does nothing.
   */
  growTo(length: number): void {
    while (this.#length < length) {
      this.#apply(
        Array.from({ length: OPS_AT_ONCE }, (_, index) => {
          // The length stands still until the batch is applied, so the index keeps the texts of a
          // batch apart. A batch changes each paragraph five times.
          const text = `Edit ${this.#length + index} of a user who writes on this page every day`;
          return ['updateBlock', { id: this.paragraphs[index % PARAGRAPHS], data: { text }, text }];
        }),
      );
    }
  }

  #apply(ops: readonly [op: string, payload: object][]): void {
    applyBatch(this.#space, {
      workspace: this.#workspace,
      actorId: 1n,
      ops: ops.map(([op, payload]) => ({ op, payloadJson: JSON.stringify(payload) })),
      idempotencyKey: randomUUID(),
    });
    this.#length += ops.length;
  }
}

async function startAndEditTwice(
  page: Page,
  pageId: string,
  space: BlockSpace,
  paragraph: string,
): Promise<number> {
  await page.evaluate((id) => {
    window.location.hash = `#/harbor-labs/blocks?page=${id}`;
  }, pageId);
  // A new hash alone doesn't load the page again. The reload is what makes this a start of the
  // application, with the page already in the address.
  await page.reload();
  const field = page.locator('[data-nest-ref] [contenteditable]').first();
  const edit = async (word: string) => {
    await field.click();
    await page.keyboard.press('End');
    await page.keyboard.type(word);
    // Taken after the typing, so the time covers the way to the service alone.
    const began = performance.now();
    // Saves at once.
    await field.blur();
    // Reads the service's own store, which is at hand in this process; the pause lets other work
    // run in between. The two words have to differ: with the same one twice, the text would
    // already end with it and the second time would be near zero.
    while (!space.blocks.get(paragraph)?.text?.endsWith(word)) {
      if (performance.now() - began > PATIENCE_MS) throw new Error(`"${word}" never came to the service.`);
      await delay(1);
    }
    return performance.now() - began;
  };
  await edit(' one');
  return edit(' two');
}
