// What the host relies on in the core: one instance a service address, its synchronous reads and its callbacks.
// Windows reach further methods by name (`AppState` defines them all); this is the part that the host itself calls.

import type { RunnerRegistration } from '@corvantile/host-contract/runner-registration.ts';
import type { RunnerRelease } from '@corvantile/host-contract/runner-release.ts';
import type { CachedUser } from '@corvantile/state/session/session-records.ts';

/** Bytes from a window: byte arrays, or lists of byte values (0 to 255). */
export type ByteValues = Uint8Array | readonly number[];

/** The core calls back with an error first, which is always null; failures are reported by the calls themselves. */
export type CoreCallback<Payload> = (error: null, payload: Payload) => void;

/**
 * Takes what a connection brings. A subscriber that is far behind gives a promise: the core reads nothing further from
 * that connection until it has settled.
 */
export type StreamCallback<Payload> = (error: null, payload: Payload) => void | Promise<void>;

export interface NativeCore {
  /** The bearer token, or the empty text when signed out. */
  authGetToken(): string;
  /** The current organisation as JSON text with at least `slug`, or the empty text. */
  authGetCurrentOrgJson(): string;
  /** The signed-in user as JSON text, or the empty text. */
  authGetCurrentUserJson(): string;
  /** The user's organisations as the JSON text of a list. */
  authGetOrganizationsJson(): string;
  /** True once it is certain that no user is signed in; false while a stored session may still be read. */
  authIsSignedOut(): boolean;
  /** Calls back when the service has ended the session, not when a window signs out. */
  authOnEnded(callback: () => void): void;
  /**
   * The service did not take this token in a call of the host: gives the one that took its place, or nothing when the
   * session has ended.
   */
  authReplacementOf(token: string): Promise<string | undefined>;
  /**
   * Asks the service which user a token belongs to, authenticated by that token. The current session stays as it is.
   */
  accountOf(token: string): Promise<CachedUser>;

  // This machine's runner; windows do the rest by name. ---------------------------------------------------------
  runnerRelease(): RunnerRelease;
  /** Null while this machine is no runner. */
  runnerRegistration(): Promise<RunnerRegistration | null>;

  // Realtime events. ------------------------------------------------------------------------------------------
  /** Every event as JSON text with `type` and `data`, after the caches took it in. Gives a subscription id. */
  eventsSubscribeAll(callback: StreamCallback<string>): number;
  /** Every change of the connection's state: "connecting", "connected", "reconnecting", "disconnected". */
  eventsOnConnectionStateChange(callback: CoreCallback<string>): number;
  eventsUnsubscribe(id: number): void;
  /** Asks for the connection; it is made, and made again, in the background until `eventsDisconnect`. */
  eventsConnect(): void;
  eventsDisconnect(): void;
  /** Tries now instead of waiting for the next attempt; does nothing before `eventsConnect`. */
  eventsNudge(): void;

  // What the caches hold; bytes are encoded messages, empty when there is nothing. ------------------------------
  /** With `sinceId` only what begins right before that message, for windows that hold the rest. */
  appChannelMessagesJson(channelId: number, sinceId?: number): string;
  appChannelUnreadCountsJson(): string;
  appChannelMentionCountsJson(): string;
  appChannelPodsJson(channelId: number): string;
  appChannelReplacePods(request: ByteValues): void;
  /** What the user has read in all channels, as a window's channel state takes it. */
  appChannelReadState(): Uint8Array;
  /** The channels that windows show now: what others write there doesn't count as unread. */
  appShowChannels(channelIds: readonly number[]): void;
  appGetPodProto(podKey: string): Uint8Array;
  /** With an id that runner alone, where it is on the list; the same below. */
  appRunnersProto(runnerId?: number): Uint8Array;
  appAvailableRunnersProto(runnerId?: number): Uint8Array;
  appCurrentRunnerProto(): Uint8Array;
  appAutopilotControllersProto(controllerKey?: string): Uint8Array;
  appAutopilotIterationsProto(controllerKey: string): Uint8Array;
  appAutopilotThinkingJson(controllerKey: string): string;
  appAutopilotThinkingHistoryJson(controllerKey: string): string;
  appGetMeshNodeJson(podKey: string): string;

  // Relay: one connection a pod, any number of subscribers. -----------------------------------------------------
  /**
   * Adds a subscriber to the pod's connection, which is made if there is none. Settles once the subscriber is bound;
   * output may come earlier. The first output chunk of a subscriber is what the terminal shows now, empty when it
   * shows nothing; from then on it gets every byte once, in order.
   */
  relaySubscribe(
    podKey: string,
    coreSubId: string,
    url: string,
    token: string,
    onOutput: StreamCallback<Uint8Array>,
    onStatus: CoreCallback<string>,
    onAcp: CoreCallback<string>,
    onBound: CoreCallback<number>,
    leaseId: string,
  ): Promise<void>;
  /** Binds a pod's status and agent-protocol listeners again and gives the connection's new generation. */
  relayBindPodListeners(
    podKey: string,
    onStatus: CoreCallback<string>,
    onAcp: CoreCallback<string>,
    leaseId: string,
  ): Promise<number>;
  /** Reports, as JSON text with `podKey` and `generation`, that a pod's connection has ended for good. */
  relayOnPodDisconnected(callback: CoreCallback<string>): void;
  relayUnsubscribe(podKey: string, coreSubId: string): Promise<void>;
  relayDisconnect(podKey: string): Promise<void>;
  relayDisconnectAll(): Promise<void>;
  /** Terminal input: text or bytes. Settles when it was sent, and rejects when it is lost. */
  relaySend(podKey: string, data: string | ByteValues): Promise<void>;
  relaySendResize(podKey: string, cols: number, rows: number): Promise<void>;
  relayForceResize(podKey: string, cols: number, rows: number): Promise<void>;
  /** A command to the pod's agent, as JSON text. */
  relaySendAcpCommand(podKey: string, command: string): Promise<void>;
  /** The same, but settles when the pod's relay has got it, and rejects when it may have been lost with a connection. */
  relayDeliverAcpCommand(podKey: string, command: string): Promise<void>;
  /** "none", "connecting", "connected", "disconnected" or "error". */
  relayGetStatus(podKey: string): string;
  relayIsRunnerDisconnected(podKey: string): boolean;
  /** The terminal's size as columns and rows, or null while it is not known. */
  relayGetPodSize(podKey: string): [cols: number, rows: number] | null;

  /**
   * Ends every connection, timer and listener; the instance is of no use afterwards. Settles when the session, which
   * stays stored, is on the disk.
   */
  dispose(): Promise<void>;
}
