// A pod (one agent session on a runner) as every screen and store reads it, and its way to and from the message.
import { type Pod, PodSchema } from '@corvantile/schema/pod';
import { messageOf } from '../messages/encoded.ts';
import { optionalInt64, optionalNumber } from '../messages/ids.ts';

/**
 * If events come to carry a further field, toldByEvents in the pod cache must list it too;
 * otherwise a reply asked for before the event puts the old value back.
 */
export interface CachedPod {
  /**
   * A plain number, because JSON.stringify, which the cache uses on these records, throws on a
   * bigint. Exact up to 2^53 - 1.
   */
  id: number;
  pod_key: string;
  /** "initializing", "running", "paused", "terminated", "failed", "completed" or "error". */
  status: string;
  /** "executing", "waiting" or "idle". */
  agent_status?: string;
  /**
   * May be empty text as well as undefined: an alias event without an alias makes the cache store
   * ''.
   */
  alias?: string;
  title?: string;
  /**
   * Undefined as a whole when the message names no runner. The same goes for agent, repository,
   * ticket, loop and created_by.
   */
  runner?: { id?: number; node_id?: string; status?: string };
  agent?: { name?: string; slug?: string };
  repository?: { id?: number; name?: string; slug?: string; provider_type?: string };
  ticket?: { id?: number; slug?: string; title?: string };
  loop?: { id?: number; name?: string; slug?: string };
  created_by?: { id?: number; username?: string; name?: string };
  prompt?: string;
  branch_name?: string;
  sandbox_path?: string;
  /** "pty" for a terminal pod, "acp" for an agent-protocol pod. */
  interaction_mode?: string;
  perpetual?: boolean;
  restart_count?: number;
  /**
   * Times are kept as the text that the message holds, here and in the four fields below, and are
   * not parsed.
   */
  last_restart_at?: string;
  started_at?: string;
  finished_at?: string;
  last_activity?: string;
  created_at?: string;
  /**
   * Outlasts later status changes: the cache replaces it only when an event or a reply brings
   * another value.
   */
  error_code?: string;
  error_message?: string;
  /** The pod that resumed this one. */
  resumed_by_pod_key?: string;
}

/**
 * Unlike the mesh converters, this keeps empty texts and zeros as they are, so that podToProtoPod
 * can give an equal message back. An id of 0n becomes 0, and an unset one stays undefined. The
 * satisfies clause makes a forgotten key of CachedPod a compile error.
 */
export function podToCache(pod: Pod): CachedPod {
  const { runner, agent, repository, ticket, loop, createdBy } = pod;
  return {
    id: Number(pod.id),
    pod_key: pod.podKey,
    status: pod.status,
    agent_status: pod.agentStatus,
    alias: pod.alias,
    title: pod.title,
    runner: runner && { id: optionalNumber(runner.id), node_id: runner.nodeId, status: runner.status },
    agent: agent && { name: agent.name, slug: agent.slug },
    repository: repository && {
      id: optionalNumber(repository.id),
      name: repository.name,
      slug: repository.slug,
      provider_type: repository.providerType,
    },
    ticket: ticket && { id: optionalNumber(ticket.id), slug: ticket.slug, title: ticket.title },
    loop: loop && { id: optionalNumber(loop.id), name: loop.name, slug: loop.slug },
    created_by: createdBy && {
      id: optionalNumber(createdBy.id),
      username: createdBy.username,
      name: createdBy.name,
    },
    prompt: pod.prompt,
    branch_name: pod.branchName,
    sandbox_path: pod.sandboxPath,
    interaction_mode: pod.interactionMode,
    perpetual: pod.perpetual,
    restart_count: pod.restartCount,
    last_restart_at: pod.lastRestartAt,
    started_at: pod.startedAt,
    finished_at: pod.finishedAt,
    last_activity: pod.lastActivity,
    created_at: pod.createdAt,
    error_code: pod.errorCode,
    error_message: pod.errorMessage,
    resumed_by_pod_key: pod.resumedByPodKey,
  } satisfies Record<keyof CachedPod, unknown>;
}

/**
 * The way back, which has to mirror podToCache field by field. A linked thing that is undefined
 * stays unset through the && and does not turn into an empty message.
 */
export function podToProtoPod(pod: CachedPod): Pod {
  const { runner, agent, repository, ticket, loop, created_by } = pod;
  // messageOf demands that each field of the pod message be named, so a new one in the schema
  // stops the build here until it is mapped. That check does not reach into runner, ticket and the
  // other nested objects: what is left out there goes unnoticed. An id missing at run time becomes
  // 0n, as BigInt(undefined) would throw.
  return messageOf(PodSchema, {
    id: BigInt(pod.id ?? 0),
    podKey: pod.pod_key,
    status: pod.status,
    agentStatus: pod.agent_status,
    alias: pod.alias,
    title: pod.title,
    runner: runner && { id: optionalInt64(runner.id), nodeId: runner.node_id, status: runner.status },
    agent: agent && { name: agent.name, slug: agent.slug },
    repository: repository && {
      id: optionalInt64(repository.id),
      name: repository.name,
      slug: repository.slug,
      providerType: repository.provider_type,
    },
    ticket: ticket && { id: optionalInt64(ticket.id), slug: ticket.slug, title: ticket.title },
    loop: loop && { id: optionalInt64(loop.id), name: loop.name, slug: loop.slug },
    createdBy: created_by && {
      id: optionalInt64(created_by.id),
      username: created_by.username,
      name: created_by.name,
    },
    prompt: pod.prompt,
    branchName: pod.branch_name,
    sandboxPath: pod.sandbox_path,
    interactionMode: pod.interaction_mode,
    perpetual: pod.perpetual,
    restartCount: pod.restart_count,
    lastRestartAt: pod.last_restart_at,
    startedAt: pod.started_at,
    finishedAt: pod.finished_at,
    lastActivity: pod.last_activity,
    createdAt: pod.created_at,
    errorCode: pod.error_code,
    errorMessage: pod.error_message,
    resumedByPodKey: pod.resumed_by_pod_key,
  });
}
