// What happens elsewhere shows in every window by itself: while the service answers no call at all, its events alone
// keep the second window true.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { setPhase } from '../tools/local-service/src/autopilot/autopilot-driver.ts';
import { post } from '../tools/local-service/src/channels/messages.ts';
import { users } from '../tools/local-service/src/records/accounts.ts';
import { autopilots } from '../tools/local-service/src/records/autopilots.ts';
import { channels } from '../tools/local-service/src/records/channels.ts';
import { type PodRecord, pods } from '../tools/local-service/src/records/pods.ts';
import { type Application, startApplication } from './harness/application.ts';

let application: Application;
let second: Page;
let pod: PodRecord;

beforeAll(async () => {
  application = await startApplication();
  const first = await application.window();
  await application.signIn(first);
  second = await application.openAnother(first);
  await second.setViewportSize({ width: 1280, height: 800 });
  // `side` and `panelTab` are declared further down, which works because this callback runs only
  // after the whole module has been evaluated.
  await side().getByRole('button', { name: 'Refund bug' }).click();
  await panelTab('Channels').click();
  // The channel is opened and its messages are awaited while calls still succeed; once they fail,
  // the window could not fetch them.
  await second.getByRole('button', { name: /fares-api/ }).click();
  await second.getByText('That explains all 14').waitFor();
  // A new connection is followed by requests for half a second; from then on every call fails.
  await new Promise((resolve) => setTimeout(resolve, 2000));
  const { store, failures } = application.service.backend;
  failures.add({ path: '/proto.', failure: { kind: 'error', status: 503 } });
  // Found by its alias once, before the first test has the window show another. The later tests go
  // by the record's key and organisation.
  pod = pods(store).find(({ alias }) => alias === 'Refund bug')!;
});
afterAll(() => application?.end());

const side = () => second.getByRole('complementary');
/**
 * The exact name is asked for, because a button that merely contains the word would match as well.
 */
const panelTab = (name: string) => second.getByRole('main').getByRole('button', { name, exact: true });

it('a pod’s new name', async () => {
  const { events } = application.service.backend;
  // Only the event is sent, with everything that the window needs in it: it can't ask the service
  // for the pod.
  events.publish(pod.orgId, 'pod:alias_changed', { podKey: pod.podKey, alias: 'Refund mystery' });
  await side().getByRole('button', { name: 'Refund mystery' }).waitFor();
});

it('a message in the open channel', async () => {
  const { backend } = application.service;
  const channel = channels(backend.store).find(({ name }) => name === 'fares-api')!;
  const user = users(backend.store).find(({ name }) => name.startsWith('Jonas'))!;
  post(backend, channel, { user }, { source: 'Three more refunds today' });
  await second.getByRole('article').getByText('Three more refunds today').waitFor();
  // The earlier message must still be there, so the new one was added to the list and did not take
  // its place.
  await second.getByText('That explains all 14').waitFor();
});

it('a runner that goes away and comes back', async () => {
  await side().getByText('(2 online)').waitFor();
  // The count goes from 2 to 1 and back to 2. Each step is awaited, since `(2 online)` is there
  // from the start and would otherwise pass without any change having been shown.
  for (const [status, online] of [
    ['offline', '(1 online)'],
    ['online', '(2 online)'],
  ]) {
    // This address lies outside `/proto.`, so the failure set up above doesn't touch it.
    await fetch(`${application.service.address}/_control/runners/mira-laptop`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ status }),
    });
    await side().getByText(online!).waitFor();
  }
});

it('an autopilot that another user takes over', async () => {
  const { backend } = application.service;
  const autopilot = autopilots(backend.store).find(({ podKey }) => podKey === pod.podKey)!;
  await panelTab('Autopilot').click();
  // Makes sure that the window shows the old phase first, so that the text awaited below comes
  // from the change.
  await second.getByText('Paused').first().waitFor();
  setPhase(backend, autopilot, 'user_takeover');
  await second.getByText('User Control').first().waitFor();
});

it('a pod’s place in the mesh', async () => {
  const { events } = application.service.backend;
  // The event says `agentStatus`, while the node in the window's store has `agent_status`. The
  // store is polled, because the event takes a moment to arrive, and other fields of the node are
  // ignored.
  const told = { podKey: pod.podKey, status: 'paused', agentStatus: 'idle' };
  events.publish(pod.orgId, 'pod:status_changed', told);
  await expect
    .poll(() => meshNode(second, pod.podKey))
    .toMatchObject({ status: 'paused', agent_status: 'idle' });
});

/**
 * What the mesh page will draw: read from the window's mesh store, which is found among the modules that the page has
 * loaded. A text, because the page has to import them, not the test.
 */
function meshNode(page: Page, podKey: string): Promise<unknown> {
  // Importing an address that the page has already loaded as a module gives that same module,
  // hence the live store and not a fresh one. Among all exports, the store is the one whose state
  // offers `getNodeByKey`. Without such a store or node the result is undefined, and the caller's
  // polling tries again.
  return page.evaluate(`(async () => {
    const loaded = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.js'));
    const modules = await Promise.all(loaded.map(({ name }) => import(name)));
    const states = modules.flatMap((module) => Object.values(module)).map((part) => part?.getState?.());
    return states.find((state) => state?.getNodeByKey)?.getNodeByKey('${podKey}');
  })()`);
}
