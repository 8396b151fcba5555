// Twelve request channels of an earlier form: JSON text in and out, with snake_case keys.

import { create, toBinary } from '@bufbuild/protobuf';
import type { NativeCore } from '@corvantile/core/native-core.ts';
import { ReplaceChannelPodsRequestSchema } from '@corvantile/schema/channel_state';
import { PodSchema } from '@corvantile/schema/pod';
import type { ChannelGroup } from './channel-group.ts';
import { makeConnectCaller, type ServiceTarget } from './connect-proxy.ts';
import { coerceInt64, snakeCaseDeep } from './snake-case-json.ts';

/**
 * The aliases themselves use only the last two: one to store the pods of a channel, one to read
 * them back. The rest reach makeConnectCaller with the target.
 */
type LegacyCore = Pick<
  NativeCore,
  | 'authGetToken'
  | 'authGetCurrentOrgJson'
  | 'authReplacementOf'
  | 'appChannelReplacePods'
  | 'appChannelPodsJson'
>;

/** A reply of the service in JSON form: what it holds is known only as far as it is looked at. */
type JsonReply = Readonly<Record<string, unknown>>;

const CHANNEL_SERVICE = 'proto.channel.v1.ChannelService';
const POD_SERVICE = 'proto.pod.v1.PodService';

/**
 * Puts each alias on a channel of the same name. Aliases that reshape their answer parse the reply
 * through callForOrg; userGetMe, autopilotFetchControllers and orgCreatePersonal hand on the JSON
 * text of the service as it came.
 */
export function registerLegacyApiAliases(target: ServiceTarget<LegacyCore>, channels: ChannelGroup): void {
  const { core } = target;
  const { callConnectJson, orgSlug } = makeConnectCaller(target);

  /** Calls a method for the current organisation; keys of the request win. */
  async function callForOrg(service: string, method: string, request: object = {}): Promise<JsonReply> {
    // A reply that is JSON but no object, such as null, rejects here, before an alias reads from
    // it.
    return parseObject(await callConnectJson(service, method, { orgSlug: orgSlug(), ...request }));
  }

  // Carries the pod list of a channel from the service to the core as a protobuf message. Fields
  // missing from the reply become id 0 or empty text; alias alone stays undefined, so that no
  // alias and an empty one remain distinct.
  async function refreshChannelPodsCache(channelId: number): Promise<void> {
    const reply = await callForOrg(CHANNEL_SERVICE, 'ListChannelPods', { id: channelId });
    const request = create(ReplaceChannelPodsRequestSchema, {
      channelId: BigInt(channelId),
      pods: listOf(reply.items).map((pod) =>
        create(PodSchema, {
          id: BigInt(Number(pod.id ?? 0)),
          podKey: textOf(pod.podKey ?? pod.pod_key),
          alias: pod.alias == null ? undefined : String(pod.alias),
          status: textOf(pod.status),
          agentStatus: textOf(pod.agentStatus ?? pod.agent_status),
        }),
      ),
    });
    await core.appChannelReplacePods(toBinary(ReplaceChannelPodsRequestSchema, request));
  }

  // The steps run strictly in turn: the pod list is fetched after the change, so that it can show
  // it, and the channel is read last. If a step fails, the call rejects and the later ones do not
  // run.
  async function changeMembership(method: string, channelId: number, podKey: string): Promise<string> {
    await callForOrg(CHANNEL_SERVICE, method, { id: channelId, podKey });
    await refreshChannelPodsCache(channelId);
    return channelJson(await callForOrg(CHANNEL_SERVICE, 'GetChannel', { id: channelId }));
  }

  // Parameters of type never[] let functions with different parameter lists share one table; the
  // cast in the loop below matches it.
  const aliases: Readonly<Record<string, (...args: never[]) => unknown>> = {
    userGetMe: () => callConnectJson('proto.user.v1.UserService', 'GetMe'),
    autopilotFetchControllers: () =>
      callConnectJson('proto.autopilot.v1.AutopilotControllerService', 'ListAutopilotControllers', {
        orgSlug: orgSlug(),
      }),
    channelCreateChannel: async (requestJson: string) =>
      channelJson(await callForOrg(CHANNEL_SERVICE, 'CreateChannel', parseObject(requestJson))),
    channelJoinChannel: (channelId: unknown, podKey: string) =>
      changeMembership('JoinChannelPod', toIdNumber(channelId), podKey),
    channelLeaveChannel: (channelId: unknown, podKey: string) =>
      changeMembership('LeaveChannelPod', toIdNumber(channelId), podKey),
    channelGetChannelPods: async (channelId: unknown) => {
      const id = toIdNumber(channelId);
      // The core's list is read only after this has filled it, so the answer follows the service
      // and not what the core held before.
      await refreshChannelPodsCache(id);
      const pods: unknown[] = JSON.parse(core.appChannelPodsJson(id));
      return JSON.stringify({ pods, total: pods.length });
    },
    orgCreatePersonal: () => callConnectJson('proto.org.v1.OrgService', 'CreatePersonalOrg'),
    agentListAgents: async () => {
      const reply = await callForOrg('proto.agent.v1.AgentService', 'ListAgents');
      // Both spellings are looked up, snake_case first, and a missing list becomes []: a reply
      // with builtinAgents alone gives custom_agents: [].
      return JSON.stringify({
        builtin_agents: snakeCaseDeep(reply.builtin_agents ?? reply.builtinAgents ?? []),
        custom_agents: snakeCaseDeep(reply.custom_agents ?? reply.customAgents ?? []),
      });
    },
    repositoryList: async () => {
      const reply = await callForOrg('proto.repository.v1.RepositoryService', 'ListRepositories');
      return JSON.stringify({ repositories: snakeCaseDeep(reply.items ?? []) });
    },
    runnerFetchRunners: async () => {
      const reply = await callForOrg('proto.runner_api.v1.RunnerService', 'ListRunners');
      // The ids come as text, the JSON form of 64-bit integers in protobuf, while the older form
      // has numbers: '42' becomes 42.
      return JSON.stringify({ runners: coerceInt64(snakeCaseDeep(reply.items ?? [])) });
    },
    podCreatePod: async (requestJson: string) =>
      JSON.stringify(snakeCaseDeep(await callForOrg(POD_SERVICE, 'CreatePod', parseObject(requestJson)))),
    podTerminatePod: async (podKey: string) => {
      // The reply is dropped: the caller gets no value, just the end of the call or its error.
      await callForOrg(POD_SERVICE, 'TerminatePod', { podKey });
    },
  };
  for (const [name, alias] of Object.entries(aliases)) {
    // The calling window is left out, since no alias depends on who asks.
    channels.handle(name, (_caller, ...args) => alias(...(args as never[])));
  }
}

/** A channel as its callers expect it: with its counts and flags even when the reply left them out. */
function channelJson(reply: JsonReply): string {
  const channel = coerceInt64(snakeCaseDeep(reply)) as JsonReply;
  // The spread stands after the defaults, so a value in the reply wins: isMember true gives
  // is_member true, and the other three stay 0, 0 and false.
  return JSON.stringify({
    agent_count: 0,
    member_count: 0,
    is_member: false,
    is_archived: false,
    ...channel,
  });
}

/**
 * Callers may give the id as text: '5' becomes 5.
 */
function toIdNumber(id: unknown): number {
  return typeof id === 'number' ? id : Number(id);
}

/**
 * Serves both the request texts of callers and the replies of the service. Invalid JSON throws in
 * JSON.parse, and null or a bare value such as 5 throws below; an array passes, since its typeof
 * is 'object'.
 */
function parseObject(json: string): JsonReply {
  const value: unknown = JSON.parse(json);
  if (value === null || typeof value !== 'object') throw new Error('Expected a JSON object.');
  return value as JsonReply;
}

/**
 * Anything but an array counts as no items, so a reply of {} gives an empty pod list.
 */
function listOf(value: unknown): JsonReply[] {
  return Array.isArray(value) ? value : [];
}

/**
 * Only null and undefined become empty text; 0 gives '0' and false gives 'false'.
 */
function textOf(value: unknown): string {
  return value == null ? '' : String(value);
}
