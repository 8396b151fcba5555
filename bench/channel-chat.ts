// `channel open`: from a click on a channel to its first page on the screen, the way to the service and back included.
// `channel message`: what a new message costs the window when 5,000 are loaded.
// `channel typing`: from a key in the message field to its letter on the screen while 20 messages a second arrive, against a
// bare text area in the same browser, whose page draws at the screen's pace as well: one that rests draws a key at once.

import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { startApplication } from '../e2e/harness/application.ts';
import type { Backend } from '../tools/local-service/src/backend.ts';
import { addMessage, post } from '../tools/local-service/src/channels/messages.ts';
import { users } from '../tools/local-service/src/records/accounts.ts';
import { type ChannelRecord, channelMembers, channels } from '../tools/local-service/src/records/channels.ts';
import { type Figure, median } from './figure.ts';
import { startPlainBrowser } from './plain-browser.ts';
import { longestTask } from './window-tasks.ts';

const ROUNDS = 5;
const OPEN_MS = 100;
const MESSAGES = 5000;
const LONGEST_TASK_MS = 50;
const KEYS = 100;
const MESSAGES_PER_SECOND = 20;
const AT_MOST = 1.5;

const TEXTS = [
  'The tide table is read **once a day**, so a late change shows in `harbor.log` only.',
  'Done.',
  'Three things are open:\n\n- the seats\n- the fares\n- the cake',
  '```json\n{ "row": 14, "letter": null, "kind": "aisle" }\n```',
  'Does anyone know why the build takes eleven minutes since yesterday? It took four all week.',
];

export async function measure(): Promise<Figure[]> {
  const [application, plain] = await Promise.all([
    startApplication({ host: 'bundle' }),
    startPlainBrowser(true),
  ]);
  try {
    const { backend } = application.service;
    const long = fill(backend, 'long', MESSAGES);
    for (let round = 0; round < ROUNDS; round++) fill(backend, `short-${round}`, 40);
    const page = await application.window();
    await page.setViewportSize({ width: 1280, height: 800 });
    await application.signIn(page);
    await page.getByRole('link', { name: 'Channels' }).click();
    await page.locator('button[data-channel]').first().waitFor();

    const opened: number[] = [];
    for (let round = 0; round < ROUNDS; round++) opened.push(await timeToOpen(page, `short-${round}`));
    // Other load on the machine only ever adds time.
    const open = Math.min(...opened);

    await timeToOpen(page, 'long');
    await loadAll(page);
    const author = users(backend.store).find(({ username }) => username === 'jonas')!;
    const say = (index: number) =>
      post(backend, long, { user: author }, { source: `${index}: ${TEXTS[index % TEXTS.length]}` });
    const task = await longestTask(page, async () => {
      for (let index = 0; index < 20; index++) {
        say(index);
        await delay(200);
      }
    });

    await page.getByRole('textbox', { name: /Message #/ }).focus();
    let count = 0;
    const chatter = setInterval(() => say(count++), 1000 / MESSAGES_PER_SECOND);
    const typing = median(await page.evaluate(typingTimes, KEYS));
    clearInterval(chatter);
    await plain.evaluate(`document.body.append(document.createElement('textarea')),
      document.querySelector('textarea').focus(),
      (function draw() { requestAnimationFrame(draw) })()`);
    const bare = median((await plain.evaluate(`(${typingTimes})(${KEYS})`)) as number[]);

    return [
      figure('channel open', open, OPEN_MS, open / OPEN_MS),
      figure('channel message', task, LONGEST_TASK_MS, task / LONGEST_TASK_MS),
      figure('channel typing', typing, bare * AT_MOST, typing / bare),
    ];
  } finally {
    await Promise.all([application.end(), plain.end()]);
  }
}

function figure(name: string, value: number, limit: number, ratio: number): Figure {
  return { name, unit: 'ms', value, limit, ratio, ok: value <= limit };
}

/** A channel of all members with so many messages, all of them read. */
function fill(backend: Backend, name: string, count: number): ChannelRecord {
  const { store } = backend;
  const example = channels(store).find((channel) => channel.name === 'general')!;
  const channel = channels(store).add({ ...example, name, podKeys: [] });
  const members = channelMembers(store).filter(({ channelId }) => channelId === example.id);
  const people = members.map(({ userId }) => users(store).get(userId)!);
  let lastReadId = 0n;
  for (let index = 0; index < count; index++) {
    const createdAt = new Date(Date.now() - (count - index) * 60_000).toISOString();
    const source = `${index}: ${TEXTS[index % TEXTS.length]}`;
    const user = people[Math.floor(index / 3) % people.length]!;
    lastReadId = addMessage(backend, channel, { user }, { source, createdAt }).id;
  }
  for (const member of members) {
    channelMembers(store).add({ ...member, channelId: channel.id, isPinned: false, lastReadId });
  }
  return channel;
}

/** In the page itself, so that the way there and back doesn't count. */
function timeToOpen(page: Page, name: string): Promise<number> {
  return page.evaluate(async (wanted) => {
    // Work that the former opening has left must not count for this one.
    await new Promise((resolve) => setTimeout(resolve, 700));
    const row = [...document.querySelectorAll<HTMLElement>('button[data-channel]')].find((button) =>
      button.textContent?.includes(wanted),
    );
    const start = performance.now();
    row?.click();
    // A task behind a frame's callbacks runs once the frame is painted.
    do await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
    while (!document.querySelector(`section[aria-label="${wanted}"] article`));
    return performance.now() - start;
  }, name);
}

/** Scrolls up until nothing older comes. */
function loadAll(page: Page): Promise<void> {
  return page.evaluate(async (wanted) => {
    const list = document.querySelector('section[aria-label="long"]')!;
    while (document.querySelectorAll('[data-message]').length < wanted) {
      list.scrollTop = -list.scrollHeight;
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
    list.scrollTop = 0;
    await new Promise((resolve) => setTimeout(resolve, 1000));
  }, MESSAGES);
}

/** Runs inside of any page, which gets its source text: it can use nothing outside itself. */
async function typingTimes(count: number): Promise<number[]> {
  const times: number[] = [];
  for (let press = 0; press < count; press++) {
    // At any moment between two frames, like a real key.
    await new Promise((resolve) => setTimeout(resolve, 60 + Math.random() * 60));
    const start = performance.now();
    document.execCommand('insertText', false, 'a');
    await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
    times.push(performance.now() - start);
  }
  return times;
}
