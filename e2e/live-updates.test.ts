// What reaches a window by itself: notifications, what was missed while the connection was down, and nothing of the
// organisation that was left.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { join, leave } from '../tools/local-service/src/accounts/membership.ts';
import { organizations, users } from '../tools/local-service/src/records/accounts.ts';
import { type Application, startApplication } from './harness/application.ts';

let application: Application;
let page: Page;
/**
 * Names of the calls that the service has logged, in order. A line that ends in `ListPods 200 12
 * ms` is kept as `ListPods`, one of another form as a whole. Tests empty it through `length`,
 * because the log callback goes on pushing into this same array.
 */
const requests: string[] = [];

beforeAll(async () => {
  application = await startApplication({
    service: { log: (line) => requests.push(/(\w+) \d+ \d+ ms$/.exec(line)?.[1] ?? line) },
  });
  page = await application.window();
  await page.setViewportSize({ width: 1280, height: 800 });
  await application.signIn(page);
  await page.getByText('Refund bug').waitFor();
});
afterAll(() => application?.end());

/**
 * The route without its `#`: `#/harbor-labs/tickets` gives `/harbor-labs/tickets`.
 */
const route = () => new URL(page.url()).hash.slice(1);

async function notify(fields: { title: string; channels: Record<string, boolean> }): Promise<void> {
  // The window is asked which organisation it is in, so the notification is published where this
  // window listens. The answer is JSON text, and its id becomes the bigint that `publish` is
  // given.
  const organization = (await page.evaluate(() =>
    window.desktopApi?.invoke('authGetCurrentOrgJson'),
  )) as string;
  const notification = { body: 'It waits for an answer', link: '/tickets', priority: 'high', ...fields };
  application.service.backend.events.publish(
    BigInt(JSON.parse(organization).id),
    'notification',
    notification,
  );
}

it('a notification is a notice in a window that is seen, else one of the system; both lead somewhere', async () => {
  await page.evaluate(() => {
    const shown: Notification[] = [];
    // The subclass needs the real class, so it is kept before its name is replaced. Notifications
    // are still shown, and are recorded besides.
    const System = window.Notification;
    window.Notification = class extends System {
      constructor(title: string, options?: NotificationOptions) {
        super(title, options);
        shown.push(this);
      }
    };
    // Each `evaluate` runs in a scope of its own, so the list is put on `window` for the later
    // ones. A reload would lose it.
    Object.assign(window, { shown });
  });
  // Only the titles are returned, because a `Notification` object can't be carried over to the
  // test.
  const systemTitles = () =>
    page.evaluate(() => (window as unknown as { shown: Notification[] }).shown.map(({ title }) => title));

  await notify({ title: 'Seen', channels: { toast: true, browser: true } });
  await page.getByText('Seen').waitFor();
  await page.getByRole('button', { name: '→' }).click();
  await expect.poll(route).toBe('/harbor-labs/tickets');
  // Both channels were allowed, so it is the visible window alone that keeps the system's
  // notification away.
  expect(await systemTitles()).toEqual([]);

  // An own property hides the one that `document` inherits. It is configurable so that deleting it
  // below brings the real state back.
  await page.evaluate(() =>
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true }),
  );
  await notify({ title: 'Unseen', channels: { toast: true, browser: true } });
  await expect.poll(systemTitles).toEqual(['Unseen']);
  expect(await page.getByText('Unseen').count()).toBe(0);
  await page.evaluate(() => {
    Reflect.deleteProperty(document, 'visibilityState');
    // The route is still on the tickets from the first notice. Without leaving it, the check after
    // the click would hold whether or not the click did anything.
    window.location.hash = '#/harbor-labs/workspace';
    (window as unknown as { shown: Notification[] }).shown[0]!.dispatchEvent(new Event('click'));
  });
  await expect.poll(route).toBe('/harbor-labs/tickets');
  await page.evaluate(() => {
    window.location.hash = '#/harbor-labs/workspace';
  });
});

it('a lost connection is mentioned when it stays away, and what was missed comes in its order', async () => {
  const { events, failures } = application.service.backend;
  const reminder = page.getByRole('button', { name: /Live updates disconnected/ });
  // The failure has to be in place before the connections are cut, or the window could reconnect
  // at once and never show the reminder.
  failures.add({ path: '/api/v1/events', failure: { kind: 'drop' } });
  events.cutAll();
  await reminder.waitFor();
  // Forgets the calls of the first load, so that the places below belong to the catching up.
  requests.length = 0;
  // In this order: once the service is back, the connection may be quicker than the pointer.
  await reminder.click();
  failures.clear();
  await expect.poll(() => requests).toContain('ListLoops');
  // Pods and runners come first, then the board, then the other two; within a pair the order is
  // free. With runners 0, pods 1, board 2, loops 3 and controllers 4, the checks are 1 < 2 and 2 <
  // 3.
  const places = ['ListPods', 'ListRunners', 'GetBoard', 'ListAutopilotControllers', 'ListLoops'].map(
    (name) => requests.indexOf(name),
  );
  expect(Math.max(places[0]!, places[1]!)).toBeLessThan(places[2]!);
  expect(places[2]).toBeLessThan(Math.min(places[3]!, places[4]!));
  await reminder.waitFor({ state: 'detached' });
});

it('a slow service leaves nothing of the former organisation on show, but for its pop-outs', async () => {
  await page.getByText('Scratch').click();
  const popOut = await application.windowOpenedBy(() => page.getByRole('button', { name: 'Popout' }).click());
  await popOut.locator('.xterm').waitFor();

  // Two seconds of delay hold the new organisation's pods back long enough for anything left of
  // the old one to be seen.
  application.service.backend.failures.add({ path: 'PodService', failure: { kind: 'delay', ms: 2000 } });
  await page.getByRole('button', { name: 'Harbor Labs' }).click();
  await page.getByRole('menuitem', { name: 'Paper Boats' }).click();
  await page.getByRole('button', { name: 'Paper Boats' }).waitFor();
  // Read once and not polled: polling would also pass if the old pods vanished only when the new
  // list arrived.
  expect(await page.getByText('Refund bug').count()).toBe(0);
  await page.getByText('No pods yet').waitFor();
  // The pop-out finds its pod again when the relay was away for longer.
  const { relay, failures } = application.service.backend;
  // The relay refuses before it is cut, so the pop-out can't simply reconnect. Only when it has
  // asked the service for its connection again is the way cleared, which also ends the delay of
  // the pod calls.
  failures.add({ path: '/relay', failure: { kind: 'drop' } });
  requests.length = 0;
  relay.cut();
  await expect.poll(() => requests).toContain('GetPodConnection');
  failures.clear();
  await popOut.locator('.xterm').click();
  await popOut.keyboard.type('echo still here');
  await expect.poll(() => popOut.locator('.xterm-rows').textContent()).toContain('still here');
  // And when it is loaded anew.
  await popOut.reload();
  await expect.poll(() => popOut.locator('.xterm-rows').textContent()).toContain('still here');
});

it('a user who is removed from an organisation goes on in another, and finds the first one again after being added back', async () => {
  const { backend, signIn } = application.service;
  const boats = organizations(backend.store).find(({ slug }) => slug === 'paper-boats')!;
  const user = users(backend.store).find(({ email }) => email === signIn.email)!;
  // The window is in Paper Boats since the test before, so the user loses the very organisation
  // that is open.
  leave(backend, boats.id, user.id);
  await expect.poll(route).toBe('/harbor-labs/workspace');
  await page.getByText('Refund bug').waitFor();

  join(backend, boats, user.id, 'member');
  // Acts as the user coming back to the window; the page is not reloaded, so the menu has to learn
  // of the membership while it runs.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.getByRole('button', { name: 'Harbor Labs' }).click();
  await page.getByRole('menuitem', { name: 'Paper Boats' }).waitFor();
});
