import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fromBinary } from '@bufbuild/protobuf';
import type { ByteValues } from '@corvantile/core/native-core.ts';
import { ReplaceChannelPodsRequestSchema } from '@corvantile/schema/channel_state';
import { afterEach, expect, test } from 'vitest';
import { StandInApp } from '../stand-ins/stand-in-app.ts';
import { StandInCore } from '../stand-ins/stand-in-core.ts';
import { ChannelGroup } from './channel-group.ts';
import { registerLegacyApiAliases } from './legacy-aliases.ts';

/**
 * Emptied by splice as the closers are run, so that a closer runs after its own test and not again
 * after the next one.
 */
const endings: (() => void)[] = [];
afterEach(() => {
  for (const end of endings.splice(0)) end();
});

/** A window of the organisation "acme" on a service that gives each method its fixed reply, or status 401 without one. */
async function windowOn(replies: Record<string, unknown>) {
  const requests: [method: string, request: unknown][] = [];
  const server = createServer(async (request, response) => {
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    // The method is the last segment of the request path, so the replies need no service names.
    const method = request.url!.split('/').at(-1)!;
    requests.push([method, JSON.parse(Buffer.concat(chunks).toString())]);
    if (method in replies) response.end(JSON.stringify(replies[method]));
    else response.writeHead(401).end('{"code":"unauthenticated"}');
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  // close() alone stops new connections; those that the client keeps alive are cut as well.
  endings.push(() => server.close().closeAllConnections());

  const app = new StandInApp();
  const core = new StandInCore();
  core.session.org = '{"slug":"acme"}';
  const apiUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  registerLegacyApiAliases({ core, apiUrl }, new ChannelGroup(app));
  const window = app.createWindow({ width: 1, height: 1, minWidth: 1, minHeight: 1, title: '' });
  const call = async (alias: string, ...args: unknown[]) =>
    JSON.parse((await app.request(window, alias, ...args)) as string);
  return { core, requests, call };
}

// An empty reply stands beside the full ones: without items the alias must still give an empty
// list. In the first row the ids '42' and '7' turn into numbers, while nodeId '9' stays text.
test.each([
  {
    alias: 'runnerFetchRunners',
    reply: { ListRunners: { items: [{ id: '42', organizationId: '7', nodeId: '9' }] } },
    expected: { runners: [{ id: 42, organization_id: 7, node_id: '9' }] },
  },
  { alias: 'repositoryList', reply: { ListRepositories: {} }, expected: { repositories: [] } },
  {
    alias: 'agentListAgents',
    reply: { ListAgents: { builtinAgents: [{ displayName: 'A' }] } },
    expected: { builtin_agents: [{ display_name: 'A' }], custom_agents: [] },
  },
])('$alias answers in the older form', async ({ alias, reply, expected }) => {
  const { call, requests } = await windowOn(reply);
  expect(await call(alias)).toEqual(expected);
  expect(requests[0]![1]).toEqual({ orgSlug: 'acme' });
});

test('a created channel has its counts and flags, those of the reply first', async () => {
  const { call, requests } = await windowOn({ CreateChannel: { id: '5', isMember: true } });
  expect(await call('channelCreateChannel', '{"name":"ops","orgSlug":"other"}')).toEqual({
    id: 5,
    is_member: true,
    is_archived: false,
    agent_count: 0,
    member_count: 0,
  });
  // The request's own orgSlug 'other' wins over the 'acme' of the session.
  expect(requests[0]![1]).toEqual({ name: 'ops', orgSlug: 'other' });
});

test('joining a channel refreshes the pods that the core holds, then gives the channel', async () => {
  // The pod mixes podKey with agent_status, which exercises both spellings of a key.
  const { call, core, requests } = await windowOn({
    JoinChannelPod: {},
    ListChannelPods: { items: [{ id: '3', podKey: 'p', status: 'running', agent_status: 'idle' }] },
    GetChannel: { id: '5' },
  });
  let replaced: ByteValues = [];
  core.appChannelReplacePods = (request) => {
    replaced = request;
  };
  expect(await call('channelJoinChannel', '5', 'p')).toMatchObject({ id: 5, is_member: false });
  expect(requests.map(([method]) => method)).toEqual(['JoinChannelPod', 'ListChannelPods', 'GetChannel']);
  // The core gets protobuf bytes, in which the ids given as text arrive as bigint: '3' becomes 3n.
  expect(fromBinary(ReplaceChannelPodsRequestSchema, Uint8Array.from(replaced))).toMatchObject({
    channelId: 5n,
    pods: [{ id: 3n, podKey: 'p', status: 'running', agentStatus: 'idle' }],
  });
});

test('a refusal says that the session has expired', async () => {
  const { call } = await windowOn({});
  await expect(call('userGetMe')).rejects.toThrow(/^auth_expired 401 http.*unauthenticated/);
});
