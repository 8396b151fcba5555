// `desktopApi`: the only way from a window's page to the host. The bridge script builds it, the page reads it.

import type { RelayJsonPayload, RelayOutputPayload, RelayPodDisconnectedPayload } from './relay-payloads.ts';
import type { ServerConfig } from './server-config.ts';
import type { UpdaterSnapshot } from './updater-snapshot.ts';

/** Ends exactly the subscription that returned it. */
export type EndSubscription = () => void;

export type LogLevel = 'trace' | 'debug' | 'info' | 'warn' | 'error';

export interface DesktopApi {
  /** The service's address, fixed for the life of the page. */
  readonly apiUrl: string;
  /** The operating system: "darwin", "win32" or "linux". */
  readonly platform: string;
  readonly ephemeralLayout: boolean;
  readonly ownsNotificationsSeed: boolean;
  /** No user was signed in when the page began: its first screen is the sign-in form. */
  readonly startsSignedOut: boolean;

  /** Sends a request to the host and settles with its answer. Byte arrays stay byte arrays. */
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  /** Listens to a push channel; the listener gets the channel's event value first, the payload after it. */
  on(channel: string, listener: (event: unknown, payload: unknown) => void): EndSubscription;

  shellOpen(url: string): Promise<void>;
  log(level: LogLevel, target: string, message: string): Promise<void>;
  openLogsFolder(): Promise<void>;

  onOAuthCallback(handler: (url: string) => void): EndSubscription;
  onRealtimeEvent(handler: (json: string) => void): EndSubscription;
  onRealtimeState(handler: (state: unknown) => void): EndSubscription;
  onRealtimeStateSync(handler: (json: string) => void): EndSubscription;
  onPrimaryChanged(handler: () => void): EndSubscription;
  /**
   * Another window signed in or out, or changed the current organisation, in the core that all windows share, or the
   * service has ended the session: read it again. The window that made the change is not notified.
   */
  onSessionChanged(handler: () => void): EndSubscription;
  onUpdaterSnapshot(handler: (snapshot: UpdaterSnapshot) => void): EndSubscription;
  onRelayOutput(handler: (payload: RelayOutputPayload) => void): EndSubscription;
  onRelayStatus(handler: (payload: RelayJsonPayload) => void): EndSubscription;
  onRelayAcp(handler: (payload: RelayJsonPayload) => void): EndSubscription;
  onRelayPodDisconnected(handler: (payload: RelayPodDisconnectedPayload) => void): EndSubscription;

  readonly serverConfig: {
    readonly snapshot: ServerConfig;
    get(): Promise<ServerConfig>;
    set(config: ServerConfig): Promise<void>;
  };
}

declare global {
  interface Window {
    /** Absent when the page runs outside the desktop host. */
    desktopApi?: DesktopApi;
  }
}
