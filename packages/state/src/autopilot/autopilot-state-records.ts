// Controllers and iterations as the autopilot cache keeps them. They come in two forms, from the service's replies
// and from the core's snapshots, and each form leaves out fields that the other has.
import type { AutopilotController, GetIterationsResponse } from '@corvantile/schema/autopilot';
import {
  type AutopilotControllerSnapshot,
  AutopilotControllerSnapshotSchema,
  type AutopilotIterationSnapshot,
  AutopilotIterationSnapshotSchema,
} from '@corvantile/schema/autopilot_state';
import { messageOf } from '../messages/encoded.ts';
import { nonEmpty, optionalInt64, optionalNumber } from '../messages/ids.ts';
import {
  type CachedAutopilotController,
  type CachedAutopilotIteration,
  controllerSnapshotToCache,
  iterationSnapshotToCache,
} from './autopilot-records.ts';

/**
 * Has room for the fields of both forms. Nearly all are optional, as neither form fills them all;
 * defaults are left to `controllerView`, so that "not told" stays distinct from a value.
 */
export interface StoredController {
  id?: number;
  autopilot_controller_key: string;
  pod_key: string;
  /**
   * Comes with snapshots only, as do the timeouts, the thresholds, `control_agent_slug` and
   * `updated_at`. A fetched controller merged over the record leaves these as they were.
   */
  status?: string;
  phase?: string;
  prompt?: string;
  current_iteration?: number;
  max_iterations?: number;
  iteration_timeout_sec?: number;
  no_progress_threshold?: number;
  same_error_threshold?: number;
  approval_timeout_min?: number;
  control_agent_slug?: string;
  circuit_breaker?: { state?: string; reason?: string };
  /**
   * Set by the service's form alone, and always to false; screens tell a takeover by the phase.
   */
  user_takeover?: boolean;
  created_at?: string;
  updated_at?: string;
}

/**
 * The same facts have two sets of names: a reply fills `iteration`, `phase`, `summary` and
 * `created_at`, a snapshot `iteration_number`, `status`, `result` and `started_at`. Because the
 * cache replaces iterations whole, one record doesn't mix the sets. Read them through
 * `cacheToIterationSnapshot`, which knows both.
 */
export interface StoredIteration {
  id: number;
  controller_key: string;
  autopilot_controller_id?: number;
  iteration?: number;
  phase?: string;
  summary?: string;
  created_at?: string;
  iteration_number?: number;
  status?: string;
  result?: string;
  started_at?: string;
  completed_at?: string;
}

/** Every field of the form is named, absent ones too: laid over a record, they take the old values away. */
export function controllerToCache(controller: AutopilotController): StoredController {
  // `||` rather than `??` for the circuit breaker: an empty state counts as missing too and
  // becomes "closed".
  return {
    id: 0,
    autopilot_controller_key: controller.autopilotControllerKey,
    pod_key: controller.podKey,
    phase: controller.phase,
    current_iteration: controller.currentIteration,
    max_iterations: controller.maxIterations,
    circuit_breaker: {
      state: controller.circuitBreaker?.state || 'closed',
      reason: nonEmpty(controller.circuitBreaker?.reason),
    },
    user_takeover: false,
    prompt: nonEmpty(controller.prompt),
    created_at: controller.createdAt,
  };
}

/**
 * Absent fields are named as undefined here as well, so a merge clears them. A snapshot with
 * neither state nor reason sets the whole circuit breaker to undefined instead of an object with
 * two empty fields; `controllerView` then shows "closed".
 */
export function snapshotToController(snapshot: AutopilotControllerSnapshot): StoredController {
  const { circuitBreakerState: state, circuitBreakerReason: reason } = snapshot;
  return {
    autopilot_controller_key: snapshot.autopilotControllerKey,
    pod_key: snapshot.podKey,
    status: snapshot.status,
    phase: snapshot.phase,
    prompt: snapshot.prompt,
    max_iterations: optionalNumber(snapshot.maxIterations),
    iteration_timeout_sec: optionalNumber(snapshot.iterationTimeoutSec),
    no_progress_threshold: optionalNumber(snapshot.noProgressThreshold),
    same_error_threshold: optionalNumber(snapshot.sameErrorThreshold),
    approval_timeout_min: optionalNumber(snapshot.approvalTimeoutMin),
    current_iteration: optionalNumber(snapshot.currentIteration),
    control_agent_slug: snapshot.controlAgentSlug,
    circuit_breaker: state || reason ? { state, reason } : undefined,
    created_at: snapshot.createdAt,
    updated_at: snapshot.updatedAt,
  };
}

/**
 * The way out, to windows and to views. Empty texts are sent as absent fields, so a prompt of ""
 * and no prompt arrive alike. The two keys are sent even when empty.
 */
export function cacheToControllerSnapshot(controller: StoredController): AutopilotControllerSnapshot {
  return messageOf(AutopilotControllerSnapshotSchema, {
    autopilotControllerKey: controller.autopilot_controller_key ?? '',
    podKey: controller.pod_key ?? '',
    status: nonEmpty(controller.status),
    phase: nonEmpty(controller.phase),
    prompt: nonEmpty(controller.prompt),
    maxIterations: optionalInt64(controller.max_iterations),
    iterationTimeoutSec: optionalInt64(controller.iteration_timeout_sec),
    noProgressThreshold: optionalInt64(controller.no_progress_threshold),
    sameErrorThreshold: optionalInt64(controller.same_error_threshold),
    approvalTimeoutMin: optionalInt64(controller.approval_timeout_min),
    currentIteration: optionalInt64(controller.current_iteration),
    controlAgentSlug: nonEmpty(controller.control_agent_slug),
    circuitBreakerState: nonEmpty(controller.circuit_breaker?.state),
    circuitBreakerReason: nonEmpty(controller.circuit_breaker?.reason),
    createdAt: nonEmpty(controller.created_at),
    updatedAt: nonEmpty(controller.updated_at),
  });
}

/**
 * The item has no controller key of its own here, so the caller has to pass the one that it asked
 * for or that the event named.
 */
export function iterationToCache(
  iteration: GetIterationsResponse['items'][number],
  controllerKey: string,
): StoredIteration {
  return {
    id: Number(iteration.id),
    autopilot_controller_id: 0,
    iteration: Number(iteration.iterationNumber),
    phase: iteration.status,
    summary: nonEmpty(iteration.result),
    created_at: iteration.startedAt ?? '',
    controller_key: controllerKey,
  };
}

/**
 * Keeps the snapshot's own names, `status` and not `phase`. Unlike a reply, a snapshot also brings
 * the time of completion.
 */
export function snapshotToIteration(snapshot: AutopilotIterationSnapshot): StoredIteration {
  return {
    id: Number(snapshot.id),
    controller_key: snapshot.controllerKey,
    iteration_number: optionalNumber(snapshot.iterationNumber),
    status: snapshot.status,
    result: snapshot.result,
    started_at: snapshot.startedAt,
    completed_at: snapshot.completedAt,
  };
}

/**
 * Takes the reply's name first and the snapshot's where that is absent. For a fetched iteration 4
 * that hasn't started, `iteration` 4 gives 4n, and `created_at` "" is not nullish, so it is chosen
 * and then dropped by `nonEmpty`: the start is sent as absent.
 */
export function cacheToIterationSnapshot(iteration: StoredIteration): AutopilotIterationSnapshot {
  return messageOf(AutopilotIterationSnapshotSchema, {
    id: BigInt(iteration.id ?? 0),
    controllerKey: iteration.controller_key ?? '',
    iterationNumber: optionalInt64(iteration.iteration ?? iteration.iteration_number),
    status: nonEmpty(iteration.phase ?? iteration.status),
    result: nonEmpty(iteration.summary ?? iteration.result),
    startedAt: nonEmpty(iteration.created_at ?? iteration.started_at),
    completedAt: nonEmpty(iteration.completed_at),
  });
}

/** What screens read of a stored controller. */
export function controllerView(controller: StoredController): CachedAutopilotController {
  // Goes by way of the snapshot, so that the core and a window, which has the record from a
  // snapshot, show the same. It costs `id` and `user_takeover`, which come out as 0 and false.
  return controllerSnapshotToCache(cacheToControllerSnapshot(controller));
}

/**
 * The detour also brings the two sets of names together: whichever one the record uses, screens
 * find `iteration`, `phase` and `summary`.
 */
export function iterationView(iteration: StoredIteration): CachedAutopilotIteration {
  return iterationSnapshotToCache(cacheToIterationSnapshot(iteration));
}
