// Shared types of relay connections: message types, connection status, subscriptions.

export type RelayStatus = 'none' | 'connecting' | 'connected' | 'disconnected' | 'error';

export interface RelayStatusInfo {
  readonly status: RelayStatus;
  /** The relay is reached, but the pod's runner is away. */
  readonly runnerDisconnected: boolean;
}

export const NONE: RelayStatusInfo = { status: 'none', runnerDisconnected: false };

/**
 * Takes a piece of terminal output. A returned promise means that the terminal can't keep up: the pod has to wait until it
 * settles.
 */
export type OutputListener = (data: Uint8Array) => void | Promise<void>;

export type RelayStatusListener = (info: RelayStatusInfo) => void;
/** Message type and decoded payload of an agent-protocol message. */
export type AcpMessageListener = (messageType: number, payload: unknown) => void;

export type EndListening = () => void;

/** An established subscription. Ending it twice has no further effect. */
export interface RelaySubscriptionHandle {
  send(data: string | Uint8Array): void;
  unsubscribe(): void;
}
