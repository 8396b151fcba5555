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
  | { domain: 'runner'; runners: number[]; available: number[]; current: number[] }
  | {
      domain: 'autopilot';
      /** The controller's key, or the empty text. */
      key: string;
      controllers: number[];
      iterations: number[];
      /** JSON */ thinking: string;
      /** JSON */ thinkingHistory: string;
    }
  | { domain: 'mesh'; podKey: string /** JSON */; node: string };
