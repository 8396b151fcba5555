// Deduplicates requests that events cause again and again. For each key, one request runs at a time. Calls during that time
// share one further request, since the running one may have been answered before the change that the event is about.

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

/** Calls in another organisation don't wait for requests of the former one. */
export function repeatedRequest<Key, Reply>(send: (key: Key) => Promise<Reply>): RepeatedRequest<Key, Reply> {
  const running = new Map<Key, Running<Reply>>();
  registerOrgScopedReset(() => running.clear());

  const start = (key: Key): Promise<Reply> => {
    const request: Running<Reply> = {
      isSent: false,
      // Sent in a microtask, so that calls in the same moment share the request.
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
