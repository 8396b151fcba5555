// Sends the messages of one conversation one after the other, so that they arrive in the order in which they were written,
// even on an unreliable connection.
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';

/** The last send of each queue. */
const lastSends = new Map<string, Promise<unknown>>();

// The next user doesn't wait for messages of the one before.
registerOrgScopedReset(() => lastSends.clear());

/** Calls `send` once the earlier sends of the same queue have succeeded or failed. */
export async function enqueueSend<Result>(queue: string, send: () => Promise<Result>): Promise<Result> {
  const before = lastSends.get(queue);
  const sending = before ? before.then(send, send) : send();
  lastSends.set(queue, sending);
  try {
    return await sending;
  } finally {
    if (lastSends.get(queue) === sending) lastSends.delete(queue);
  }
}
