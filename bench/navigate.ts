// `navigate`: from a click on an activity to its side panel painted, in an organisation with 500 pods, all of them in
// the window, and 500 tickets.

import type { Page } from 'playwright-core';
import { startApplication } from '../e2e/harness/application.ts';
import type { Backend } from '../tools/local-service/src/backend.ts';
import { pods } from '../tools/local-service/src/records/pods.ts';
import { tickets } from '../tools/local-service/src/records/tickets.ts';
import type { Figure } from './figure.ts';

const RECORDS = 500;
const ROUNDS = 5;
const LIMIT_MS = 50;

export async function measure(): Promise<Figure[]> {
  const application = await startApplication({ host: 'bundle' });
  try {
    fill(application.service.backend);
    const page = await application.window();
    await page.setViewportSize({ width: 1280, height: 800 });
    await application.signIn(page);
    await page.getByRole('complementary').getByText('Pod 1', { exact: true }).waitFor();

    const quickest = new Map<string, number>();
    for (let round = 0; round < ROUNDS; round++) {
      await loadAllPods(page);
      for (const activity of ['Channels', 'Tickets', 'Loops', 'Infra', 'Settings', 'Workspace']) {
        const time = await timeOfClick(page, activity);
        // Other load on the machine only ever adds time. The first click of all also loads the panel.
        if (round > 0) quickest.set(activity, Math.min(time, quickest.get(activity) ?? time));
      }
    }
    const [activity, value] = [...quickest].reduce((one, other) => (other[1] > one[1] ? other : one));
    const name = `navigate (${activity}, the slowest)`;
    return [{ name, unit: 'ms', value, limit: LIMIT_MS, ratio: value / LIMIT_MS, ok: value < LIMIT_MS }];
  } finally {
    await application.end();
  }
}

/** With copies of what the demonstration data holds. */
function fill({ store }: Backend): void {
  const pod = pods(store).find(({ alias }) => alias === 'Scratch')!;
  const ticket = tickets(store).find(({ orgId }) => orgId === pod.orgId)!;
  for (let number = 1; number <= RECORDS; number++) {
    pods(store).add({ ...pod, podKey: `bench-pod-${number}`, alias: `Pod ${number}` });
    tickets(store).add({ ...ticket, slug: `BENCH-${number}`, title: `Ticket ${number}` });
  }
}

/** The side panel asks for one page after the other. */
async function loadAllPods(page: Page): Promise<void> {
  await page.getByRole('complementary').getByText('Load more').waitFor();
  await page.evaluate(async () => {
    const more = () =>
      [...document.querySelectorAll<HTMLElement>('aside button')].find(
        ({ textContent }) => textContent === 'Load more',
      );
    while (more()) {
      more()?.click();
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  });
}

/** In the page itself, so that the way there and back doesn't count. */
function timeOfClick(page: Page, activity: string): Promise<number> {
  return page.evaluate(async (name) => {
    // Work that the former click has left must not count for this one.
    await new Promise((resolve) => setTimeout(resolve, 500));
    const links = [...document.querySelectorAll('nav a')];
    // A count may stand before it.
    const link = links.find(({ textContent }) => textContent.endsWith(name));
    const isThere = () =>
      link?.ariaCurrent === 'page' && !document.querySelector('aside output, aside .skeleton');
    const start = performance.now();
    (link as HTMLElement).click();
    // A task behind a frame's callbacks runs once the frame is painted.
    do await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
    while (!isThere());
    return performance.now() - start;
  }, activity);
}
