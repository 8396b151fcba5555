// @vitest-environment jsdom
// Two windows of the application with a complete service: the changes of one appear in the other.

import { installRealtimeMirror } from '@corvantile/desktop-adapter/realtime-mirror.ts';
import {
  getChannelState,
  getLoopState,
  getPodState,
  getRunnerState,
} from '@corvantile/desktop-adapter/service-registry.ts';
import { runners } from '@corvantile/local-service/records/runners.ts';
import { ChannelService } from '@corvantile/schema/channel';
import { LoopService } from '@corvantile/schema/loop';
import { PodService } from '@corvantile/schema/pod';
import { SetCurrentRunnerRequestSchema } from '@corvantile/schema/runner_state';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { runnerToProtoRunner } from '@corvantile/state/runner/runner-records.ts';
import { encodeSetCurrentOrg } from '@corvantile/state/session/session-records.ts';
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { afterAll, beforeAll, expect, it } from 'vitest';
import {
  useChannelMessageStore,
  useChannelMessages,
  useUnreadCounts,
} from '@/lib/channels/channel-message-store.ts';
import { useChannelStore, useChannels } from '@/lib/channels/channel-store.ts';
import { useLoopStore } from '@/lib/loops/loop-store.ts';
import { usePodStore, usePods } from '@/lib/pods/pod-store.ts';
import { useRunnerStore } from '@/lib/runners/runner-store.ts';
import { readOrganizations, useCurrentOrg } from '@/lib/session/auth-store.ts';
import { followOtherWindows } from '@/lib/session/follow-other-windows.ts';
import { type ConnectedWindow, openConnectedWindow } from '@/lib/session/testing/connected-window.ts';
import { RealtimeProvider, useRealtime } from './RealtimeProvider.tsx';
import { storeTicks } from './store-ticks.ts';

/**
 * This window serves all the tests below and is not reset between them, so each starts with the
 * caches that the earlier ones left. The change of organisation stands last, since the tests
 * before it name `harbor-labs` in their requests.
 */
let connected: ConnectedWindow;
beforeAll(async () => {
  connected = await openConnectedWindow();
  installRealtimeMirror(storeTicks);
  followOtherWindows();
  // The channels are in the cache before the first render, so `Screen` can find 'general' at once
  // and ask for its messages by a real id.
  await useChannelStore.getState().fetchChannels();
  render(
    <RealtimeProvider>
      <Screen />
    </RealtimeProvider>,
  );
  // This text is the connection state that `Screen` prints. No test starts before it, as an event
  // published earlier could miss the window.
  await screen.findByText('connected');
  await usePodStore.getState().fetchSidebarPods('mine');
});
afterAll(async () => {
  cleanup();
  await connected.close();
});

/**
 * Puts everything the tests look for on the screen as plain text. While 'general' is unknown, its
 * id is undefined and the unread count falls back to 0.
 */
function Screen() {
  const general = useChannels().find((channel) => channel.name === 'general');
  const { messages } = useChannelMessages(general?.id);
  return (
    <ul>
      <li>{useRealtime().connectionState}</li>
      <li>{useCurrentOrg()?.slug}</li>
      <li>unread {useUnreadCounts()[general?.id ?? 0] ?? 0}</li>
      {messages.map((message) => (
        <li key={message.id}>{message.body}</li>
      ))}
      {usePods().map((pod) => (
        <li key={pod.pod_key}>{`${pod.alias}: ${pod.status}`}</li>
      ))}
    </ul>
  );
}

/** Waits for the refetches after connecting, and clears the recorded requests. */
async function settle() {
  // No length equals -1, so at least one round of 700 ms is waited. With 5 requests before a round
  // and 7 after it, another round follows; the loop ends after a round that added none.
  let before = -1;
  while (before !== connected.called.length) {
    before = connected.called.length;
    await new Promise((resolve) => setTimeout(resolve, 700));
  }
  connected.called.length = 0;
}

it('shows a message and a pod’s end that came from elsewhere, without a request', async () => {
  const other = connected.openAnother();
  const channelId = BigInt(getChannelState().cache.channels.find(({ name }) => name === 'general')!.id);
  await useChannelMessageStore.getState().fetchMessages(Number(channelId));
  // Has to come after `fetchMessages`, whose own List request would otherwise be found by the
  // check at the end.
  await settle();

  const message = { orgSlug: 'harbor-labs', channelId, source: 'Tide is *out*' };
  const { sendChannelMessage } = ChannelService.method;
  await other.invoke(
    'connectCall',
    ChannelService.typeName,
    'SendChannelMessage',
    encodeMessage(sendChannelMessage.input, message),
  );
  // The pattern stops before the marked word, so it does not matter how `*out*` ends up in the
  // body.
  await screen.findByText(/Tide is/);

  const pod = {
    orgSlug: 'harbor-labs',
    podKey: getPodState().cache.pods.find(({ alias }) => alias === 'Scratch')!.pod_key,
  };
  await other.invoke(
    'connectCall',
    PodService.typeName,
    'TerminatePod',
    encodeMessage(PodService.method.terminatePod.input, pod),
  );
  await screen.findByText('Scratch: terminated');
  // Both changes are on the screen by now, so a refetch that brought them would be in the record.
  // Requests with other names are not counted.
  expect(connected.called.filter((call) => /^(List|Get)/.test(call))).toEqual([]);
});

it('keeps the runner that it has open, as it is now, while another window has another one open', async () => {
  const other = connected.openAnother();
  const { fetchRunners, fetchRunner } = useRunnerStore.getState();
  await fetchRunners();
  const [mine, theirs] = getRunnerState().cache.runners;
  await fetchRunner(mine!.id);
  const opened = encodeMessage(SetCurrentRunnerRequestSchema, { runner: runnerToProtoRunner(theirs!) });
  // The other window opens its runner after this one did. If the two shared one current runner, it
  // would now be `theirs`.
  await other.invoke('appRunnerSetCurrent', opened);
  const { events, store } = connected.service.backend;
  const record = runners(store).get(BigInt(mine!.id))!;
  events.publish(record.organizationId, 'runner:offline', { runnerId: record.id });
  // Waiting for the new status first proves that the event got here; the check of the id then
  // cannot pass just because nothing has happened yet.
  await waitFor(() => expect(getRunnerState().cache.currentRunner?.status).toBe('offline'));
  expect(getRunnerState().cache.currentRunner?.id).toBe(mine!.id);
});

it('shows a run of the open loop that another window started, and its end', async () => {
  const other = connected.openAnother();
  const { fetchLoops, fetchLoop, fetchRuns } = useLoopStore.getState();
  await fetchLoops();
  const { cache } = getLoopState();
  // A loop without an active run, whether its count is 0 or absent, so that the count falling to 0
  // at the end means that the triggered run is over.
  const { slug } = cache.loops.find(
    ({ status, active_run_count }) => status === 'enabled' && !active_run_count,
  )!;
  await fetchLoop(slug);
  await fetchRuns(slug);
  // The newest run is expected at index 0. If its id is 12, the wait below ends with 13 or more;
  // without runs, any positive id will do.
  const before = cache.runs[0]?.id ?? 0;
  const request = { orgSlug: 'harbor-labs', loopSlug: slug };
  await other.invoke(
    'connectCall',
    LoopService.typeName,
    'TriggerLoop',
    encodeMessage(LoopService.method.triggerLoop.input, request),
  );
  await waitFor(() => expect(cache.runs[0]?.id).toBeGreaterThan(before), { timeout: 10_000 });
  await useLoopStore.getState().cancelRun(slug, cache.runs[0]!.id);
  // Checked without waiting: the cache must show the cancelled run once `cancelRun` has resolved.
  // The loop's own count may follow later, hence the wait after it.
  expect(cache.runs[0]?.status).toBe('cancelled');
  await waitFor(() => expect(cache.currentLoop?.active_run_count).toBe(0), { timeout: 10_000 });
});

it('comes back by itself after the connection broke', async () => {
  connected.service.backend.events.cutAll();
  // The loss must be seen first, or the search for 'connected' below would find the text from
  // before the break.
  await waitFor(() => expect(screen.queryByText('connected')).toBeNull());
  // Cleared after the loss, so a `ListPods` found below was asked for after it.
  connected.called.length = 0;
  await screen.findByText('connected', {}, { timeout: 5000 });
  await waitFor(() => expect(connected.called).toContain('ListPods'));
});

it('follows another window into another organisation', async () => {
  const other = connected.openAnother();
  const boats = readOrganizations().find(({ slug }) => slug === 'paper-boats')!;
  // This window never sets the organisation itself; it has to learn of the change that the other
  // one made.
  await other.invoke('authSetCurrentOrgProto', encodeSetCurrentOrg(boats));
  await screen.findByText('paper-boats');
});
