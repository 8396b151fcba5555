// What everything about a pod's relay speaks of: message types, the state of a connection, subscriptions.

export type RelayStatus = 'none' | 'connecting' | 'connected' | 'disconnected' | 'error';

export interface RelayStatusInfo {
  readonly status: RelayStatus;
  /** The relay is reached, but the pod's runner is away. */
  readonly runnerDisconnected: boolean;
}

export const NONE: RelayStatusInfo = { status: 'none', runnerDisconnected: false };

/**
 * Takes a piece of terminal output. A promise means that the terminal is behind: the pod has to wait until it has
 * settled.
 */
export type OutputListener = (data: Uint8Array) => void | Promise<void>;

export type RelayStatusListener = (info: RelayStatusInfo) => void;
/** Message type and decoded payload of an agent-protocol message. */
export type AcpMessageListener = (messageType: number, payload: unknown) => void;

export type EndListening = () => void;

/** A subscription that stands. Ending it twice is the same as once. */
export interface RelaySubscriptionHandle {
  send(data: string | Uint8Array): void;
  unsubscribe(): void;
}
