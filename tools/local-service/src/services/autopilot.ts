// Autopilot controllers: putting one on a pod, steering it, and answering its circuit breaker.

import { create } from '@bufbuild/protobuf';
import type { HandlerContext } from '@connectrpc/connect';
import {
  AutopilotControllerSchema,
  AutopilotControllerService,
  AutopilotIterationSchema,
  CircuitBreakerSchema,
} from '@corvantile/schema/autopilot';
import { followPod, resumeAutopilots, setPhase, startAutopilot } from '../autopilot/autopilot-driver.ts';
import type { Service } from '../backend.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import { autopilotIterations, autopilots, isActive } from '../records/autopilots.ts';
import { steerablePod } from '../records/pod-access.ts';
import { isLive, pods } from '../records/pods.ts';

export const autopilotService: Service = {
  routes(router, backend) {
    const { store, access } = backend;
    // Finds by key within the caller's organisation, so a key of another organisation is simply
    // not found. It also serves directly as the getAutopilotController handler below, so its
    // parameters must keep the shape of a handler: request first, then context.
    const visible = ({ orgSlug, key }: { orgSlug: string; key: string }, context: HandlerContext) => {
      const { org } = access.member(context, orgSlug);
      const autopilot = autopilots(store).find(
        (candidate) => candidate.orgId === org.id && candidate.autopilotControllerKey === key,
      );
      if (!autopilot) throw notFound('Autopilot');
      return autopilot;
    };
    /**
     * The autopilot, in one of the phases in which the request makes sense; refuses users who may not steer its pod.
     */
    const steered = (
      request: { orgSlug: string; key: string },
      context: HandlerContext,
      ...phases: string[]
    ) => {
      // The lookup has to come first, because the pod key for the steering check is taken from the
      // stored autopilot and not from the request.
      const autopilot = visible(request, context);
      steerablePod(backend, context, { orgSlug: request.orgSlug, podKey: autopilot.podKey });
      // With phases given, the current one must be among them; with none, isActive decides.
      // Pausing an autopilot in waiting_approval, for example, is refused with "The autopilot is
      // waiting approval".
      if (phases.length ? !phases.includes(autopilot.phase) : !isActive(autopilot)) {
        throw problem('FAILED_PRECONDITION', `The autopilot is ${autopilot.phase.replaceAll('_', ' ')}`);
      }
      return autopilot;
    };

    router.service(AutopilotControllerService, {
      listAutopilotControllers({ orgSlug }, context) {
        const { org } = access.member(context, orgSlug);
        return {
          items: autopilots(store)
            .filter(({ orgId }) => orgId === org.id)
            .reverse(),
        };
      },

      getAutopilotController: visible,

      createAutopilotController(request, context) {
        const pod = steerablePod(backend, context, request);
        // Zero passes, since an unset protobuf number arrives as 0; startAutopilot receives it
        // unchanged.
        if (request.maxIterations < 0 || request.maxIterations > 100) {
          throw invalid('An autopilot has 1 to 100 iterations');
        }
        return startAutopilot(backend, pod, access.user(context).id, request);
      },

      pauseAutopilotController(request, context) {
        // steered is evaluated as an argument, so a refusal is thrown before setPhase can change
        // anything. The status in the reply is read from what setPhase returns; the other steering
        // methods work the same way.
        return {
          status: setPhase(backend, steered(request, context, 'running'), 'paused').phase,
          action: 'pause',
        };
      },

      resumeAutopilotController(request, context) {
        return {
          status: setPhase(backend, steered(request, context, 'paused'), 'running').phase,
          action: 'resume',
        };
      },

      stopAutopilotController(request, context) {
        // Names no phases, so any autopilot that isActive accepts can be stopped, also one that is
        // paused if that counts as active there.
        return { status: setPhase(backend, steered(request, context), 'stopped').phase, action: 'stop' };
      },

      takeoverAutopilotController(request, context) {
        const autopilot = steered(request, context, 'running', 'paused', 'waiting_approval');
        return { status: setPhase(backend, autopilot, 'user_takeover').phase, action: 'takeover' };
      },

      handbackAutopilotController(request, context) {
        const autopilot = steered(request, context, 'user_takeover');
        // Control goes back to running whatever the phase was before the takeover: an autopilot
        // that was paused when the user took over runs on after the handback.
        return { status: setPhase(backend, autopilot, 'running').phase, action: 'handback' };
      },

      approveAutopilotController(request, context) {
        const autopilot = steered(request, context, 'waiting_approval');
        // The approval request also carries the refusal: without continueExecution the autopilot
        // is stopped and the additional iterations are ignored.
        if (!request.continueExecution) {
          return { status: setPhase(backend, autopilot, 'stopped').phase, action: 'approve' };
        }
        // The limit grows by the granted iterations and never shrinks: 10 plus 5 gives 15, while
        // 10 plus -3 stays 10. The breaker is replaced by a new closed one in the same call, so
        // the autopilot doesn't go back to running with the old breaker state.
        const { phase } = setPhase(backend, autopilot, 'running', {
          maxIterations: autopilot.maxIterations + Math.max(0, request.additionalIterations),
          circuitBreaker: create(CircuitBreakerSchema, { state: 'closed' }),
        });
        return { status: phase, action: 'approve' };
      },

      getIterations(request, context) {
        // Uses visible and not steered: membership is enough to read the iterations, in whatever
        // phase the autopilot is.
        const { id } = visible(request, context);
        return { items: autopilotIterations(store).filter(({ controllerId }) => controllerId === id) };
      },
    });
  },

  /** An autopilot that was paused half-way, on a pod of the owner. */
  seed({ store }, { org, owner, minutesAgo }) {
    // The pods must be seeded before this runs. Without a live pod of the owner in acp mode there
    // is nothing to attach to, and no autopilot is seeded.
    const pod = pods(store).find(
      (candidate) =>
        isLive(candidate) && candidate.createdById === owner.id && candidate.interactionMode === 'acp',
    );
    if (!pod) return;
    const results = [
      'Found the two places that load timetables',
      'Stored the next two crossings on the device',
    ];
    // currentIteration is taken from results so that it agrees with the iteration records added
    // below; a third result would raise both. The limit of 10 leaves room to resume.
    const message = create(AutopilotControllerSchema, {
      autopilotControllerKey: 'ap-demonstration',
      podKey: pod.podKey,
      phase: 'paused',
      currentIteration: results.length,
      maxIterations: 10,
      circuitBreaker: { state: 'closed' },
      prompt: pod.prompt || 'Finish the task of this pod',
      startedAt: minutesAgo(14),
      lastIterationAt: minutesAgo(6),
      createdAt: minutesAgo(14),
    });
    // The message holds what clients see; the fields after it exist for the service. The id that
    // the store assigns links the iterations to this autopilot.
    const { id } = autopilots(store).add({
      ...message,
      orgId: org.id,
      createdById: owner.id,
      iterationTimeoutSec: 300,
      noProgressThreshold: 3,
      approvalTimeoutMin: 30,
      turn: 1,
    });
    // Iterations count from 1 while the index counts from 0. Their starts lie 4 minutes apart: 14
    // - 0 * 4 = 14 minutes ago and 14 - 1 * 4 = 10 minutes ago, both before lastIterationAt at 6.
    for (const [index, result] of results.entries()) {
      autopilotIterations(store).add({
        ...create(AutopilotIterationSchema, {
          iterationNumber: index + 1,
          status: 'completed',
          result,
          startedAt: minutesAgo(14 - index * 4),
        }),
        controllerId: id,
      });
    }
  },

  start(backend) {
    // Existing autopilots are taken up once, before followPod is attached to pod changes. What
    // onChange returns is handed on to the caller of start.
    resumeAutopilots(backend);
    return backend.pods.onChange((pod) => followPod(backend, pod));
  },
};
