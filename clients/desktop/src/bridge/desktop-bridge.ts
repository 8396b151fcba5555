// Runs in every page of ours before the page's own code: reads what must be known before anything renders, and exposes
// `desktopApi`, the page's only way to the host.

import type { DesktopApi } from '@corvantile/host-contract/desktop-api.ts';
import type { ServerConfig } from '@corvantile/host-contract/server-config.ts';
import { WINDOW_KIND_ARGUMENT, windowTraits } from '@corvantile/host-contract/window-kinds.ts';
import type { PageChannels } from '@corvantile/shell/page-channels.ts';

/**
 * Split from `buildDesktopApi` so that the API can also be built and examined without exposing
 * anything.
 */
export default function exposeDesktopApi(channels: PageChannels): void {
  channels.expose('desktopApi', buildDesktopApi(channels));
}

export function buildDesktopApi(channels: PageChannels): DesktopApi {
  // Both are read once, synchronously, while the API is built. They stay as they were then;
  // `serverConfig.get` asks the host again.
  const apiUrl = channels.readSync('serverConfig:getActiveUrlSync') as string;
  const snapshot = channels.readSync('serverConfig:getSync') as ServerConfig;
  // The first argument with that prefix decides. From `--corvantile-window-kind=secondary` the
  // part after the `=` is taken, `secondary`; without such an argument the window counts as
  // primary.
  const kindArgument = channels.startArguments.find((argument) => argument.startsWith(WINDOW_KIND_ARGUMENT));
  const traits = windowTraits(kindArgument?.split('=')[1] ?? 'primary');

  // `Result` is only asserted: nothing here checks that the host's reply has that shape.
  const request = <Result>(channel: string, ...args: unknown[]) =>
    channels.request(channel, ...args) as Promise<Result>;
  /** A member that subscribes to one push channel; its handler gets the payload alone. */
  const subscriber =
    <Payload>(channel: string) =>
    (handler: (payload: Payload) => void) =>
      channels.onPush(channel, (payload) => handler(payload as Payload));

  return {
    apiUrl,
    platform: channels.platform,
    ephemeralLayout: traits.ephemeralLayout,
    ownsNotificationsSeed: traits.seedsNotificationOwner,
    startsSignedOut: channels.readSync('session:isSignedOutSync') === true,

    invoke: request,
    // The listener expects an event before the payload, and an object with the channel's name
    // takes that place. As with the other subscriptions, the result is whatever `onPush` returns,
    // which ends the listening.
    on: (channel, listener) => channels.onPush(channel, (payload) => listener({ channel }, payload)),

    shellOpen: (url) => request('shellOpen', url),
    log: (level, target, message) => request('core:log', level, target, message),
    openLogsFolder: () => request('logs:openFolder'),

    onOAuthCallback: subscriber('oauth:callback'),
    onRealtimeEvent: subscriber('realtime:event'),
    onRealtimeState: subscriber('realtime:state'),
    onRealtimeStateSync: subscriber('realtime:state-sync'),
    // The payload is dropped here, so the handler learns only that something has changed and must
    // ask for the new state itself.
    onPrimaryChanged: (handler) => channels.onPush('window:primary-changed', () => handler()),
    onSessionChanged: (handler) => channels.onPush('session:changed', () => handler()),
    onUpdaterSnapshot: subscriber('updater:snapshot'),
    onRelayOutput: subscriber('relay:output'),
    onRelayStatus: subscriber('relay:status'),
    onRelayAcp: subscriber('relay:acp'),
    onRelayPodDisconnected: subscriber('relay:pod-disconnected'),

    serverConfig: {
      snapshot,
      get: () => request('serverConfig:get'),
      set: (config) => request('serverConfig:set', config),
    },
  };
}
