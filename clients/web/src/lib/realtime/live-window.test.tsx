// @vitest-environment jsdom
// Two windows of one application against a complete service: what one does, the other shows without asking.

import { installRealtimeMirror } from '@corvantile/desktop-adapter/realtime-mirror.ts';
import { getChannelState, getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import { ChannelService } from '@corvantile/schema/channel';
import { PodService } from '@corvantile/schema/pod';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { encodeSetCurrentOrg } from '@corvantile/state/session/session-records.ts';
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { afterAll, beforeAll, expect, it } from 'vitest';
import {
  useChannelMessageStore,
  useChannelMessages,
  useUnreadCounts,
} from '@/lib/channels/channel-message-store.ts';
import { useChannelStore, useChannels } from '@/lib/channels/channel-store.ts';
import { usePodStore, usePods } from '@/lib/pods/pod-store.ts';
import { readOrganizations, useCurrentOrg } from '@/lib/session/auth-store.ts';
import { followOtherWindows } from '@/lib/session/follow-other-windows.ts';
import { type ConnectedWindow, openConnectedWindow } from '@/lib/session/testing/connected-window.ts';
import { RealtimeProvider, useRealtime } from './RealtimeProvider.tsx';
import { storeTicks } from './store-ticks.ts';

let connected: ConnectedWindow;
beforeAll(async () => {
  connected = await openConnectedWindow();
  installRealtimeMirror(storeTicks);
  followOtherWindows();
  await useChannelStore.getState().fetchChannels();
  render(
    <RealtimeProvider>
      <Screen />
    </RealtimeProvider>,
  );
  await screen.findByText('connected');
  await usePodStore.getState().fetchSidebarPods('mine');
});
afterAll(async () => {
  cleanup();
  await connected.close();
});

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

/** Waits until the refetches that follow a connection are over, then forgets what was asked so far. */
async function settle() {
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
  await settle();

  const message = { orgSlug: 'harbor-labs', channelId, source: 'Tide is *out*' };
  const { sendChannelMessage } = ChannelService.method;
  await other.invoke(
    'connectCall',
    ChannelService.typeName,
    'SendChannelMessage',
    encodeMessage(sendChannelMessage.input, message),
  );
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
  expect(connected.called.filter((call) => /^(List|Get)/.test(call))).toEqual([]);
});

it('comes back by itself after the connection broke', async () => {
  connected.service.backend.events.cutAll();
  await waitFor(() => expect(screen.queryByText('connected')).toBeNull());
  connected.called.length = 0;
  await screen.findByText('connected', {}, { timeout: 5000 });
  await waitFor(() => expect(connected.called).toContain('ListPods'));
});

it('follows another window into another organisation', async () => {
  const other = connected.openAnother();
  const boats = readOrganizations().find(({ slug }) => slug === 'paper-boats')!;
  await other.invoke('authSetCurrentOrgProto', encodeSetCurrentOrg(boats));
  await screen.findByText('paper-boats');
});
