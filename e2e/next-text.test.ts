// Users type on without looking after whatever they have done with the mouse. Their text arrives whole in one place, or it does
// nothing: it presses no button, and runs in no other pod.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

/**
 * The cases run in order in one window, and many start where the last one ended: 'cancels the
 * split' closes the dialog that 'splits a pane' opened, and folding a list returns to 'Scratch'
 * because the first case opened it.
 */
let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication({ service: { agentPaceMs: 20 } });
  page = await application.window();
  await page.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(page);
  // Puts a recorder into the page. `arrived` holds, for each place, the keys that came to it, and
  // `whereTextGoes` reads it. A reload would remove it, so the first one comes only after the last
  // case.
  await page.evaluate(() => {
    // A field in a pane goes by the pane's heading, so that it is told apart from the same field
    // in another pane. Others go by their label, or else by their placeholder.
    const nameOf = (field: Element) =>
      field.closest('[data-pane]')?.querySelector('h2')?.textContent ??
      field.getAttribute('aria-label') ??
      field.getAttribute('placeholder') ??
      '';
    const arrived: Record<string, string> = {};
    const add = (place: string, text: string) => {
      arrived[place] = (arrived[place] ?? '') + text;
    };
    // What the application drops gets no further than the window.
    const follow = ({ key, target }: KeyboardEvent) => {
      // Keys that land on anything but a text field aren't counted here. If one presses a button,
      // the click listener below notes it.
      if (target instanceof Element && target.matches('input, textarea')) add(nameOf(target), key);
    };
    // The capture phase goes from the window down to the document and then to the field. So this
    // sees a key before the field's own handlers, but after a handler on the window that may have
    // stopped it.
    document.addEventListener('keydown', follow, { capture: true });
    document.addEventListener(
      'click',
      ({ detail, target }) => {
        // A click made by the keyboard has a `detail` of 0, one made by the mouse at least 1. This
        // is how a Space or Enter that presses a focused button gives itself away.
        if (detail === 0 && target instanceof Element) add('pressed', target.textContent);
      },
      { capture: true },
    );
    Object.assign(window, { arrived });
  });
});
afterAll(() => application?.end());

/**
 * Space and Enter are in it because they are the keys that press a focused button. The recorder
 * adds up `key` values, so the whole text reads 'fix itEnter'.
 */
const TEXT = ['f', 'i', 'x', ' ', 'i', 't', 'Enter'];
/** Types a text at once, and tells which part of it arrived where. */
async function whereTextGoes(): Promise<Record<string, string>> {
  await page.evaluate(() => {
    const { arrived } = window as unknown as { arrived: Record<string, string> };
    // Emptied, not replaced: the listeners hold on to this very object and would go on writing
    // into the old one.
    for (const place of Object.keys(arrived)) delete arrived[place];
  });
  // Nothing waits for the focus before the first key, so the text sets out while the application
  // may still be moving it.
  for (const key of TEXT) await page.keyboard.press(key === ' ' ? 'Space' : key);
  return page.evaluate(() => ({ ...(window as unknown as { arrived: Record<string, string> }).arrived }));
}

const click = (name: string | RegExp, within: Pick<Page, 'getByRole'> = page) =>
  within.getByRole('button', { name }).first().click();
const pane = (name: string) =>
  page.locator('[data-pane]').filter({ has: page.getByRole('heading', { name }) });
const dialog = () => page.getByRole('dialog');
const side = () => page.getByRole('complementary');
const area = (name: string) => page.getByRole('link', { name }).first().click();
const write = (name: string) => pane(name).getByRole('textbox').click();
/**
 * Waits until the menu has gone, so that the text is typed after the choice and not into the menu.
 */
const chooseFrom = async (menu: () => Promise<void>, item: string | RegExp) => {
  await menu();
  await page.getByRole('menuitem', { name: item }).click();
  await page.getByRole('menu').waitFor({ state: 'detached' });
};
/** As links in other areas do. */
async function openPod(name: string): Promise<void> {
  const pods = application.service.backend.store.collection<{ id: bigint; podKey: string; alias?: string }>(
    'pods',
  );
  const { podKey } = pods.find(({ alias }) => alias === name)!;
  // Leaves the workspace first, so that the pod is really opened from another area, by its address
  // alone.
  await area('Loops');
  await page.getByRole('heading', { name: 'Nightly review' }).waitFor();
  await page.evaluate((key) => {
    window.location.hash = `#/harbor-labs/workspace?pod=${key}`;
  }, podKey);
  await page.locator('[data-pane][aria-current=true]').filter({ hasText: name }).waitFor();
  // A pane can be the current one before the focus has reached it; this waits for the focus too.
  await page.waitForFunction(() => document.activeElement?.closest('[data-pane]'));
}

/** The first pane of its kind waits for its code; what is typed meanwhile arrives without key events. */
const openFromSide = async (name: string) => {
  await click(name, side());
  await pane(name).locator('textarea:focus').waitFor();
};

const nothing = undefined;
/** What the user does, and where the next text arrives. */
const cases: readonly [string, () => Promise<unknown>, string | undefined][] = [
  ['opens a pod', () => openFromSide('Scratch'), 'Scratch'],
  ['folds a list in the sidebar', () => click(/^Runners/), 'Scratch'],
  [
    'chooses which pods the sidebar lists',
    async () => {
      // Both are clicked, so the list changes at least once whichever was chosen before, and ends
      // at 'Mine'.
      for (const name of ['Org', 'Mine']) await side().getByRole('radio', { name }).click();
    },
    'Scratch',
  ],
  ['chooses a tab of the bottom panel', () => click('Activity'), 'Scratch'],
  ['cancels a new pod', () => click('New Pod').then(() => click('Cancel', dialog())), 'Scratch'],
  [
    'leaves the menu of a row in the sidebar',
    async () => {
      await side().getByRole('button', { name: 'Scratch' }).first().click({ button: 'right' });
      // A menu that is closed while it still appears stays until it would have appeared. No user is that fast.
      await page
        .getByRole('menu')
        .evaluate((menu) => Promise.all(menu.getAnimations().map((animation) => animation.finished)));
      await page.keyboard.press('Escape');
    },
    'Scratch',
  ],
  ['splits a pane', () => click('Split Right', pane('Scratch')), nothing],
  ['cancels the split', () => click('Cancel', dialog()), 'Scratch'],
  ['opens an agent', () => openFromSide('Refund bug'), 'Refund bug'],
  ['unfolds the work of an agent', () => click('ListFiles', pane('Refund bug')), 'Refund bug'],
  [
    'chooses what an agent may do',
    () => chooseFrom(() => click(/^Permission mode/, pane('Refund bug')), /^Default/),
    'Refund bug',
  ],
  [
    'unfolds a channel while they write to an agent',
    async () => {
      await click('Channels');
      await click(/fares-api/);
      await page.locator('[data-message-field]').waitFor();
      // The focus is in the agent's field when the channel is folded and unfolded. The message
      // field that comes back must not take it.
      await write('Refund bug');
      await click('Collapse panel');
      await click('Expand panel');
    },
    'Refund bug',
  ],
  [
    'uses a button of an agent after writing in a channel',
    async () => {
      // Puts the focus into the channel, so that the click in the pane has to bring it back to the
      // agent.
      await page.locator('[data-message-field]').click();
      await click('ListFiles', pane('Refund bug'));
    },
    'Refund bug',
  ],
  ['opens a pod from elsewhere', () => openPod('Seat map'), 'Seat map'],
  [
    'opens one from elsewhere that has a pane',
    () => write('Refund bug').then(() => openPod('Scratch')),
    'Scratch',
  ],
  [
    'chooses the status of a ticket',
    async () => {
      await area('Tickets');
      await page.getByRole('main').getByText('WEB-24').click();
      // The button bears the current status, whichever that is. The pattern covers the full name,
      // so longer names that contain one of these words don't match.
      await chooseFrom(
        () => click(/^(Backlog|To Do|In Progress|In Review|Done)$/, page.getByRole('main')),
        'In Review',
      );
    },
    nothing,
  ],
  [
    'cancels a new loop',
    () =>
      area('Loops')
        .then(() => click('Create Loop'))
        .then(() => click('Cancel', dialog())),
    nothing,
  ],
  [
    'deletes a page',
    async () => {
      await area('Blocks');
      await click('Add pages');
      await side().getByRole('button', { name: 'Untitled' }).click({ button: 'right' });
      // Asked for without a name, which works as long as the menu has one entry; with more,
      // Playwright refuses to click.
      await page.getByRole('menuitem').click();
      await click('Delete', page.getByRole('alertdialog'));
      await page.getByRole('alertdialog').waitFor({ state: 'detached' });
    },
    nothing,
  ],
  ['creates a loop', () => area('Loops').then(() => click('Create Loop')), 'daily-code-review'],
];

it.each(cases)('takes the next text to its place when the user %s', async (_action, act, place) => {
  await act();
  // Exactly one place may have got the text, and all of it. Had 'fi' gone to one pane and the rest
  // to another, there would be two entries; a pressed button would add 'pressed'. Where nothing is
  // expected, the record has to be empty.
  expect(await whereTextGoes()).toEqual(place === undefined ? {} : { [place]: 'fix itEnter' });
});

it('carries a text over to the channel that is just being created', async () => {
  const { failures, store } = application.service.backend;
  // Holds the creation back for 300 ms, so that there is time to type before the channel and its
  // field exist.
  failures.add({ path: 'CreateChannel', failure: { kind: 'delay', ms: 300 } });
  // Closes the dialog of the last case.
  await page.reload();
  await area('Channels');
  await click('New Channel');
  await dialog().locator('input:focus').waitFor();
  await page.keyboard.type('pier');
  await page.keyboard.press('Enter');
  const field = page.getByRole('textbox', { name: 'Message #pier' });
  // With no such field yet, `evaluateAll` passes an empty list and the answer is false at once; a
  // method that waits for the element would stop the typing.
  const hasFocus = () => field.evaluateAll(([box]) => box !== undefined && box === document.activeElement);
  let text = '';
  do {
    // The letters repeat in a fixed order, 'j' at index 9 being followed by 'a' at index 10, so a
    // lost or swapped letter shows in the comparison.
    const letter = 'abcdefghij'[text.length % 10]!;
    await page.keyboard.press(letter);
    text += letter;
  } while (!(await hasFocus()));
  // Sent only once the field has the focus. The message then has to hold the letters typed before
  // that as well.
  await page.keyboard.press('Enter');
  const messages = store.collection<{ id: bigint; body: string }>('channel_messages');
  await expect.poll(() => messages.all().at(-1)?.body).toBe(text);
});

it('takes the beginning of a prompt over to the form that is still loading', async () => {
  const { failures } = application.service.backend;
  await area('Workspace');
  await click('New Pod', side());
  await dialog().getByRole('combobox').first().click();
  await page.getByRole('option', { name: 'Claude Code' }).click();
  await click('Create Pod', dialog());
  await dialog().waitFor({ state: 'detached' });
  await page.evaluate(() => navigator.clipboard.writeText('the\nfares'));
  // Added only now, so that the first pod is created without delay. In the second dialog the test
  // chooses no agent and expects the prompt field to come by itself.
  failures.add({ path: 'ListRunners', failure: { kind: 'delay', ms: 300 } });
  await click('New Pod', side());
  // Typed and pasted without waiting for the field. 'fix ', the clipboard's 'the\nfares' and the '
  // now' typed after the field has appeared have to join in this order, with the line break kept.
  await page.keyboard.type('fix ');
  await page.keyboard.press('ControlOrMeta+v');
  const prompt = dialog().getByRole('textbox', { name: 'Initial Prompt' });
  await prompt.waitFor();
  await page.keyboard.type(' now');
  await expect.poll(() => prompt.inputValue()).toBe('fix the\nfares now');
});
