// Texts for one place go one after the other, so that they stand there in the order in which they were written, however the
// line behaves.
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';

/** By the name of the place. */
const lastSends = new Map<string, Promise<unknown>>();

// Whoever signs in next waits for none of them.
registerOrgScopedReset(() => lastSends.clear());

/** Sends it once those before it have come through or failed. */
export async function sendInTurn<Result>(place: string, send: () => Promise<Result>): Promise<Result> {
  const before = lastSends.get(place);
  const sending = before ? before.then(send, send) : send();
  lastSends.set(place, sending);
  try {
    return await sending;
  } finally {
    if (lastSends.get(place) === sending) lastSends.delete(place);
  }
}
