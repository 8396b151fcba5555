// The channels and bindings of a pod in the mesh.
import type { CachedMeshTopology } from '@corvantile/state/mesh/mesh-records.ts';

/** The pod's channels, and its bindings by direction. A binding of the pod to itself counts as incoming. */
export function surroundingsOf(podKey: string | null, topology: CachedMeshTopology | null) {
  if (!podKey || !topology) return { podChannels: [], incomingBindings: [], outgoingBindings: [] };
  return {
    podChannels: topology.channels.filter((channel) => channel.pod_keys.includes(podKey)),
    incomingBindings: topology.edges.filter((edge) => edge.target === podKey),
    outgoingBindings: topology.edges.filter((edge) => edge.source === podKey && edge.target !== podKey),
  };
}
