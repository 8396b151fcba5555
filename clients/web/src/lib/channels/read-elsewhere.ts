// One window tells of new messages for all. Before it does, it asks the others whether somebody reads that channel there.

const CHANNEL = 'corvantile.channel-readers';
/** The others answer at once, or nobody reads it. */
const PATIENCE_MS = 150;

type Talk = { asksFor: number } | { isRead: number };

/** Answers the other windows as long as this one shows the channel. Gives what ends it. */
export function tellWhoReads(channelId: number): () => void {
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }: MessageEvent<Talk>) => {
    const isMeant = 'asksFor' in data && data.asksFor === channelId;
    if (isMeant && document.hasFocus()) channel.postMessage({ isRead: channelId } satisfies Talk);
  };
  return () => channel.close();
}

export async function isReadElsewhere(channelId: number): Promise<boolean> {
  const channel = new BroadcastChannel(CHANNEL);
  const answer = Promise.withResolvers<boolean>();
  channel.onmessage = ({ data }: MessageEvent<Talk>) => {
    if ('isRead' in data && data.isRead === channelId) answer.resolve(true);
  };
  channel.postMessage({ asksFor: channelId } satisfies Talk);
  const timer = setTimeout(() => answer.resolve(false), PATIENCE_MS);
  try {
    return await answer.promise;
  } finally {
    clearTimeout(timer);
    channel.close();
  }
}
