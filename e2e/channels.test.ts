// Two users in two applications talk: what one writes, mentions, corrects and deletes, the other sees at once.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

let miras: Application;
let jonas: Application;
let mira: Page;
let other: Page;

// The tests below run in order on these two windows, and later ones need what earlier ones left:
// the channel "harbour-plans", its first message, and the channel each user has open.
beforeAll(async () => {
  miras = await startApplication();
  // The second application gets the address of the first one's service, so both users work on the
  // same data. This is why miras has to be started first.
  jonas = await startApplication({ environment: { CORVANTILE_API_URL: miras.service.address } });
  mira = await miras.window();
  other = await jonas.window();
  await miras.signIn(mira);
  await jonas.signIn(other, 'jonas@harbor.example');
  for (const page of [mira, other]) {
    await page.waitForURL(/harbor-labs\/workspace$/);
    await page.getByRole('link', { name: 'Channels' }).click();
  }
});
// The optional calls cover a setup that failed before both applications were there. Jonas ends
// first because his application uses the service that belongs to miras.
afterAll(async () => {
  await jonas?.end();
  await miras?.end();
});

const channel = (page: Page, name: string) => page.locator('button[data-channel]', { hasText: name });
const message = (page: Page, text: string | RegExp) => page.getByRole('article').filter({ hasText: text });

/**
 * The button is looked for inside the message, but the menu item on the whole page. The text must
 * fit one message only, as Playwright refuses to act on a locator with several matches.
 */
async function choose(page: Page, text: string, action: string): Promise<void> {
  await message(page, text).hover();
  await message(page, text).getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: action }).click();
}

it('a private channel appears for its members', async () => {
  await mira.getByRole('button', { name: 'New Channel' }).click();
  await mira.getByLabel('Channel Name').fill('harbour-plans');
  await mira.getByRole('radio', { name: 'Private' }).check();
  await mira.getByRole('button', { name: 'Add Members' }).click();
  await mira.getByRole('option', { name: /Jonas/ }).click();
  // Escape closes just the list of members. The dialog has to survive it, since the next step
  // clicks inside it.
  await mira.keyboard.press('Escape');
  // The button that opened the dialog has the same name, so the search is limited to the dialog.
  await mira.getByRole('dialog').getByRole('button', { name: 'New Channel' }).click();
  await mira.getByRole('heading', { name: 'harbour-plans' }).waitFor();
  await channel(other, 'harbour-plans').waitFor();
});

it('a search finds a public channel that was just created', async () => {
  await mira.getByRole('button', { name: 'New Channel' }).click();
  await mira.getByLabel('Channel Name').fill('regatta');
  await mira.keyboard.press('Enter');
  await mira.getByRole('heading', { name: 'regatta' }).waitFor();
  await other.getByPlaceholder('Search channels...').fill('regatta');
  await channel(other, 'regatta').waitFor();
  // An empty search brings back the full list, in which the next test looks for "harbour-plans".
  await other.getByPlaceholder('Search channels...').fill('');
  // Creating "regatta" moved Mira there. The next test types without clicking a field, so the
  // right channel must be open by then.
  await channel(mira, 'harbour-plans').click();
});

it('a text with a mention arrives, counts as unread, and is read', async () => {
  await mira.keyboard.type('Look, @jon');
  await mira.getByRole('option', { name: /Jonas/ }).waitFor();
  await mira.keyboard.press('Tab');
  await mira.keyboard.type('**this** is ready');
  await mira.keyboard.press('Enter');
  // This has to come before the click below, because opening the channel is what makes the message
  // read.
  await channel(other, 'harbour-plans').getByLabel('1 unread').waitFor();

  await channel(other, 'harbour-plans').click();
  // The asterisks typed by Mira are formatting, so the text that arrives is without them.
  await message(other, 'Look, @jonas this is ready').waitFor();
  await other.getByRole('separator', { name: 'New messages below' }).waitFor();
  await choose(mira, 'Look, @jonas', 'Read by');
  await mira.getByRole('dialog').getByText('Jonas Lindqvist').waitFor();
  await mira.keyboard.press('Escape');
});

it('an answer, its correction and its end show on the other side', async () => {
  await other.keyboard.type('I see it');
  await other.keyboard.press('Enter');
  await message(mira, 'I see it').waitFor();
  await choose(other, 'I see it', 'Edit');
  await other.keyboard.type(' now');
  await other.keyboard.press('Enter');
  await message(mira, /I see it now.*edited/).waitFor();
  await choose(other, 'I see it now', 'Delete');
  await other.getByRole('button', { name: 'Delete', exact: true }).click();
  await message(mira, 'I see it now').waitFor({ state: 'detached' });
});

it('an agent that is spoken to answers in its channel', async () => {
  await channel(mira, 'fares-api').click();
  await mira.keyboard.type('@refund');
  await mira.getByRole('option', { name: /Refund bug/ }).waitFor();
  await mira.keyboard.press('Tab');
  await mira.keyboard.type('what do you have?');
  await mira.keyboard.press('Enter');
  // Both parts must be in one message. Mira's own question mentions the agent but lacks "files
  // here", so it can't pass for the answer.
  await message(mira, /Refund bug.*files here/).waitFor();
});

it('in a narrow window the rail covers the conversation only while the user wants it', async () => {
  await mira.setViewportSize({ width: 1120, height: 700 });
  const rail = mira.getByRole('main').getByRole('complementary');
  const more = mira.getByRole('main').locator('header').getByRole('button', { name: 'More' });
  const field = mira.getByRole('main').getByRole('textbox').last();
  await rail.waitFor({ state: 'detached' });
  await more.click();
  await rail.getByRole('button', { name: /^Channel Pods/ }).click();
  // The first Escape closes only what the button in the rail opened, and the second one takes the
  // rail away.
  await mira.keyboard.press('Escape');
  expect(await rail.isVisible()).toBe(true);
  await mira.keyboard.press('Escape');
  await rail.waitFor({ state: 'detached' });
  // Nothing is clicked before typing, so the text gets to the field only if closing the rail gave
  // the focus back.
  await mira.keyboard.type('typed on');
  await expect.poll(() => field.inputValue()).toBe('typed on');
  // The field is emptied so that the draft in the next test is exactly "not finished".
  await field.fill('');
  await mira.setViewportSize({ width: 1280, height: 800 });
  await rail.waitFor();
});

it('a draft is there again after a restart, and so is what was said last', async () => {
  await mira.keyboard.type('not finished');
  // The mark in the list shows that the draft has been noted. Quitting before that could lose the
  // last keys.
  await expect.poll(() => channel(mira, 'fares-api').innerText()).toContain('[Draft]');
  await miras.quit();
  await miras.open();
  // The old page ended with its process. The helpers take the page as an argument and so work with
  // the new one.
  mira = await miras.window();
  await mira.getByRole('link', { name: 'Channels' }).click();
  // Jonas's answer was deleted, so the last thing said in this channel is Mira's message again.
  await expect.poll(() => channel(mira, 'harbour-plans').innerText()).toContain('Mira Okafor: Look, @jonas');
  await channel(mira, 'fares-api').click();
  await expect
    .poll(() => mira.getByRole('textbox', { name: /Message #fares-api/ }).inputValue())
    .toBe('not finished');
});
