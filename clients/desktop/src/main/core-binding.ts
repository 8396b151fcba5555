// One core instance and everything of the host that belongs to it. A change of server ends one binding and begins the
// next in the same turn, so that no call ever carries one service's token to another.

import { changesAnswered } from '@corvantile/core/connect-transport.ts';
import type { NativeCore } from '@corvantile/core/native-core.ts';
import type { DesktopApp } from '@corvantile/shell/desktop-app.ts';
import { ChannelGroup } from './channel-group.ts';
import { type ChannelReading, setupChannelReading } from './channel-reading.ts';
import { registerConnectCall } from './connect-proxy.ts';
import { bindAppStateHandlers } from './core-channels.ts';
import { registerLegacyApiAliases } from './legacy-aliases.ts';
import { registerLocalRunnerChannels } from './local-runner-channels.ts';
import { type RealtimeBridge, setupRealtimeBridge } from './realtime-bridge.ts';
import { type RelayBridge, setupRelayBridge } from './relay-bridge.ts';
import { announceSessionChanges } from './session-changes.ts';
import { registerSignInChannels } from './sign-in-channels.ts';
import type { WindowRegistry } from './window-registry.ts';

export class CoreBinding {
  readonly apiUrl: string;
  readonly #core: NativeCore;
  readonly #appStateHandlers: ChannelGroup;
  readonly #channelReading: ChannelReading;
  readonly #realtimeBridge: RealtimeBridge;
  readonly #relayBridge: RelayBridge;

  constructor(
    app: Pick<DesktopApp, 'handle' | 'removeHandler' | 'on'>,
    registry: WindowRegistry,
    core: NativeCore,
    apiUrl: string,
  ) {
    this.#core = core;
    this.apiUrl = apiUrl;
    this.#appStateHandlers = new ChannelGroup(app);
    const target = { core, apiUrl };
    this.#channelReading = setupChannelReading(core, registry);
    bindAppStateHandlers(core, this.#appStateHandlers, [
      announceSessionChanges(core, registry),
      this.#channelReading.watch,
    ]);
    registerConnectCall(target, this.#appStateHandlers);
    registerLegacyApiAliases(target, this.#appStateHandlers);
    registerLocalRunnerChannels(core, this.#appStateHandlers);
    registerSignInChannels(core, this.#appStateHandlers);
    this.#realtimeBridge = setupRealtimeBridge(core, registry, app);
    this.#relayBridge = setupRelayBridge(core, registry, app);
  }

  get isSignedOut(): boolean {
    return this.#core.authIsSignedOut();
  }

  /** A window has closed: what it held of the core's connections ends. */
  releaseWebContents(windowId: number): void {
    this.#relayBridge.releaseWebContents(windowId);
    this.#realtimeBridge.releaseWebContents(windowId);
  }

  /**
   * Settles when the core has stored the session and the service has answered the last changes. The channels are free
   * at once.
   */
  async dispose(): Promise<void> {
    this.#appStateHandlers.dispose();
    this.#channelReading.dispose();
    this.#realtimeBridge.dispose();
    this.#relayBridge.dispose();
    await Promise.all([this.#core.dispose(), changesAnswered()]);
  }
}
