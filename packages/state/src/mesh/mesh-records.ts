// The mesh: pods as nodes, bindings between them as edges, the channels they share and the runners they run on.
import { type MeshTopology, MeshTopologySchema } from '@corvantile/schema/mesh';
import { messageOf } from '../messages/encoded.ts';
import { nonEmpty, optionalInt64 } from '../messages/ids.ts';

/**
 * Taken from the element types of the topology's own lists, so these four follow the schema when a
 * field there changes its type.
 */
type NodeMessage = MeshTopology['nodes'][number];
type EdgeMessage = MeshTopology['edges'][number];
type ChannelMessage = MeshTopology['channels'][number];
type RunnerMessage = MeshTopology['runners'][number];

/**
 * A text that is empty in the message is undefined in the optional fields here, and JSON.stringify
 * leaves such a key out. The required texts, pod_key and status, are taken over even when empty.
 */
export interface CachedMeshNode {
  pod_key: string;
  alias?: string;
  status: string;
  agent_status?: string;
  agent_slug?: string;
  /** 0 when the pod has no runner. */
  runner_id: number;
  model?: string;
  title?: string;
  /**
   * Undefined when nothing is linked, where the message may say 0; repository_id follows the same
   * rule. created_by_id is required and keeps a 0.
   */
  ticket_id?: number;
  ticket_slug?: string;
  ticket_title?: string;
  repository_id?: number;
  created_by_id: number;
  runner_node_id?: string;
  runner_status?: string;
  started_at?: string;
}

/** A binding from one pod to another. */
export interface CachedMeshEdge {
  id: number;
  source: string;
  target: string;
  /** "active", "pending", "revoked" or "expired". */
  status?: string;
  /**
   * Undefined rather than an empty list when there are no scopes, and so is pending_scopes. Code
   * that loops over them needs a fallback.
   */
  granted_scopes?: string[];
  pending_scopes?: string[];
}

export interface CachedMeshChannel {
  id: number;
  name: string;
  description?: string;
  /**
   * Unlike the scopes of an edge, a list without keys stays an empty list.
   */
  pod_keys: string[];
  message_count: number;
  is_archived: boolean;
}

export interface CachedMeshRunner {
  id: number;
  status: string;
  node_id?: string;
  max_concurrent_pods: number;
  current_pods: number;
}

export interface CachedMeshTopology {
  nodes: CachedMeshNode[];
  edges: CachedMeshEdge[];
  channels: CachedMeshChannel[];
  runners: CachedMeshRunner[];
}

/** Ids of linked things: 0 means that there is none. */
function linkedId(id: bigint | undefined): number | undefined {
  // 0n is falsy just as undefined is, so both give undefined, while 7n gives 7. optionalNumber
  // would not do here: it turns 0n into 0, which reads like an id.
  return id ? Number(id) : undefined;
}

function scopes(list: readonly string[]): string[] | undefined {
  // The spread makes a copy, so a change to the record's list does not reach the message.
  return list.length > 0 ? [...list] : undefined;
}

/**
 * The satisfies clause asks for every key of the record, the optional ones too, which the return
 * type alone would not. A field added to CachedMeshNode and forgotten here does not compile; the
 * converters of edges, channels and runners are held to the same.
 */
export function nodeToCache(node: NodeMessage): CachedMeshNode {
  return {
    pod_key: node.podKey,
    alias: nonEmpty(node.alias),
    status: node.status,
    agent_status: nonEmpty(node.agentStatus),
    agent_slug: nonEmpty(node.agentSlug),
    runner_id: Number(node.runnerId),
    model: nonEmpty(node.model),
    title: nonEmpty(node.title),
    ticket_id: linkedId(node.ticketId),
    ticket_slug: nonEmpty(node.ticketSlug),
    ticket_title: nonEmpty(node.ticketTitle),
    repository_id: linkedId(node.repositoryId),
    created_by_id: Number(node.createdById),
    runner_node_id: nonEmpty(node.runnerNodeId),
    runner_status: nonEmpty(node.runnerStatus),
    started_at: nonEmpty(node.startedAt),
  } satisfies Record<keyof CachedMeshNode, unknown>;
}

export function edgeToCache(edge: EdgeMessage): CachedMeshEdge {
  return {
    id: Number(edge.id),
    source: edge.source,
    target: edge.target,
    status: nonEmpty(edge.status),
    granted_scopes: scopes(edge.grantedScopes),
    pending_scopes: scopes(edge.pendingScopes),
  } satisfies Record<keyof CachedMeshEdge, unknown>;
}

/**
 * The count passes through Number, so the record holds a plain number even if the message has a
 * 64-bit integer.
 */
export function meshChannelToCache(channel: ChannelMessage): CachedMeshChannel {
  return {
    id: Number(channel.id),
    name: channel.name,
    description: nonEmpty(channel.description),
    pod_keys: [...channel.podKeys],
    message_count: Number(channel.messageCount),
    is_archived: channel.isArchived,
  } satisfies Record<keyof CachedMeshChannel, unknown>;
}

export function meshRunnerToCache(runner: RunnerMessage): CachedMeshRunner {
  return {
    id: Number(runner.id),
    status: runner.status,
    node_id: nonEmpty(runner.nodeId),
    max_concurrent_pods: runner.maxConcurrentPods,
    current_pods: runner.currentPods,
  } satisfies Record<keyof CachedMeshRunner, unknown>;
}

/**
 * Converts the four lists separately and keeps their order. They are not compared: an edge is
 * passed on even if no node has the pod it names.
 */
export function topologyToCache(topology: MeshTopology): CachedMeshTopology {
  return {
    nodes: topology.nodes.map(nodeToCache),
    edges: topology.edges.map(edgeToCache),
    channels: topology.channels.map(meshChannelToCache),
    runners: topology.runners.map(meshRunnerToCache),
  };
}

/**
 * Undoes topologyToCache, except that absence is not always told as it came: a ticketId of 0n
 * became undefined and stays unset here. Fallbacks also stand behind fields that the types
 * require, so a record that lacks one at run time still converts; BigInt(undefined) would throw.
 */
export function topologyToProto(topology: CachedMeshTopology): MeshTopology {
  // The compiler insists on the four lists being named, but not on the fields inside their
  // elements. A new field of a node, edge, channel or runner has to be added below by hand, or it
  // is dropped without an error.
  return messageOf(MeshTopologySchema, {
    nodes: topology.nodes.map((node) => ({
      podKey: node.pod_key,
      alias: node.alias,
      status: node.status ?? '',
      agentStatus: node.agent_status ?? '',
      agentSlug: node.agent_slug ?? '',
      runnerId: BigInt(node.runner_id ?? 0),
      model: node.model,
      title: node.title,
      ticketId: optionalInt64(node.ticket_id),
      ticketSlug: node.ticket_slug,
      ticketTitle: node.ticket_title,
      repositoryId: optionalInt64(node.repository_id),
      createdById: BigInt(node.created_by_id ?? 0),
      runnerNodeId: node.runner_node_id ?? '',
      runnerStatus: node.runner_status ?? '',
      startedAt: node.started_at,
    })),
    edges: topology.edges.map((edge) => ({
      id: BigInt(edge.id ?? 0),
      source: edge.source ?? '',
      target: edge.target ?? '',
      status: edge.status ?? '',
      grantedScopes: edge.granted_scopes ?? [],
      pendingScopes: edge.pending_scopes ?? [],
    })),
    channels: topology.channels.map((channel) => ({
      id: BigInt(channel.id ?? 0),
      name: channel.name ?? '',
      description: channel.description,
      podKeys: channel.pod_keys ?? [],
      messageCount: channel.message_count ?? 0,
      isArchived: channel.is_archived ?? false,
    })),
    runners: topology.runners.map((runner) => ({
      id: BigInt(runner.id ?? 0),
      status: runner.status ?? '',
      nodeId: runner.node_id ?? '',
      maxConcurrentPods: runner.max_concurrent_pods ?? 0,
      currentPods: runner.current_pods ?? 0,
    })),
  });
}
