// Where a pod's relay is reached: the one on this machine when the pod runs here and it answers, else the cloud's.

import { getLocalRunnerService } from '@corvantile/desktop-adapter/service-registry.ts';
import { getPodConnection } from '@/lib/pods/pod-client.ts';
import { organizationOfPod, rememberOrganizationOfPod } from '@/lib/pods/pod-organization.ts';

export interface RelayEndpoint {
  readonly url: string;
  readonly token: string;
}

const PROBE_MS = 1000;

/** Called for every subscription: tokens expire, and a local relay may start or stop at any time. */
export async function selectRelayEndpoint(podKey: string): Promise<RelayEndpoint> {
  const organization = organizationOfPod(podKey);
  const connection = await getPodConnection(organization, podKey);
  rememberOrganizationOfPod(podKey, organization);
  const { local_relay_url: url, local_token: token } = connection;
  if (
    url &&
    token &&
    (await isSameHostRunner(connection.local_relay_node_id)) &&
    (await probeRelayOpen(url, token, PROBE_MS))
  ) {
    return { url, token };
  }
  return { url: connection.relay_url, token: connection.token };
}

/** Without an advertised node the probe alone decides. */
export async function isSameHostRunner(advertisedNodeId: string | undefined): Promise<boolean> {
  if (!advertisedNodeId) return true;
  return getLocalRunnerService() !== undefined && (await resolveLocalNodeId()) === advertisedNodeId;
}

let cachedNodeIdPromise: Promise<string | null> | undefined;

/** This machine's runner node id. Its absence is not cached: the machine may become a runner at any time. */
export async function resolveLocalNodeId(): Promise<string | null> {
  const service = getLocalRunnerService();
  if (!service) return null;
  cachedNodeIdPromise ??= service.local_node_id();
  const lookup = cachedNodeIdPromise;
  const nodeId = await lookup.catch(() => null);
  if (!nodeId && cachedNodeIdPromise === lookup) cachedNodeIdPromise = undefined;
  return nodeId;
}

/** Whether a relay takes a connection within the time. */
export function probeRelayOpen(relayUrl: string, token: string, timeoutMs: number): Promise<boolean> {
  if (typeof WebSocket === 'undefined') return Promise.resolve(false);
  return new Promise((resolve) => {
    let socket: WebSocket;
    try {
      socket = new WebSocket(
        `${relayUrl.replace(/\/+$/, '')}/browser/relay?token=${encodeURIComponent(token)}`,
      );
    } catch {
      resolve(false); // Not an address that can be connected to.
      return;
    }
    const settle = (open: boolean) => {
      clearTimeout(timer);
      socket.onopen = socket.onerror = socket.onclose = null;
      socket.close();
      resolve(open);
    };
    const timer = setTimeout(settle, timeoutMs, false);
    socket.onopen = () => settle(true);
    socket.onerror = socket.onclose = () => settle(false);
  });
}
