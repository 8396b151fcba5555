// Answers what an agent asked for.
import { sendToAgent } from '@/lib/acp/acp-commands.ts';
import { forgetRequestEverywhere } from '@/lib/acp/answered-requests.ts';

/** Returns whether the answer was sent; if not, the request is still open. */
export type Respond = (requestId: string, approved: boolean, updatedInput?: object) => Promise<boolean>;

/** Requests whose answer is being sent: a second answer is ignored. */
const beingAnswered = new Set<string>();

export async function respondToAgent(podKey: string, ...answer: Parameters<Respond>): Promise<boolean> {
  const [requestId, approved, updatedInput] = answer;
  if (beingAnswered.has(requestId)) return true;
  beingAnswered.add(requestId);
  try {
    const isSent = await sendToAgent(podKey, {
      type: 'permission_response',
      requestId,
      approved,
      ...(updatedInput && { updatedInput }),
    });
    if (isSent) forgetRequestEverywhere(podKey, requestId);
    return isSent;
  } finally {
    beingAnswered.delete(requestId);
  }
}
