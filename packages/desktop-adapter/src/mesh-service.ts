// The window's mesh topology, and the object through which mesh calls go.
import { MeshCache } from '@corvantile/state/mesh/mesh-cache.ts';
import type { EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import { ExternalMeshMethods } from './external-methods.ts';
import { askedAt, forwardToCore, invokeForBytes } from './invoke.ts';

export class DesktopMeshService extends ExternalMeshMethods {
  /** Live records, for hooks. Change them through the operations below. */
  readonly cache = new MeshCache();

  selected_node(): string | null {
    return this.cache.selectedNode;
  }

  replace_topology(request: EncodedMessage): void {
    this.cache.replaceTopology(request, askedAt(request));
    forwardToCore('appMeshReplaceTopology', request, askedAt(request));
  }

  /** The core's newer state of one node, as JSON text. */
  update_node(nodeJson: string): void {
    this.cache.updateNode(nodeJson);
  }

  select_node(podKey?: string | null): void {
    this.cache.selectNode(podKey);
  }

  /** An encoded `ReplaceTopologyRequest`, for `replace_topology`. */
  fetch_topology(): Promise<Uint8Array> {
    return invokeForBytes('meshFetchTopology');
  }
}
