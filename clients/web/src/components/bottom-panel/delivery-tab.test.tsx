// @vitest-environment jsdom
import { RepositoryService } from '@corvantile/schema/repository';
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createTranslator } from '@/lib/i18n/translations.tsx';
import { getEventSubscriptionManager } from '@/lib/realtime/event-subscriptions.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { DeliveryTabContent } from './DeliveryTabContent.tsx';

/**
 * Two tests render the delivery tab against a scripted host that answers the merge request
 * listing. The first lets an answer come late, after the tab has moved on to another branch, and
 * the second publishes events and checks which of them change the list. `beforeEach` opens a host
 * before each test, and the answers are set before rendering, because the tab asks for its list as
 * soon as it is shown.
 */
const { listRepositoryMergeRequests: listRequests } = RepositoryService.method;
const t = createTranslator({});

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
});
afterEach(cleanup);

/**
 * The pod key and repository 5 stay the same, so a rerender changes the branch under a tab that
 * stays mounted.
 */
const tab = (branch: string, provider_type?: string) => {
  const pod: CachedPod = { id: 1, pod_key: 'a', status: 'running', branch_name: branch };
  pod.repository = { id: 5, provider_type };
  return <DeliveryTabContent selectedPodKey="a" pod={pod} t={t} />;
};
/**
 * `act` lets React apply the updates before the next check. The cast permits events with only the
 * fields that matter here.
 */
const publish = (type: string, data: object) =>
  act(async () => getEventSubscriptionManager().dispatch({ type, data } as never));

it('never shows the merge requests of a branch that was left', async () => {
  // Held open by the test, so that the answer for `slow` arrives after the one for `quick`.
  const slow = Promise.withResolvers<void>();
  host.answer(listRequests, async ({ branch }) => {
    if (branch === 'slow') await slow.promise;
    return { items: [{ id: 1n, mrIid: 7, title: `from ${branch}`, mrUrl: 'https://git.example/7' }] };
  });
  const { rerender } = render(tab('slow'));
  rerender(tab('quick', 'github'));
  await screen.findByText('from quick');
  await act(async () => slow.resolve());
  expect(screen.queryByText('from slow')).toBeNull();
  expect(screen.getByRole('listitem').textContent).toContain('#7');
});

it('follows events: a pipeline changes its badge, a merge request of the branch reloads the list', async () => {
  host.answer(listRequests, {
    items: [{ id: 1n, mrIid: 7, title: 'Map', mrUrl: 'javascript:alert(1)', pipelineStatus: 'running' }],
  });
  render(tab('main'));
  await screen.findByText(/running/);
  // Neither the `javascript:` address nor the missing pipeline address may become a link.
  expect(screen.queryByRole('link')).toBeNull();

  const pipeline = {
    repositoryId: 5,
    mrId: 1,
    pipelineStatus: 'failed',
    pipelineUrl: 'https://ci.example/1',
  };
  await publish('pipeline:updated', { ...pipeline, repositoryId: 6 });
  await publish('mr:updated', { repositoryId: 5, sourceBranch: 'other' });
  // Repository 6 and branch `other` don't belong to this pod, so the badge is unchanged;
  // `getByText` throws if it is gone.
  screen.getByText(/running/);
  await publish('pipeline:updated', pipeline);
  expect(screen.getByRole('link').textContent).toContain('failed');
  // Still the one request from rendering: the badge was updated from the event's own data.
  expect(host.requests(listRequests)).toHaveLength(1);

  await publish('mr:updated', { repositoryId: 5, sourceBranch: '' });
  await waitFor(() => expect(host.requests(listRequests)).toHaveLength(2));
});
