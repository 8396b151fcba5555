// All calls of the pod service.

import { type PodConnectionInfo, PodService } from '@corvantile/schema/pod';
import { type CachedPod, podToCache } from '@corvantile/state/pod/pod-records.ts';
import { callListRaw } from '@/lib/requests/list-call.ts';
import { call, type Id, optionalId64, type Page, pageOf } from '@/lib/requests/service-call.ts';

export interface ListPodsOptions {
  /** One status, or several separated by commas. */
  status?: string;
  created_by_id?: Id;
  runner_id?: Id;
  limit?: number;
  offset?: number;
}

export interface CreatePodInput {
  agent_slug: string;
  runner_id?: Id;
  ticket_slug?: string;
  alias?: string;
  agentfile_layer?: string;
  repository_id?: Id;
  credential_profile_id?: Id;
  cols?: number;
  rows?: number;
  /** The pod whose work the new one continues. */
  source_pod_key?: string;
  resume_agent_session?: boolean;
  perpetual?: boolean;
}

export interface CreatePodResult {
  /** Undefined when the service has created none. */
  pod?: CachedPod;
  warning: string;
}

/** The address of a pod's terminal. The local fields are set only if its runner has a relay of its own. */
export interface CachedPodConnection {
  relay_url: string;
  token: string;
  pod_key: string;
  local_relay_url?: string;
  local_token?: string;
  local_relay_node_id?: string;
}

/**
 * Shared by listPods and listPodsRaw, so the decoded and the encoded list take the same filters.
 * An option that is left out stays undefined here and isn't replaced by a default.
 */
function listFields(orgSlug: string, options: ListPodsOptions) {
  return {
    orgSlug,
    status: options.status,
    createdById: optionalId64(options.created_by_id),
    runnerId: optionalId64(options.runner_id),
    limit: options.limit,
    offset: options.offset,
  };
}

export async function listPods(orgSlug: string, options: ListPodsOptions = {}): Promise<Page<CachedPod>> {
  const reply = await call(PodService.method.listPods, listFields(orgSlug, options));
  return pageOf(reply, podToCache);
}

/** The encoded reply, for the pod state: all pods, unless the options ask for a page. */
export function listPodsRaw(orgSlug: string, options: ListPodsOptions = {}): Promise<Uint8Array> {
  // The bytes aren't decoded here because the pod store hands them to the pod state as they are
  // and decodes them itself only to count the pods.
  return callListRaw(PodService.method.listPods, listFields(orgSlug, options));
}

/**
 * Only converts the reply. Putting the pod into the pod state is up to the caller, who also knows
 * when the request was made.
 */
export async function getPod(orgSlug: string, podKey: string): Promise<CachedPod> {
  return podToCache(await call(PodService.method.getPod, { orgSlug, podKey }));
}

export async function createPod(
  orgSlug: string,
  input: CreatePodInput,
  draftId?: string,
): Promise<CreatePodResult> {
  // A terminal size that isn't given is sent as 0 by 0, whereas the other omitted options stay
  // undefined. With cols 120 and no rows, the request holds 120 and 0.
  const fields = {
    orgSlug,
    agentSlug: input.agent_slug,
    runnerId: optionalId64(input.runner_id),
    ticketSlug: input.ticket_slug,
    alias: input.alias,
    agentfileLayer: input.agentfile_layer,
    repositoryId: optionalId64(input.repository_id),
    credentialProfileId: optionalId64(input.credential_profile_id),
    cols: input.cols ?? 0,
    rows: input.rows ?? 0,
    sourcePodKey: input.source_pod_key,
    resumeAgentSession: input.resume_agent_session,
    perpetual: input.perpetual,
  };
  const { pod, warning } = await call(PodService.method.createPod, fields, draftId);
  // The warning comes back even if there is no pod, so callers must check `pod` before they use
  // it.
  return { pod: pod && podToCache(pod), warning };
}

/**
 * Returns the message of the service and leaves the pod state alone. The store marks the pod as
 * terminated once this has resolved.
 */
export async function terminatePod(orgSlug: string, podKey: string): Promise<string> {
  const reply = await call(PodService.method.terminatePod, { orgSlug, podKey });
  return reply.message;
}

/** Null removes the alias; undefined keeps it. */
export async function updatePodAlias(
  orgSlug: string,
  podKey: string,
  alias?: string | null,
): Promise<string> {
  // The empty string is what asks for removal, so a caller who passes '' removes the alias just as
  // null does. The alias 'Build' is sent unchanged, and undefined stays undefined.
  const reply = await call(PodService.method.updatePodAlias, {
    orgSlug,
    podKey,
    alias: alias === null ? '' : alias,
  });
  return reply.message;
}

export async function updatePodPerpetual(
  orgSlug: string,
  podKey: string,
  perpetual: boolean,
): Promise<string> {
  const reply = await call(PodService.method.updatePodPerpetual, { orgSlug, podKey, perpetual });
  return reply.message;
}

function connectionToCache(info: PodConnectionInfo): CachedPodConnection {
  const connection: CachedPodConnection = {
    relay_url: info.relayUrl,
    token: info.token,
    pod_key: info.podKey,
  };
  // The three local fields are tested one by one, and an empty string counts as absent. The key is
  // then missing from the result instead of holding '', so readers can test for its presence, but
  // one local field doesn't guarantee the others.
  if (info.localRelayUrl) connection.local_relay_url = info.localRelayUrl;
  if (info.localToken) connection.local_token = info.localToken;
  if (info.localRelayNodeId) connection.local_relay_node_id = info.localRelayNodeId;
  return connection;
}

export async function getPodConnection(orgSlug: string, podKey: string): Promise<CachedPodConnection> {
  const reply = await call(PodService.method.getPodConnection, { orgSlug, podKey });
  return connectionToCache(reply);
}
