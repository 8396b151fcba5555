// `board`: the tickets page with 2,000 tickets, all of them in the window. How long it takes to open; the longest that
// a drag across the board keeps the page busy; and in how many frames a moved card stands in its new column once the
// service has accepted it.

import type { Page } from 'playwright-core';
import { startApplication } from '../e2e/harness/application.ts';
import type { Backend } from '../tools/local-service/src/backend.ts';
import { repositories } from '../tools/local-service/src/records/repositories.ts';
import { tickets } from '../tools/local-service/src/records/tickets.ts';
import type { Figure } from './figure.ts';

const TICKETS = 2000;
const STATUSES = ['backlog', 'todo', 'in_progress', 'in_review', 'done'];
const ROUNDS = 4;
const OPEN_MS = 150;
const TASK_MS = 50;
const FRAMES = 2;

export async function measure(): Promise<Figure[]> {
  const application = await startApplication({ host: 'bundle' });
  try {
    fill(application.service.backend);
    const page = await application.window();
    await page.setViewportSize({ width: 1600, height: 900 });
    await application.signIn(page);
    await page.getByRole('link', { name: 'Tickets' }).click();
    await loadAllCards(page);

    const openings: number[] = [];
    const tasks: number[] = [];
    const frames: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      openings.push(await timeOfOpening(page));
      const drag = await dragAcross(
        page,
        round % 2 === 0 ? ['Backlog', 'In Review'] : ['In Review', 'Backlog'],
      );
      tasks.push(drag.longestTask);
      frames.push(drag.frames);
    }
    // Other load on the machine only ever adds time.
    const figure = (name: string, unit: string, values: number[], limit: number): Figure => {
      const value = Math.min(...values);
      return { name, unit, value, limit, ratio: value / limit, ok: value <= limit };
    };
    return [
      figure('board (open)', 'ms', openings, OPEN_MS),
      figure('board (longest task of a drag)', 'ms', tasks, TASK_MS),
      figure('board (answer to moved card)', 'frames', frames, FRAMES),
    ];
  } finally {
    await application.end();
  }
}

/** In several repositories, with labels and assignees as in the demonstration data. */
function fill({ store }: Backend): void {
  const known = tickets(store).filter(
    ({ assigneeIds, labelIds }) => assigneeIds.length + labelIds.length > 0,
  );
  const { orgId } = known[0]!;
  const places = repositories(store).filter((repository) => repository.organizationId === orgId);
  for (let number = 1; number <= TICKETS; number++) {
    tickets(store).add({
      ...known[number % known.length]!,
      orgId,
      slug: `BENCH-${number}`,
      title: `Ticket ${number}: what has to be done until the next release`,
      status: STATUSES[number % STATUSES.length]!,
      repositoryId: places[number % places.length]!.id,
    });
  }
}

/** As when the user scrolls every column to its end. */
async function loadAllCards(page: Page): Promise<void> {
  await page.locator('[data-ticket]').first().waitFor();
  await page.getByRole('button', { name: 'Done' }).click();
  await page.evaluate(async () => {
    const isLoaded = (column: Element) => {
      const total = Number(column.querySelector('header .font-mono')?.textContent);
      return Number(column.getAttribute('data-loaded')) >= total;
    };
    const columns = () => [...document.querySelectorAll('section[data-loaded]')];
    while (!columns().every(isLoaded)) {
      for (const column of columns()) column.querySelector('.overflow-y-auto')?.scrollBy(0, 1e6);
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
    for (const column of columns()) column.querySelector('.overflow-y-auto')?.scrollTo(0, 0);
  });
}

/** From the click on the activity until the cards are painted. The tickets are in the window already. */
function timeOfOpening(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const link = (name: string) =>
      [...document.querySelectorAll<HTMLElement>('nav a')].find(({ textContent }) => textContent === name);
    link('Loops')?.click();
    await new Promise((resolve) => setTimeout(resolve, 700));
    const start = performance.now();
    link('Tickets')?.click();
    do await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
    while (document.querySelectorAll('section [data-ticket]').length < 20);
    const time = performance.now() - start;
    await new Promise((resolve) => setTimeout(resolve, 700));
    return time;
  });
}

interface Drag {
  longestTask: number;
  frames: number;
}

async function dragAcross(page: Page, [from, to]: string[]): Promise<Drag> {
  const column = (name: string | undefined) => page.getByRole('region', { name, exact: true });
  const card = column(from).locator('[data-ticket]').first();
  const [start, end] = [await card.boundingBox(), await column(to).boundingBox()];
  if (!start || !end) throw new Error('The board is not there.');
  const slug = await card.getAttribute('data-ticket');
  const result = page.evaluate(watchDrag, [slug, to] as [string, string]);
  await page.mouse.move(start.x + 80, start.y + 40);
  await page.mouse.down();
  await page.mouse.move(end.x + 120, end.y + 300, { steps: 60 });
  await page.mouse.up();
  return result;
}

/** Runs in the page, until the card stands in its new column. */
async function watchDrag([slug, to]: [string, string]): Promise<Drag> {
  const isThere = () =>
    document.querySelector(`section[aria-label="${to}"] [data-ticket="${slug}"]`) !== null;
  const api = window.desktopApi!;
  const invoke = api.invoke;
  const answered = new Promise<void>((resolve) => {
    api.invoke = async (channel, ...args) => {
      const answer = await invoke.call(api, channel, ...args);
      if (/UpdateTicketStatus/i.test(`${channel} ${args[1]}`)) resolve();
      return answer;
    };
  });
  // Whatever keeps the page busy keeps this from being called.
  let longestTask = 0;
  let last = performance.now();
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    const now = performance.now();
    longestTask = Math.max(longestTask, now - last);
    last = now;
    port2.postMessage(null);
  };
  port2.postMessage(null);

  await answered;
  port1.close();
  api.invoke = invoke;
  let frames = 0;
  do {
    await new Promise((resolve) => requestAnimationFrame(resolve));
    frames++;
  } while (!isThere() && frames < 100);
  return { longestTask, frames };
}
