// Pods: lists, creation, and the addresses at which their programs are reached.
import { PodService } from '@corvantile/schema/pod';
import type { Service } from '../backend.ts';
import { page } from '../frame/paging.ts';
import { notFound, problem } from '../frame/problem.ts';
import { createPodFor } from '../pods/new-pod.ts';
import { steerablePod } from '../records/pod-access.ts';
import { isLive, podByKey, podMessage, pods } from '../records/pods.ts';
import { seedPods } from '../seed/pods.ts';

/**
 * Answers for pods: finding them, creating them, steering them and connecting to them. Methods
 * that act on an existing pod get it from steerablePod, which takes the request's context and so
 * decides who may; reading asks for membership only. Changes to alias and restart behaviour are
 * stored first and then published to the organisation, so that listeners who read the pod again
 * find the new value.
 */
export const podService: Service = {
  routes(router, backend) {
    const { store, access, events } = backend;
    router.service(PodService, {
      listPods({ orgSlug, status, createdById, runnerId, limit, offset }, context) {
        const { org } = access.member(context, orgSlug);
        // Several statuses come as one text separated by commas. Empty parts are dropped, so a
        // missing status, '' and ',' all mean no filter, and "running," means just "running".
        const statuses = status?.split(',').filter(Boolean) ?? [];
        const found = pods(store).filter(
          (pod) =>
            pod.orgId === org.id &&
            (statuses.length === 0 || statuses.includes(pod.status)) &&
            (createdById === undefined || pod.createdById === createdById) &&
            (runnerId === undefined || pod.runnerId === runnerId),
        );
        // The times are compared as text, which gives the order in time as long as they share one
        // ISO format. Sorting comes before paging, so that the first page holds the newest pods of
        // all.
        const newestFirst = found.sort((one, other) => other.createdAt.localeCompare(one.createdAt));
        const { items, ...rest } = page(newestFirst, { limit, offset });
        // Messages are built for the items of this page only.
        return { ...rest, items: items.map((pod) => podMessage(store, pod)) };
      },

      getPod({ orgSlug, podKey }, context) {
        const { org } = access.member(context, orgSlug);
        const pod = podByKey(store, org.id, podKey);
        if (!pod) throw notFound(`Pod "${podKey}"`);
        return podMessage(store, pod);
      },

      createPod({ orgSlug, ...wish }, context) {
        const { org, user } = access.member(context, orgSlug);
        // Starting from another pod needs the right to steer that one too. The pod returned isn't
        // used; the call is there to refuse.
        if (wish.sourcePodKey) steerablePod(backend, context, { orgSlug, podKey: wish.sourcePodKey });
        return { pod: podMessage(store, createPodFor(backend, org, user, wish)) };
      },

      terminatePod(request, context) {
        const pod = steerablePod(backend, context, request);
        // Ending a pod twice isn't an error: the second request gets a message and leaves the pod
        // as it is.
        if (!isLive(pod)) return { message: 'The pod had already ended' };
        backend.pods.end(pod.podKey, 'terminated');
        return { message: 'The pod was terminated' };
      },

      updatePodAlias(request, context) {
        const pod = steerablePod(backend, context, request);
        if (request.alias === undefined) return { message: 'Nothing to change' };
        // No alias in the request means no change, handled above, whereas a blank one becomes
        // undefined and takes the alias away. Longer ones are cut to 100 characters instead of
        // being refused.
        const alias = request.alias.trim().slice(0, 100) || undefined;
        pods(store).change(pod.id, { alias });
        events.publish(pod.orgId, 'pod:alias_changed', { podKey: pod.podKey, alias });
        return { message: 'The alias was changed' };
      },

      updatePodPerpetual(request, context) {
        const { id, orgId, podKey } = steerablePod(backend, context, request);
        const { perpetual } = request;
        pods(store).change(id, { perpetual });
        events.publish(orgId, 'pod:perpetual_changed', { podKey, perpetual });
        return { message: perpetual ? 'The pod restarts when it ends' : 'The pod no longer restarts' };
      },

      getPodConnection(request, context) {
        const pod = steerablePod(backend, context, request);
        if (pod.status !== 'running') throw problem('FAILED_PRECONDITION', 'pod is not active');
        const relays = backend.address.replace('http', 'ws');
        // Made for this one pod, and valid for both relay addresses below.
        const token = backend.relay.tokenFor(pod.podKey);
        return {
          podKey: pod.podKey,
          relayUrl: `${relays}/relay`,
          token,
          // Every runner of this service is on this machine, so its own relay is there too.
          localRelayUrl: `${relays}/local-relay`,
          localToken: token,
          localRelayNodeId: podMessage(store, pod).runner?.nodeId ?? '',
        };
      },
    });
  },

  seed: seedPods,
};
