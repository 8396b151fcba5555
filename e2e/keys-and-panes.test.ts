// Keys go where the user expects: to the pane that they chose, never to one that has only taken its place.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { runners } from '../tools/local-service/src/records/runners.ts';
import { type Application, startApplication } from './harness/application.ts';

let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication({ service: { agentPaceMs: 20 } });
  const { store } = application.service.backend;
  // The runners handed over repeat the first one found, under the names `berth-1` to `berth-200`.
  // The last test needs a list this long, and they are added before signing in, so that the window
  // finds them when it loads.
  const example = runners(store).find(() => true)!;
  for (let number = 1; number <= 200; number++) runners(store).add({ ...example, nodeId: `berth-${number}` });
  page = await application.window();
  await page.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(page);
});
afterAll(() => application?.end());

/**
 * Matches any pane that contains the text, not just one with that title, so the name must not turn
 * up inside another pane.
 */
const pane = (name: string) => page.locator('[data-pane]').filter({ hasText: name });
const openPod = (name: string) => page.getByRole('complementary').getByRole('button', { name }).click();
const screen = (name: string) => pane(name).locator('.xterm-rows').textContent();
/** The pane and the control that the next key reaches. */
const focused = () =>
  page.evaluate(() => {
    const element = document.activeElement;
    const title = element?.closest('[data-pane]')?.querySelector('h2')?.textContent;
    // Gives, for example, `Scratch: Terminal input`. Focus outside every pane, as on the page's
    // body, gives `none`.
    return title ? `${title}: ${element?.getAttribute('aria-label')}` : 'none';
  });
/**
 * Looks the key up by the pod's exact alias in the service's own records, and throws if there is
 * no such pod.
 */
const podKey = (name: string): string => {
  const pods = application.service.backend.store.collection<{ id: bigint; podKey: string; alias?: string }>(
    'pods',
  );
  return pods.find(({ alias }) => alias === name)!.podKey;
};

it('opens only the dialog by the key for a new pod', async () => {
  await page.getByRole('heading', { name: 'Spawn your first Pod' }).waitFor();
  await page.keyboard.press('ControlOrMeta+n');
  await page.getByRole('dialog').getByRole('combobox').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // The same keys open a further window when pressed in the search field, which `openAnother`
  // relies on; here they must not do both.
  expect(application.windows()).toHaveLength(1);
});

it('types nothing into the next pane when a pod ends while the user types', async () => {
  await openPod('Scratch');
  await expect.poll(focused).toBe('Scratch: Terminal input');
  await openPod('Seat map');
  await expect.poll(focused).toBe('Seat map: Terminal input');
  // No Enter follows, so the command is still unfinished when its pod ends.
  await page.keyboard.type('echo half');
  // The pod is ended at the service, so its pane goes without the user having done anything in the
  // window.
  application.service.backend.pods.end(podKey('Seat map'), 'terminated');
  // Typing goes on only once the pane is gone; earlier keys could still land in the old terminal
  // and prove nothing.
  await pane('Seat map').waitFor({ state: 'detached' });
  await page.keyboard.type('of-a-command');
  // Being the current pane and having the focus are separate: Scratch moves up to be current, yet
  // gets no keys until the user chooses it.
  expect(await pane('Scratch').getAttribute('aria-current')).toBe('true');
  expect(await focused()).toBe('none');
  expect(await screen('Scratch')).not.toContain('of-a-command');
  // Choosing the pod gives its terminal the keys again. The tests below start from this focus, so
  // their order matters.
  await openPod('Scratch');
  await expect.poll(focused).toBe('Scratch: Terminal input');
});

it('leads out of a terminal and back by one key, and on by Tab', async () => {
  await page.keyboard.press('ControlOrMeta+Shift+H');
  expect(await focused()).toBe('Scratch: Sync terminal size');
  // Tab is pressed until the focus has left the panes. After ten presses without success the
  // expectation fails, so a terminal that traps the focus ends the test instead of looping on.
  for (let presses = 0; (await focused()) !== 'none'; presses++) {
    expect(presses).toBeLessThan(10);
    await page.keyboard.press('Tab');
  }
  await page.keyboard.press('ControlOrMeta+Shift+H');
  expect(await focused()).toBe('Scratch: Terminal input');
});

it('goes on in the terminal while panels are folded with the mouse', async () => {
  // The order matters: each fold makes the button for its reverse appear, and both panels end as
  // they began.
  for (const name of ['Collapse sidebar', 'Expand sidebar', 'Expand panel', 'Collapse panel']) {
    await page.getByRole('button', { name }).click();
    // The button goes once the panel has changed, so the focus is read after the change, not
    // before it.
    await page.getByRole('button', { name }).waitFor({ state: 'detached' });
    // The name is compared along with the focus only so that a failure tells which button caused
    // it.
    expect([name, await focused()]).toEqual([name, 'Scratch: Terminal input']);
  }
});

it('goes on in the terminal after its header was used', async () => {
  await pane('Scratch').getByRole('button', { name: 'Split Right' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await expect.poll(focused).toBe('Scratch: Terminal input');
  const popOut = await application.windowOpenedBy(() =>
    pane('Scratch').getByRole('button', { name: 'Popout' }).click(),
  );
  await popOut.close();
  expect(await focused()).toBe('Scratch: Terminal input');
});

it('shows the pane that gets the keys, whatever was maximized', async () => {
  // A maximized pane is recognised by its computed style: it lies over the page with a fixed
  // position.
  const covers = () => pane('Scratch').evaluate((element) => getComputedStyle(element).position === 'fixed');
  await pane('Scratch').getByRole('button', { name: 'Maximize' }).click();
  expect([await covers(), await focused()]).toEqual([true, 'Scratch: Terminal input']);
  await page.keyboard.press('ControlOrMeta+Shift+H');
  await page.keyboard.press('ControlOrMeta+k');
  // No field is looked up or clicked here: the shortcut itself has to put the focus where the
  // pod's key can be typed.
  await page.keyboard.type(podKey('Refund bug'));
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('Refund bug: Send instruction...');
  // Scratch is still open, but it must no longer lie over the pane that now has the focus.
  expect(await covers()).toBe(false);
});

it('goes on in the prompt after an answer', async () => {
  await pane('Refund bug').getByRole('button', { name: 'Approve' }).click();
  await expect.poll(focused).toBe('Refund bug: Send instruction...');
});

it('goes on in the active pane after another was closed with the mouse', async () => {
  // Refund bug has been the active pane since the tests above, so this closes one that is not
  // active. The click still takes the focus away for a moment, hence the polling.
  await pane('Scratch').getByRole('button', { name: 'Close' }).click();
  await pane('Scratch').waitFor({ state: 'detached' });
  await expect.poll(focused).toBe('Refund bug: Send instruction...');
});

it('goes to both ends of a list of which only a part is drawn', async () => {
  await page.getByRole('link', { name: 'Infra' }).click();
  // Gives a function for `expect.poll` to call repeatedly, since the focus and the scrolling may
  // settle only after the key press.
  const inView = (name: string) => () =>
    page.evaluate((text) => {
      const row = document.activeElement!;
      const { top, bottom } = row.getBoundingClientRect();
      const view = row.closest('.overflow-y-auto')?.getBoundingClientRect();
      // One pixel of tolerance allows for rounding: in a view from 100 to 500, a row that ends at
      // 500.6 counts as visible, one that ends at 502 doesn't. Without a scrolling ancestor the
      // result is undefined, and the polling goes on.
      return row.textContent.includes(text) && view && top >= view.top - 1 && bottom <= view.bottom + 1;
    }, name);
  // The name also matches `berth-50` to `berth-59`, so the first match is taken.
  await page.getByRole('complementary').getByRole('button', { name: 'berth-5' }).first().focus();
  await page.keyboard.press('End');
  await expect.poll(inView('berth-200')).toBe(true);
  await page.keyboard.press('PageUp');
  await page.keyboard.press('Home');
  await expect.poll(inView('harbor-build-01')).toBe(true);
});
