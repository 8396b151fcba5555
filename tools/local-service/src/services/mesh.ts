// The organisation's live picture: its pods, the bindings between them, the channels they share and their runners.
import { MeshService } from '@corvantile/schema/mesh';
import type { Service } from '../backend.ts';
import { notFound } from '../frame/problem.ts';
import type { Store } from '../frame/store.ts';
import { createPodFor } from '../pods/new-pod.ts';
import { bindings } from '../records/bindings.ts';
import { channels, membershipIn, messagesOf } from '../records/channels.ts';
import { isLive, type PodRecord, podMessage, pods, runnerMessage } from '../records/pods.ts';
import { runners } from '../records/runners.ts';
import { ticketNamed } from '../records/tickets.ts';

/**
 * Puts together views of pods from several collections, and creates pods for tickets. The topology
 * is computed from the store on each request, with the live pods deciding which bindings and
 * channel members appear. The ticket methods share podsOfTicket, so the single and the batch
 * answer have the same shape.
 */
export const meshService: Service = {
  routes(router, backend) {
    const { store, access } = backend;
    // The ticket is resolved within the organisation first, and pods are then compared by its id.
    // Only the five fields picked here leave the service, not the whole pod record.
    const podsOfTicket = (orgId: bigint, ticketSlug: string, activeOnly: boolean) => {
      const { id } = ticketNamed(store, orgId, ticketSlug);
      return pods(store)
        .filter((pod) => pod.orgId === orgId && pod.ticket?.id === id && (!activeOnly || isLive(pod)))
        .map(({ podKey, status, agentStatus, startedAt, runnerId }) => ({
          podKey,
          status,
          agentStatus,
          startedAt,
          runnerId,
        }));
    };

    router.service(MeshService, {
      getMeshTopology({ orgSlug }, context) {
        const { org, user } = access.member(context, orgSlug);
        const live = pods(store).filter((pod) => pod.orgId === org.id && isLive(pod));
        // The set of nodes on display, against which edges and channel members are checked below.
        const isShown = new Set(live.map(({ podKey }) => podKey));
        // An edge needs both of its ends among the nodes, so a binding disappears as soon as one
        // pod is no longer live, even if it wasn't revoked. Its spread fields may bring a
        // $typeName, which is blanked because the edge has another shape. Channels are shown if
        // they are public or the user belongs to them; their pod keys are cut down to visible
        // nodes, while the message count covers the whole channel.
        return {
          nodes: live.map((pod) => nodeOf(store, pod)),
          edges: bindings(store)
            .filter(
              ({ sourcePodKey, targetPodKey, status }) =>
                isShown.has(sourcePodKey) && isShown.has(targetPodKey) && status !== 'revoked',
            )
            .map(({ sourcePodKey: source, targetPodKey: target, ...binding }) => ({
              ...binding,
              $typeName: undefined,
              source,
              target,
            })),
          channels: channels(store)
            .filter(
              ({ id, orgId, visibility }) =>
                orgId === org.id &&
                (visibility === 'public' || membershipIn(store, id, user.id) !== undefined),
            )
            .map(({ id, name, description, podKeys, isArchived }) => ({
              id,
              name,
              description,
              podKeys: podKeys.filter((podKey) => isShown.has(podKey)),
              messageCount: messagesOf(store, id).length,
              isArchived,
            })),
          runners: runners(store)
            .filter(({ organizationId }) => organizationId === org.id)
            .map((runner) => {
              // Goes through runnerMessage rather than the record, to get the values in the form
              // in which clients see them, and then keeps just these five.
              const { id, status, nodeId, maxConcurrentPods, currentPods } = runnerMessage(store, runner);
              return { id, status, nodeId, maxConcurrentPods, currentPods };
            }),
        };
      },

      getTicketPods({ orgSlug, ticketSlug, activeOnly }, context) {
        const { org } = access.member(context, orgSlug);
        return { pods: podsOfTicket(org.id, ticketSlug, activeOnly) };
      },

      batchGetTicketPods({ orgSlug, ticketSlugs, activeOnly }, context) {
        const { org } = access.member(context, orgSlug);
        // The result is keyed by slug, so a slug asked for twice appears once. Errors aren't
        // caught per ticket: one that cannot be resolved fails the whole batch.
        return {
          tickets: Object.fromEntries(
            ticketSlugs.map((slug) => [slug, { pods: podsOfTicket(org.id, slug, activeOnly) }]),
          ),
        };
      },

      createPodForTicket({ orgSlug, ...wish }, context) {
        const { org, user } = access.member(context, orgSlug);
        // A pod can be created without a ticket elsewhere, so the requirement has to be made here,
        // before the wish is handed to createPodFor.
        if (!wish.ticketSlug) throw notFound('Ticket');
        return { pod: podMessage(store, createPodFor(backend, org, user, wish)) };
      },
    });
  },
};

/**
 * Flattens the pod's agent, ticket, repository and runner into one level. Each of them may be
 * missing, also a runner that is no longer stored; its fields are then undefined and the node is
 * still shown.
 */
function nodeOf(store: Store, pod: PodRecord) {
  const runner = runners(store).get(pod.runnerId);
  const { podKey, status, alias, agentStatus, model, title, startedAt, runnerId, createdById } = pod;
  return {
    podKey,
    status,
    alias,
    agentStatus,
    agentSlug: pod.agent?.slug,
    model,
    title,
    runnerId,
    runnerNodeId: runner?.nodeId,
    runnerStatus: runner?.status,
    ticketId: pod.ticket?.id,
    ticketSlug: pod.ticket?.slug,
    ticketTitle: pod.ticket?.title,
    repositoryId: pod.repository?.id,
    createdById,
    startedAt,
  };
}
