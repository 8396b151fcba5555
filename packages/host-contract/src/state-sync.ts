// Snapshots of the core's caches that the host pushes after an event, as JSON text on "realtime:state-sync".
// Byte fields are arrays of byte values; fields marked JSON hold JSON text.

export type StateSyncSnapshot =
  | {
      domain: 'channel';
      channelId: number;
      /** JSON */ messages: string;
      /** JSON */ unreadCounts: string;
      /** JSON */ mentionCounts: string;
    }
  /** What the user has read in all channels: an encoded `ReplaceChannelUnreadCountsRequest`. */
  | { domain: 'channelReading'; state: number[] }
  | { domain: 'pod'; podKey: string; pod: number[] }
  | {
      domain: 'runner';
      runners: number[];
      available: number[];
      current: number[];
      /** The lists hold no more than the runner that the event named. */
      isPart?: true;
    }
  | {
      domain: 'autopilot';
      /** The controller's key, or the empty text. */
      key: string;
      controllers: number[];
      /** The list holds no more than the controller with the key. */
      isPart?: true;
      iterations: number[];
      /** JSON */ thinking: string;
      /** JSON */ thinkingHistory: string;
    }
  | { domain: 'mesh'; podKey: string /** JSON */; node: string };
