// `channel list`: from a click on Channels until one of 300 channels answers the next click, against the same with 30.
// The window has only just begun, so that it has no channel's newest message yet.

import type { Page } from 'playwright-core';
import { startApplication } from '../e2e/harness/application.ts';
import type { Backend } from '../tools/local-service/src/backend.ts';
import { addMessage } from '../tools/local-service/src/channels/messages.ts';
import { organizations, users } from '../tools/local-service/src/records/accounts.ts';
import { channelMembers, channels } from '../tools/local-service/src/records/channels.ts';
import { type Figure, median } from './figure.ts';

/**
 * Fills two organizations of one application with channels, then times the same two clicks in each
 * by turns. Every timing starts from a reloaded window, and its clock runs inside the page, so the
 * calls that drive the browser are not counted. The limit is a multiple of the smaller
 * organization's median, so it moves with the speed of the machine.
 */
const MANY = { org: 'harbor-labs', channels: 300 };
const FEW = { org: 'paper-boats', channels: 30 };
const ROUNDS = 5;
const AT_MOST = 2;
const PATIENCE_MS = 30_000;

export async function measure(): Promise<Figure[]> {
  const application = await startApplication({ host: 'bundle' });
  try {
    for (const { org, channels } of [MANY, FEW]) fill(application.service.backend, org, channels);
    const page = await application.window();
    await page.setViewportSize({ width: 1280, height: 800 });
    await application.signIn(page);
    // The hash is set by hand next, so the route that follows the sign-in has to be there first.
    await page.waitForURL(/workspace$/);
    const many: number[] = [];
    const few: number[] = [];
    // Alternately, so that other load on the machine affects them alike.
    for (let round = 0; round < ROUNDS; round++) {
      few.push(await timeToAnswer(page, FEW.org));
      many.push(await timeToAnswer(page, MANY.org));
    }
    const reference = median(few);
    const value = median(many);
    // With a reference of 120 ms the limit is 240 ms, and a median of 180 ms passes with a ratio
    // of 1.5.
    const limit = reference * AT_MOST;
    return [{ name: 'channel list', unit: 'ms', value, limit, ratio: value / reference, ok: value <= limit }];
  } finally {
    await application.end();
  }
}

/** Channels of all members, each with a message. */
function fill(backend: Backend, slug: string, count: number): void {
  const { store } = backend;
  const org = organizations(store).find((candidate) => candidate.slug === slug)!;
  // The general channel serves as the pattern: its fields and its memberships are copied to each
  // new channel.
  const example = channels(store).find(({ orgId, name }) => orgId === org.id && name === 'general')!;
  const members = channelMembers(store).filter(({ channelId }) => channelId === example.id);
  const user = users(store).get(members[0]!.userId)!;
  for (let number = 1; number <= count; number++) {
    // The ending closes the number, so that digits after the name in a row's text cannot run into
    // it when timeToAnswer reads the name back.
    const channel = channels(store).add({ ...example, name: `quay-${number}-east`, podKeys: [] });
    // Ten minutes apart, so that no two messages share a time: channel 1 is ten minutes old,
    // channel 300 fifty hours.
    const createdAt = new Date(Date.now() - number * 600_000).toISOString();
    const source = `Berth ${number} is free until the evening tide.`;
    const { id: lastReadId } = addMessage(backend, channel, { user }, { source, createdAt });
    for (const member of members) {
      // The message just added is the last one read, so it is not left unread for these members.
      channelMembers(store).add({ ...member, channelId: channel.id, isPinned: false, lastReadId });
    }
  }
}

async function timeToAnswer(page: Page, org: string): Promise<number> {
  await page.evaluate((slug) => {
    window.location.hash = `#/${slug}/workspace`;
  }, org);
  // A new hash alone would keep the document and what it has loaded; the reload drops what the
  // page holds in memory.
  await page.reload();
  await page.getByRole('link', { name: 'Channels' }).waitFor();
  return page.evaluate(async (patienceMs) => {
    // Work that the start has left must not count for the list.
    await new Promise((resolve) => setTimeout(resolve, 1500));
    const start = performance.now();
    // Tries find after each painted frame until it gives something. The patience counts from the
    // first click, so both waits share the 30 seconds, and running out of it makes the whole
    // measurement fail.
    const until = async <Found>(what: string, find: () => Found | null | undefined) => {
      for (;;) {
        // A task behind a frame's callbacks runs once the frame is painted.
        await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
        const found = find();
        if (found) return found;
        if (performance.now() - start > patienceMs) throw new Error(`There was never ${what}.`);
      }
    };
    // If the link were missing, nothing would be thrown here; the wait for a row would run out
    // instead.
    document.querySelector<HTMLElement>('nav a[href$="/channels"]')?.click();
    const row = await until('a row', () =>
      [...document.querySelectorAll<HTMLElement>('button[data-channel]')].find((button) =>
        button.textContent?.includes('quay-'),
      ),
    );
    // Which channel comes first depends on the list, so its name is taken from the row and used to
    // find the section that opens.
    const name = /quay-\d+-east/.exec(row.textContent)?.[0];
    row.click();
    // Waits for an article within the section, since the section alone would not show that the
    // channel's content has come.
    await until('an open channel', () => document.querySelector(`section[aria-label="${name}"] article`));
    return performance.now() - start;
  }, PATIENCE_MS);
}
