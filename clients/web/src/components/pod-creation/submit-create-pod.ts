// Sends the request for a new pod.
import { getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { type CreatePodResult, createPod, listPods } from '@/lib/pods/pod-client.ts';
import { creationsOf } from '@/lib/requests/create-once.ts';
import { currentOrgSlug, readCurrentUser } from '@/lib/session/auth-store.ts';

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

const createOnce = creationsOf<CreatePodResult>();

export async function submitCreatePod(
  submission: PodSubmission,
): Promise<{ pod: CachedPod; warning: string }> {
  const { selectedAgent, alias, perpetual, selectedRunnerId, agentfileLayer, options } = submission;
  const org = currentOrgSlug();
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
  const { pod, warning } = await createOnce({
    input: { org, input },
    known: getPodState().cache.pods,
    create: () => createPod(org, input),
    async find(isNew) {
      const { items } = await listPods(org, { created_by_id: readCurrentUser()?.id, limit: 20 });
      const found = items.find(
        (candidate) =>
          isNew(candidate) &&
          candidate.agent?.slug === input.agent_slug &&
          (candidate.alias ?? '') === (input.alias ?? ''),
      );
      return found && { pod: found, warning: '' };
    },
  });
  if (!pod) throw new Error(warning);
  return { pod, warning };
}
