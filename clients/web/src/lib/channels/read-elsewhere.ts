// Only one window shows the notification of a new message. Before that, it asks the other windows whether the user is reading
// the channel there.

const CHANNEL = 'corvantile.channel-readers';
/** Windows that show the channel reply at once. */
const TIMEOUT_MS = 150;

type WindowMessage = { asksFor: number } | { isRead: number };

/** Answers the queries of other windows while this one shows the channel. Returns a function that ends this. */
export function answerReaderQueries(channelId: number): () => void {
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }: MessageEvent<WindowMessage>) => {
    const isMeant = 'asksFor' in data && data.asksFor === channelId;
    if (isMeant && document.hasFocus()) channel.postMessage({ isRead: channelId } satisfies WindowMessage);
  };
  return () => channel.close();
}

export async function isReadElsewhere(channelId: number): Promise<boolean> {
  const channel = new BroadcastChannel(CHANNEL);
  const answer = Promise.withResolvers<boolean>();
  channel.onmessage = ({ data }: MessageEvent<WindowMessage>) => {
    if ('isRead' in data && data.isRead === channelId) answer.resolve(true);
  };
  channel.postMessage({ asksFor: channelId } satisfies WindowMessage);
  const timer = setTimeout(() => answer.resolve(false), TIMEOUT_MS);
  try {
    return await answer.promise;
  } finally {
    clearTimeout(timer);
    channel.close();
  }
}
