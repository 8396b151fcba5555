// The organisation's mesh as last fetched, patched node by node, and the node that is selected in it.
import { toBinary } from '@bufbuild/protobuf';
import { MeshTopologySchema } from '@corvantile/schema/mesh';
import { ReplaceTopologyRequestSchema } from '@corvantile/schema/mesh_state';
import { dataOf, isKnownEvent, type RealtimeEvent } from '../events/realtime-event.ts';
import { decodeMessage, type EncodedMessage, NO_BYTES } from '../messages/encoded.ts';
import { parseJsonObject } from '../messages/json-text.ts';
import { ChangeTimes } from '../records/change-times.ts';
import { keepIfSame } from '../records/same-record.ts';
import {
  type CachedMeshNode,
  type CachedMeshTopology,
  topologyToCache,
  topologyToProto,
} from './mesh-records.ts';

/** The fields of a node that events carry. The others come with the topology. */
type NodeStatus = Partial<Pick<CachedMeshNode, 'status' | 'agent_status'>>;

export class MeshCache {
  #topology: CachedMeshTopology | null = null;
  readonly #changeTimes = new ChangeTimes<string>();
  /** The status of pods that the topology lacks: a newer topology with them may be loading. */
  readonly #unplaced = new Map<string, NodeStatus>();
  #selectedNode: string | null = null;

  /** The same object until something changes. */
  get topology(): CachedMeshTopology | null {
    return this.#topology;
  }

  /** A pod key. It outlives the topology that it was selected in. */
  get selectedNode(): string | null {
    return this.#selectedNode;
  }

  node(podKey: string): CachedMeshNode | undefined {
    return this.#topology?.nodes.find((node) => node.pod_key === podKey);
  }

  /** The empty text when there is no such node. */
  getNodeJson(podKey: string): string {
    const node = this.node(podKey);
    return node ? JSON.stringify(node) : '';
  }

  topologyBytes(): Uint8Array {
    return this.#topology ? toBinary(MeshTopologySchema, topologyToProto(this.#topology)) : NO_BYTES;
  }

  /** `askedAt`: when the topology was asked for. Events about a node since then are newer. */
  replaceTopology(request: EncodedMessage, askedAt?: number): void {
    const { topology } = decodeMessage(ReplaceTopologyRequestSchema, request);
    const take = () => {
      const fresh = topology ? topologyToCache(topology) : null;
      this.#topology = keepIfSame(this.#topology, fresh && this.#withKnownNodes(fresh));
    };
    this.#changeTimes.takeReply(askedAt, take, {
      find: (podKey) => this.#unplaced.get(podKey) ?? this.node(podKey),
      keep: ({ status, agent_status }, podKey) =>
        this.#change(podKey, {
          ...(status && { status }),
          ...(agent_status !== undefined && { agent_status }),
        }),
    });
    this.#unplaced.clear();
  }

  /** Takes over status and agent status of the node that the text describes. Broken text changes nothing. */
  updateNode(nodeJson: string): void {
    const patch = parseJsonObject(nodeJson);
    if (typeof patch?.pod_key !== 'string') return;
    const status: NodeStatus = {};
    if (typeof patch.status === 'string') status.status = patch.status;
    if (typeof patch.agent_status === 'string') status.agent_status = patch.agent_status;
    this.patchNode(patch.pod_key, status);
  }

  /** Takes in a realtime event, in the core. */
  applyEvent(event: RealtimeEvent): void {
    if (!isKnownEvent(event)) return;
    if (event.type === 'pod:status_changed' || event.type === 'pod:terminated') {
      const { podKey, status, agentStatus } = dataOf(event);
      this.patchNode(podKey, {
        ...(status && { status }),
        ...(agentStatus !== undefined && { agent_status: agentStatus }),
      });
    } else if (event.type === 'pod:agent_status_changed') {
      const { podKey, agentStatus } = dataOf(event);
      this.patchNode(podKey, { agent_status: agentStatus });
    }
  }

  patchNode(podKey: string, patch: NodeStatus): void {
    this.#changeTimes.note(podKey);
    if (!this.#change(podKey, patch)) {
      this.#unplaced.set(podKey, { ...this.#unplaced.get(podKey), ...patch });
    }
  }

  selectNode(podKey: string | null | undefined): void {
    this.#selectedNode = podKey || null;
  }

  clearTopology(): void {
    this.#topology = null;
  }

  clear(): void {
    this.clearTopology();
    this.#unplaced.clear();
    this.#selectedNode = null;
  }

  /** With the nodes that came again unchanged as the objects that they were. */
  #withKnownNodes(fresh: CachedMeshTopology): CachedMeshTopology {
    const known = new Map(this.#topology?.nodes.map((node) => [node.pod_key, node]));
    return { ...fresh, nodes: fresh.nodes.map((node) => keepIfSame(known.get(node.pod_key) ?? node, node)) };
  }

  /** False when there is no such node. */
  #change(podKey: string, patch: NodeStatus): boolean {
    const topology = this.#topology;
    const position = topology?.nodes.findIndex((node) => node.pod_key === podKey) ?? -1;
    if (!topology || position < 0) return false;
    const nodes = topology.nodes.with(position, { ...topology.nodes[position]!, ...patch });
    this.#topology = keepIfSame(topology, { ...topology, nodes });
    return true;
  }
}
