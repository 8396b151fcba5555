// Autopilot controllers, their iterations and their thinking as screens and stores read them.
import type { AutopilotController } from '@corvantile/schema/autopilot';
import {
  type AutopilotControllerSnapshot,
  AutopilotControllerSnapshotSchema,
  type AutopilotIterationSnapshot,
  AutopilotIterationSnapshotSchema,
} from '@corvantile/schema/autopilot_state';
import { messageOf } from '../messages/encoded.ts';
import { nonEmpty, optionalInt64, optionalNumber } from '../messages/ids.ts';

/** In these phases a controller drives its pod or waits for the user; in all others it has ended. */
export const ACTIVE_AUTOPILOT_PHASES: readonly string[] = [
  'initializing',
  'running',
  'paused',
  'user_takeover',
  'waiting_approval',
];

/**
 * What screens get, with gaps already filled: required fields have a value even where the state
 * has none. It is made by `fromProtoController` from the service's form, and by
 * `controllerSnapshotToCache` from the state's.
 */
export interface CachedAutopilotController {
  /** 0 in every record read from the state. */
  id: number;
  autopilot_controller_key: string;
  pod_key: string;
  /** An active phase, or "completed", "failed", "stopped" or "max_iterations". */
  phase: string;
  current_iteration: number;
  max_iterations: number;
  /**
   * From the state a missing `state` reads "closed"; from `fromProtoController` it is an empty
   * text.
   */
  circuit_breaker: { state: string; reason?: string };
  /** False in every record read from the state: there it follows from the phase. */
  user_takeover: boolean;
  prompt?: string;
  /**
   * This and `last_iteration_at` come from the service's form alone; a snapshot has no fields for
   * them, so they are absent in records read from the state.
   */
  started_at?: string;
  last_iteration_at?: string;
  created_at: string;
}

export interface CachedAutopilotIteration {
  id: number;
  /**
   * 0 in records read from the state, where an iteration belongs to its controller by key.
   */
  autopilot_controller_id: number;
  /**
   * The iteration's number within its controller, not its id.
   */
  iteration: number;
  /** "prompt", "started", "control_running", "action_sent", "completed" or "error". */
  phase: string;
  summary?: string;
  /**
   * This and `duration_ms` are left unset by `iterationSnapshotToCache`.
   */
  files_changed?: string[];
  duration_ms?: number;
  /**
   * Taken from the time at which the iteration started; empty when that isn't known.
   */
  created_at: string;
}

/**
 * Parsed from JSON text and cast without a check of its fields, so a reader has to expect that any
 * of them is absent.
 */
export interface CachedAutopilotThinking {
  iteration?: number;
  /** "CONTINUE", "TASK_COMPLETED", "NEED_HUMAN_HELP", "GIVE_UP", or "continue", "completed", "need_help", "give_up". */
  decision_type?: string;
  reasoning?: string;
  /** From 0 to 1. */
  confidence?: number;
  action?: { type?: string; content?: string; reason?: string };
  help_request?: { reason?: string; context?: string; terminal_excerpt?: string };
  progress?: {
    summary?: string;
    completed_steps?: string[];
    remaining_steps?: string[];
    /** From 0 to 100. */
    percent?: number;
  };
}

/** A controller of the service as a record. */
export function fromProtoController(controller: AutopilotController): CachedAutopilotController {
  // The `satisfies` clause at the end makes the compiler ask for each field of the interface,
  // optional ones included: a field added there has to be named here as well.
  return {
    id: Number(controller.id),
    autopilot_controller_key: controller.autopilotControllerKey,
    pod_key: controller.podKey,
    phase: controller.phase,
    current_iteration: controller.currentIteration,
    max_iterations: controller.maxIterations,
    circuit_breaker: {
      state: controller.circuitBreaker?.state ?? '',
      reason: nonEmpty(controller.circuitBreaker?.reason),
    },
    user_takeover: controller.userTakeover,
    prompt: nonEmpty(controller.prompt),
    started_at: controller.startedAt,
    last_iteration_at: controller.lastIterationAt,
    created_at: controller.createdAt,
  } satisfies Record<keyof CachedAutopilotController, unknown>;
}

/**
 * Loses `id`, `user_takeover`, `started_at` and `last_iteration_at`, for which it names no
 * snapshot fields. A record that goes through here and back through `controllerSnapshotToCache`
 * has id 0 and `user_takeover` false.
 */
export function controllerToProto(controller: CachedAutopilotController): AutopilotControllerSnapshot {
  return messageOf(AutopilotControllerSnapshotSchema, {
    autopilotControllerKey: controller.autopilot_controller_key,
    podKey: controller.pod_key,
    phase: controller.phase,
    prompt: controller.prompt,
    maxIterations: optionalInt64(controller.max_iterations),
    currentIteration: optionalInt64(controller.current_iteration),
    circuitBreakerState: controller.circuit_breaker?.state,
    circuitBreakerReason: controller.circuit_breaker?.reason,
    createdAt: controller.created_at,
    // Not part of the record.
    controlAgentSlug: undefined,
    status: undefined,
    updatedAt: undefined,
    iterationTimeoutSec: undefined,
    noProgressThreshold: undefined,
    sameErrorThreshold: undefined,
    approvalTimeoutMin: undefined,
  });
}

/**
 * Fills in what the snapshot lacks. One with just its two keys becomes phase "", 0 of 0
 * iterations, a "closed" circuit breaker and an empty creation time; phase "" isn't among the
 * active ones. The `satisfies` clause leaves out the two times that a snapshot can't supply.
 */
export function controllerSnapshotToCache(snapshot: AutopilotControllerSnapshot): CachedAutopilotController {
  return {
    id: 0,
    autopilot_controller_key: snapshot.autopilotControllerKey,
    pod_key: snapshot.podKey,
    phase: snapshot.phase ?? '',
    current_iteration: optionalNumber(snapshot.currentIteration) ?? 0,
    max_iterations: optionalNumber(snapshot.maxIterations) ?? 0,
    circuit_breaker: {
      state: snapshot.circuitBreakerState ?? 'closed',
      reason: snapshot.circuitBreakerReason,
    },
    user_takeover: false,
    prompt: snapshot.prompt,
    created_at: snapshot.createdAt ?? '',
  } satisfies Record<Exclude<keyof CachedAutopilotController, 'started_at' | 'last_iteration_at'>, unknown>;
}

/**
 * The numeric controller id goes into the key's field as text, 7 as "7", and the way back doesn't
 * read it. `BigInt` throws for an id that isn't a whole number.
 */
export function iterationToProto(iteration: CachedAutopilotIteration): AutopilotIterationSnapshot {
  return messageOf(AutopilotIterationSnapshotSchema, {
    id: BigInt(iteration.id),
    controllerKey:
      iteration.autopilot_controller_id === undefined ? '' : String(iteration.autopilot_controller_id),
    iterationNumber: optionalInt64(iteration.iteration),
    status: iteration.phase,
    result: iteration.summary,
    startedAt: iteration.created_at,
    // Not part of the record.
    completedAt: undefined,
  });
}

/**
 * The names change on the way: `status` becomes `phase`, `result` becomes `summary` and
 * `startedAt` becomes `created_at`. A 64-bit id becomes a number, exact up to 2^53 - 1.
 */
export function iterationSnapshotToCache(snapshot: AutopilotIterationSnapshot): CachedAutopilotIteration {
  return {
    id: Number(snapshot.id),
    autopilot_controller_id: 0,
    iteration: optionalNumber(snapshot.iterationNumber) ?? 0,
    phase: snapshot.status ?? '',
    summary: snapshot.result,
    created_at: snapshot.startedAt ?? '',
  } satisfies Record<Exclude<keyof CachedAutopilotIteration, 'duration_ms' | 'files_changed'>, unknown>;
}
