// Sends the request for a new pod.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { createPod } from '@/lib/pods/pod-client.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';

export interface SubmitOptions {
  ticketSlug?: string;
  cols: number;
  rows: number;
}

export interface PodSubmission {
  selectedAgent: string;
  alias: string;
  perpetual: boolean;
  /** Null lets the service choose. */
  selectedRunnerId: number | null;
  agentfileLayer: string;
  options: SubmitOptions;
}

export async function submitCreatePod(
  submission: PodSubmission,
  draftId: string,
): Promise<{ pod: CachedPod; warning: string }> {
  const { selectedAgent, alias, perpetual, selectedRunnerId, agentfileLayer, options } = submission;
  // Choices left empty go out as undefined instead of null, '' or false. An alias of only spaces
  // counts as empty, but the layer isn't trimmed, so one of only spaces is still sent.
  const input = {
    agent_slug: selectedAgent,
    runner_id: selectedRunnerId ?? undefined,
    alias: alias.trim() || undefined,
    ticket_slug: options.ticketSlug,
    cols: options.cols,
    rows: options.rows,
    agentfile_layer: agentfileLayer || undefined,
    perpetual: perpetual || undefined,
  };
  const { pod, warning } = await createPod(currentOrgSlug(), input, draftId);
  // Without a pod the warning is the only explanation there is, so it becomes the error's message.
  // A caller that gets a result can therefore rely on its pod.
  if (!pod) throw new Error(warning);
  return { pod, warning };
}
