// A runner (a machine that hosts pods) as screens and stores read it, and its way to and from the message.
import { type Runner, RunnerSchema } from '@corvantile/schema/runner_api';
import { messageOf } from '../messages/encoded.ts';
import { nonEmpty, optionalInt64, optionalNumber } from '../messages/ids.ts';
import { type JsonObject, parseJsonObject } from '../messages/json-text.ts';

export interface RunnerHostInfo extends JsonObject {
  os?: string;
  arch?: string;
  cpu_cores?: number;
  /** Bytes. */
  memory?: number;
}

/**
 * Ids are plain numbers here and 64-bit integers in the message, so they stay exact only up to
 * 2^53 - 1. A field added here, even an optional one, stops `runnerToCache` from compiling until
 * it is mapped there, because its `satisfies` asks for each key.
 */
export interface CachedRunner {
  id: number;
  /** The runner's node identifier; this machine's own runner is recognised by it. */
  node_id: string;
  description?: string;
  /** "online", "offline", "maintenance" or "busy". */
  status: string;
  last_heartbeat?: string;
  current_pods: number;
  /**
   * `RunnerCache` offers a runner for new pods only while `current_pods` is strictly below this:
   * with a limit of 5, a runner with 4 pods qualifies and one with 5 doesn't.
   */
  max_concurrent_pods: number;
  runner_version?: string;
  is_enabled: boolean;
  visibility?: string;
  registered_by_user_id?: number;
  host_info?: RunnerHostInfo;
  /** Slugs of the agents that it can run. */
  available_agents?: string[];
  agent_versions?: { slug: string; version: string; path?: string }[];
  tags?: string[];
  created_at?: string;
  updated_at?: string;
}

/**
 * Gives a copy, so that the record doesn't share its array with the message. An empty list becomes
 * undefined, which `JSON.stringify` leaves out of the record's text; `runnerToProtoRunner` turns
 * it back into an empty list.
 */
function nonEmptyList<Item>(list: readonly Item[]): Item[] | undefined {
  return list.length > 0 ? [...list] : undefined;
}

export function runnerToCache(runner: Runner): CachedRunner {
  return {
    id: Number(runner.id),
    node_id: runner.nodeId,
    description: nonEmpty(runner.description),
    status: runner.status,
    last_heartbeat: runner.lastHeartbeat,
    current_pods: runner.currentPods,
    max_concurrent_pods: runner.maxConcurrentPods,
    runner_version: runner.runnerVersion,
    is_enabled: runner.isEnabled,
    visibility: runner.visibility,
    registered_by_user_id: optionalNumber(runner.registeredByUserId),
    host_info: parseJsonObject(runner.hostInfoJson),
    available_agents: nonEmptyList(runner.availableAgents),
    agent_versions: nonEmptyList(
      runner.agentVersions.map((agent) => ({
        slug: agent.slug,
        version: agent.version,
        path: nonEmpty(agent.path),
      })),
    ),
    tags: nonEmptyList(runner.tags),
    created_at: runner.createdAt,
    updated_at: runner.updatedAt,
  } satisfies Record<keyof CachedRunner, unknown>;
}

export function stringifyHost(hostInfo: RunnerHostInfo | undefined | null): string {
  if (!hostInfo) return '';
  try {
    // `JSON.stringify` throws on a cycle or a bigint and gives undefined when a `toJSON` method
    // does. Each of these ends as empty text, so odd host details don't keep the rest of the
    // runner from being encoded.
    return JSON.stringify(hostInfo) ?? '';
  } catch {
    return '';
  }
}

/**
 * Required fields have defaults too, so a record that lacks them at run time still encodes:
 * without an id it goes out as 0n. `??` replaces only null and undefined, so 0 pods and a disabled
 * runner keep their values. An id with a fraction makes `BigInt` throw.
 */
export function runnerToProtoRunner(runner: CachedRunner): Runner {
  return messageOf(RunnerSchema, {
    id: BigInt(runner.id ?? 0),
    nodeId: runner.node_id ?? '',
    description: runner.description ?? '',
    status: runner.status ?? '',
    lastHeartbeat: runner.last_heartbeat ?? '',
    currentPods: runner.current_pods ?? 0,
    maxConcurrentPods: runner.max_concurrent_pods ?? 0,
    runnerVersion: runner.runner_version ?? '',
    isEnabled: runner.is_enabled ?? false,
    visibility: runner.visibility ?? '',
    registeredByUserId: optionalInt64(runner.registered_by_user_id),
    hostInfoJson: stringifyHost(runner.host_info),
    availableAgents: runner.available_agents ?? [],
    agentVersions: runner.agent_versions ?? [],
    tags: runner.tags ?? [],
    createdAt: runner.created_at ?? '',
    updatedAt: runner.updated_at ?? '',
    // Not part of the record.
    organizationId: undefined,
  });
}
