// What everything about a pod's relay speaks of: message types, the state of a connection, subscriptions.

/** The relay's message types. The window itself only meets the agent's ones. */
export const MsgType = {
  Snapshot: 1,
  Output: 2,
  Input: 3,
  Resize: 4,
  Ping: 5,
  Pong: 6,
  Control: 7,
  RunnerDisconnected: 8,
  RunnerReconnected: 9,
  Resync: 10,
  AcpEvent: 11,
  AcpCommand: 12,
  AcpSnapshot: 13,
} as const;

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
