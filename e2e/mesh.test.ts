// The mesh: pods on their runners, what can be done with them there, and the canvas as the user has arranged it.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { runners } from '../tools/local-service/src/records/runners.ts';
import { setRunnerPresence } from '../tools/local-service/src/runners/machines.ts';
import { type Application, startApplication } from './harness/application.ts';

let application: Application;
let page: Page;

beforeAll(async () => {
  application = await startApplication();
  page = await application.window();
  await application.signIn(page);
  await page.getByRole('link', { name: 'Mesh' }).click();
});
afterAll(() => application?.end());

/**
 * React Flow puts the type of a node into its class name, so these two tell pods from runner
 * groups. `hasText` matches any part of the text, in either case.
 */
const pod = (name: string) => page.locator('.react-flow__node-pod', { hasText: name });
const runner = (name: string) => page.locator('.react-flow__node-runnerGroup', { hasText: name });
const menuItem = (name: string) => page.getByRole('menuitem', { name, exact: true });

it('follows what becomes of pods and runners, and leaves everything where the user put it', async () => {
  await pod('Scratch').waitFor();
  const before = (await runner('mira-laptop').boundingBox())!;
  // Takes hold of the group 100 pixels from its left edge and 10 above its bottom edge, then goes
  // 60 to the right and 100 down. The steps in between make it a drag and not a single jump.
  await page.mouse.move(before.x + 100, before.y + before.height - 10);
  await page.mouse.down();
  await page.mouse.move(before.x + 160, before.y + before.height + 90, { steps: 5 });
  await page.mouse.up();
  const placesOf = () =>
    Promise.all([runner('mira-laptop').boundingBox(), runner('harbor-build-01').boundingBox()]);
  const places = await placesOf();
  // Makes sure that the drag did something; if it hadn't, the comparison at the end would hold for
  // a group that never moved.
  expect(places[0]!.y).toBeGreaterThan(before.y + 50);

  const { backend } = application.service;
  // Changes the runner directly in the service. The page isn't touched, so it has to learn of it
  // by itself.
  setRunnerPresence(
    backend,
    runners(backend.store).find(({ nodeId }) => nodeId === 'mira-laptop')!,
    'offline',
  );
  await runner('mira-laptop').getByText('Offline').waitFor();
  // Compares position and size of both runners, so neither may shift or grow when one goes
  // offline.
  expect(await placesOf()).toEqual(places);
});

it('counts the pods that match', async () => {
  await page.getByRole('checkbox', { name: 'Running' }).click();
  await page.getByPlaceholder('Find pod / runner').fill('scratch');
  await page.getByText('1 matching').waitFor();
  // Clears the filters for the next test, which needs 'Seat map' on the canvas.
  await page.getByRole('button', { name: 'Reset filters' }).click();
});

it('renames a pod, opens it, and ends it', async () => {
  await pod('Seat map').click({ button: 'right' });
  await menuItem('Rename').click();
  // Goes to whatever has the focus, so 'Rename' has to put it into the field.
  await page.keyboard.type('Deck plan');
  await page.keyboard.press('Enter');
  await pod('Deck plan').click({ button: 'right' });
  await menuItem('Open Terminal').click();
  await page.locator('.xterm, [data-agent-panel]').first().waitFor();
  // Another pod has the keys when it is opened once more.
  await page.getByRole('complementary').getByRole('button', { name: 'Refund bug' }).click();
  await page.getByRole('link', { name: 'Mesh' }).click();
  await pod('Deck plan').click({ button: 'right' });
  await menuItem('Open Terminal').click();
  // The pane was open already, so it is not enough that it exists: it has to be the current one
  // again.
  await page.locator('[data-pane][aria-current="true"]', { hasText: 'Deck plan' }).waitFor();
  await page.getByRole('link', { name: 'Mesh' }).click();
  await pod('Deck plan').click({ button: 'right' });
  await menuItem('Terminate Pod').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Terminate' }).click();
  await pod('Deck plan').waitFor({ state: 'detached' });
});
