// A day with agents: one is watched, answered, interrupted and sent on; an autopilot drives a pod until a user steps
// in.

import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Application, startApplication } from './harness/application.ts';

let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication({ service: { agentPaceMs: 20 } });
  page = await application.window();
  await page.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(page);
});
afterAll(() => application?.end());

const openPod = (name: string) => page.getByRole('complementary').getByRole('button', { name }).click();
const button = (name: string | RegExp) => page.getByRole('main').getByRole('button', { name });
const conversation = () => page.getByLabel('Conversation');
const prompt = () => page.getByPlaceholder('Send instruction...');
const tell = async (text: string) => {
  await prompt().fill(text);
  await prompt().press('Enter');
};

it('shows what an agent has done, and lets it go on when it is allowed to', async () => {
  await openPod('Refund bug');
  await page.getByRole('region', { name: 'Plan' }).getByText('Look at the folder').waitFor();
  await expect.poll(() => prompt().evaluate((box) => box === document.activeElement)).toBe(true);
  await conversation().getByText('Find out why refunds').waitFor();
  await button('Approve').click();
  await conversation().getByText('wrote the task down').waitFor();
  await button('Send').waitFor();
  await conversation().getByRole('button', { name: /Write/ }).click();
  await conversation().getByText('characters written').waitFor();
});

it('answers the agent’s questions', async () => {
  await tell('ask me first');
  await button(/^Service/).click();
  await button('Speed').click();
  await button('Errors').click();
  await button('Submit').click();
  await conversation().getByText('Speed, Errors').waitFor();
});

it('takes an answer from any window', async () => {
  const other = await application.windowOpenedBy(() => page.keyboard.press('ControlOrMeta+n'));
  await other.getByRole('complementary').getByRole('button', { name: 'Refund bug' }).click();
  await other.getByLabel('Conversation').getByText('Speed, Errors').waitFor();
  await tell('ask me again');
  await button('Submit').waitFor();
  await other.getByRole('button', { name: 'Skip' }).click();
  await button('Submit').waitFor({ state: 'detached' });
  await conversation().getByText('Then I decide by myself').waitFor();
  await other.close();
});

it('asks in the terminal that a narrow window shows instead, and takes what is typed', async () => {
  await tell('ask me in between');
  await button('Submit').waitFor();
  await page.setViewportSize({ width: 700, height: 800 });
  await page.locator('.xterm').click();
  await page.keyboard.type('1\r');
  await page.keyboard.type('2, errors\r');
  await page.setViewportSize({ width: 1280, height: 800 });
  await conversation().getByText('Speed, Errors').nth(1).waitFor();
  await button('Submit').waitFor({ state: 'detached' });
});

it('shows a question with its answers, and the whole prompt, in a pane of a quarter of a small window', async () => {
  await page.setViewportSize({ width: 900, height: 330 });
  await tell('write it down');
  await button('Deny').waitFor();
  const bottomOf = async (part: Locator) => {
    const { y, height } = (await part.boundingBox())!;
    return y + height;
  };
  expect(await bottomOf(button('Deny'))).toBeLessThan((await prompt().boundingBox())!.y);
  expect(await bottomOf(prompt())).toBeLessThan(await bottomOf(page.locator('[data-pane]')));
  await button('Deny').click();
  await page.setViewportSize({ width: 1280, height: 800 });
  await button('Send').waitFor();
});

it('lets a long command be read to its end beside its answers, however low the pane is', async () => {
  await tell(`run \`${'echo one more step; '.repeat(20)}echo done\``);
  const command = page.getByRole('main').getByRole('alert').getByText('echo done');
  /** What the user sees where the command ends, and where it is denied. */
  const seen = () =>
    command.evaluate((text) => {
      const end = document.createRange();
      end.setStart(text.lastChild!, text.textContent!.length - 1);
      end.setEnd(text.lastChild!, text.textContent!.length);
      const deny = text.closest('section')!.querySelector('button:last-of-type')!;
      return [end, deny].map((part) => {
        const { x, y, width, height } = part.getBoundingClientRect();
        return document.elementFromPoint(x + width / 2, y + height / 2)?.closest('p, button')?.tagName;
      });
    });
  for (const height of [330, 240, 175]) {
    await page.setViewportSize({ width: 900, height });
    await command.hover({ position: { x: 5, y: 5 } });
    await page.mouse.wheel(0, 2000);
    await expect.poll(seen, { message: `${height} pixels` }).toEqual(['P', 'BUTTON']);
  }
  await button('Deny').click();
  await page.setViewportSize({ width: 1280, height: 800 });
  await button('Send').waitFor();
});

it('changes what the agent may do unasked', async () => {
  await button('Permission mode: Default').click();
  await page.getByRole('menuitem', { name: 'Bypass' }).click();
  await button('Permission mode: Bypass').waitFor();
  await tell('run `echo unasked`');
  await conversation().getByText('It printed 1 line.').waitFor();
});

it('interrupts the agent and sends it on', async () => {
  await tell('a long answer');
  await conversation().getByText('A longer answer arrives').first().waitFor();
  await button('Cancel').click();
  await button('Send').waitFor();
  await tell('fail once');
  await conversation().getByText('A tool failed').waitFor();
});

it('keeps the prompt while the relay is away', async () => {
  const { failures, relay } = application.service.backend;
  failures.add({ path: '/browser/relay', failure: { kind: 'drop' } });
  relay.cut();
  await page.getByRole('status', { name: 'Disconnected' }).waitFor();
  await tell('run `echo kept`');
  await page.getByRole('alert').getByText('Not connected').waitFor();
  expect(await prompt().inputValue()).toBe('run `echo kept`');

  failures.clear();
  await expect
    .poll(async () => {
      await prompt().press('Enter');
      return prompt().inputValue();
    })
    .toBe('');
  await conversation().getByText('kept', { exact: true }).waitFor();
});

it('hands a pod to an autopilot, takes it over, hands it back and stops it', async () => {
  await openPod('Seat map');
  await button('Start Autopilot Mode').click();
  await page.getByLabel('Task Description').fill('Get stuck on the seats');
  await page.getByRole('dialog').getByRole('button', { name: 'Start Autopilot' }).click();
  const bar = page.getByRole('region', { name: 'Autopilot' });
  await bar.getByText('1/10').waitFor();
  await bar.getByRole('button', { name: 'Takeover Control' }).click();
  await button('Handback to Autopilot').first().click();

  // It finds nothing to do and asks; its thoughts open by themselves.
  await page.getByText('Circuit Breaker Triggered').waitFor();
  await page.getByRole('tabpanel').getByText('Help Needed').waitFor();
  await button('One more').click();
  await button('Continue Execution').click();
  await bar.getByText('/16').waitFor();
  await button('Stop Task').click();
  await page.getByText('No active Autopilot for this Pod').waitFor();
  await button('Start Autopilot Mode').waitFor();
});
