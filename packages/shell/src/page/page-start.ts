// What the two scripts of a page find in their scope as `shellStart` when they begin.

export interface PageStart {
  readonly origin: string;
  readonly platform: string;
  /** Name of the function by which the shell's layer calls the host. The page's own code can't see it. */
  readonly binding: string;
  /** Names of the events by which the bridge and the layer pass texts to each other; new for every window. */
  readonly toLayer: string;
  readonly toBridge: string;
}

/** The bridge gets more. */
export interface BridgeStart extends PageStart {
  readonly startArguments: readonly string[];
  /** Where the host waits to send the byte channels; empty when it doesn't. */
  readonly byteLine: string;
  readonly byteChannels: readonly string[];
  /** Address that answers blocking reads. */
  readonly syncAddress: string;
  /** The answers of this moment, by channel, as JSON: what a page reads at its start comes with it. */
  readonly reads: Readonly<Record<string, string>>;
}

/** True in the one document that gets a bridge: the top frame of a page of ours. */
export function isOurPage(start: PageStart): boolean {
  return window.top === window && location.origin === start.origin;
}

/** The two scripts greet each other with this text, whichever of them starts first; all other messages come later. */
export const HELLO = '';

/** The layer's messages to the host: the first character of the text that it sends. The rest is the argument. */
export const LAYER_CALL = {
  /** A new page is there and can receive. */
  ready: 'r',
  /** The line for the byte channels is open. */
  byteLineOpen: 'b',
  /** It broke, after so many deliveries. */
  byteLineBroken: 'x',
  /** Packets of the bridge, in base64. */
  packets: 'p',
  /** A menu item was chosen: its number. */
  menu: 'm',
  /** The page wanted to open an address in a new window, or to go there. */
  newWindow: 'n',
  navigation: 'a',
  focus: 'f',
  /** The window was shown, hidden or resized. */
  changed: 'c',
} as const;
