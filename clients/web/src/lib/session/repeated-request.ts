// Requests that events cause again and again. For each thing that is asked for, one runs at a time; whoever asks while it
// runs gets the answer of one more, since the service may have written the first before what the event tells of.

import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';

export interface RepeatedRequest<Key, Reply> {
  ask(key: Key): Promise<Reply>;
  isRunning(key: Key): boolean;
}

interface Running<Reply> {
  isSent: boolean;
  reply: Promise<Reply>;
  next?: Promise<Reply>;
}

/** Another organisation's screens don't wait for what was asked for before. */
export function repeatedRequest<Key, Reply>(send: (key: Key) => Promise<Reply>): RepeatedRequest<Key, Reply> {
  const running = new Map<Key, Running<Reply>>();
  registerOrgScopedReset(() => running.clear());

  const start = (key: Key): Promise<Reply> => {
    const request: Running<Reply> = {
      isSent: false,
      // Whoever asks in the same moment goes along.
      reply: Promise.resolve().then(async () => {
        request.isSent = true;
        try {
          return await send(key);
        } finally {
          if (running.get(key) === request) running.delete(key);
        }
      }),
    };
    running.set(key, request);
    return request.reply;
  };

  const ask = (key: Key): Promise<Reply> => {
    const request = running.get(key);
    if (!request) return start(key);
    if (!request.isSent) return request.reply;
    const again = () => ask(key);
    request.next ??= request.reply.then(again, again);
    return request.next;
  };

  return { ask, isRunning: (key) => running.has(key) };
}
