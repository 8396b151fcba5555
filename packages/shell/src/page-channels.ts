// What the shell gives a page of ours: the channels to the host. Only the bridge script receives this object;
// what the page itself may use is what the bridge script exposes.

/** Ends exactly the subscription that returned it. */
export type EndSubscription = () => void;

export interface PageChannels {
  /** The operating system: "darwin", "win32" or "linux". */
  readonly platform: string;
  /** What the host gave `createWindow` as `startArguments`. */
  readonly startArguments: readonly string[];

  /**
   * Sends a request to the host and settles with its answer; a failure's message contains the handler's message.
   * Values cross as copies. Byte arrays arrive as byte arrays, functions can't be sent.
   * A channel for much data takes files as well, which arrive as byte arrays.
   */
  request(channel: string, ...args: unknown[]): Promise<unknown>;
  /** Listens to what the host sends on a push channel, in the order in which it was sent. */
  onPush(channel: string, listener: (payload: unknown) => void): EndSubscription;
  /** Asks the host and blocks the page until it answers: for what must be known before anything renders. */
  readSync(channel: string): unknown;
  /** Makes a value a global of the page that the page can't replace. */
  expose(name: string, value: unknown): void;
}

/**
 * The default export of a bridge script. It runs in every page of ours before the page's own code, and in no
 * other page or frame.
 */
export type BridgeScript = (channels: PageChannels) => void;
