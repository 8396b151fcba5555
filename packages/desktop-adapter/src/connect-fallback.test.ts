/*
 * Checks how an operation's name, looked up on a service object, turns into a call to the core.
 * There are two routes: the shared channel `connectCall`, which is told the service path and
 * method, and channels that belong to one operation and get the request alone. Host and provider
 * are made anew before each test, so `host.sent` can be compared with a list of exactly one call.
 */
import { beforeEach, expect, it } from 'vitest';
import { createDesktopServiceProvider, type ServiceProvider } from './service-provider.ts';
import { type FakeHost, openFakeHost } from './testing/fake-host.ts';

const REQUEST = Uint8Array.of(1, 2);

let host: FakeHost;
let provider: ServiceProvider;
beforeEach(() => {
  host = openFakeHost();
  // A plain array of numbers, though callers expect a `Uint8Array`: the adapter has to convert it.
  host.answer('connectCall', () => [7, 8]);
  provider = createDesktopServiceProvider();
});

/** Any operation by its name, as the clients look it up. */
function operation(
  service: object,
  name: string,
): ((request: Uint8Array) => Promise<Uint8Array>) | undefined {
  // The cast is needed because looked-up names need not be in the service's type. The function is
  // returned detached from its object, so operations must work without `this`.
  return (service as Record<string, (request: Uint8Array) => Promise<Uint8Array>>)[name];
}

// Camel case and snake case both lead to the method's name: `get_pod_connection_connect` gives
// `GetPodConnection`. Other rows hold exceptions that the name alone can't yield, such as
// `request_cancel_connect` for `RequestCancelSubscription`, or "Github" for "GitHub". One object
// may also serve several paths, as `billingService` does.
it.each([
  ['channelService', 'sendChannelMessageConnect', 'proto.channel.v1.ChannelService', 'SendChannelMessage'],
  ['podService', 'get_pod_connection_connect', 'proto.pod.v1.PodService', 'GetPodConnection'],
  [
    'autopilotService',
    'listAutopilotsConnect',
    'proto.autopilot.v1.AutopilotControllerService',
    'ListAutopilotControllers',
  ],
  [
    'autopilotService',
    'getIterationsConnect',
    'proto.autopilot.v1.AutopilotControllerService',
    'GetIterations',
  ],
  [
    'billingService',
    'request_cancel_connect',
    'proto.billing.v1.BillingService',
    'RequestCancelSubscription',
  ],
  ['billingService', 'getPublicPricingConnect', 'proto.billing.v1.BillingPublicService', 'GetPublicPricing'],
  [
    'agentService',
    'get_user_agent_config_connect',
    'proto.agent.v1.UserAgentConfigService',
    'GetUserAgentConfig',
  ],
  [
    'userCredentialService',
    'createAgentCredentialConnect',
    'proto.user_credential.v1.UserAgentCredentialService',
    'CreateAgentCredentialProfile',
  ],
  [
    'extensionService',
    'installSkillFromGithubConnect',
    'proto.extension.v1.RepoSkillService',
    'InstallSkillFromGitHub',
  ],
  [
    'extensionService',
    'togglePlatformRegistryConnect',
    'proto.extension.v1.SkillRegistryService',
    'TogglePlatformRegistry',
  ],
  [
    'repositoryService',
    'listRepositoriesConnect',
    'proto.repository.v1.RepositoryService',
    'ListRepositories',
  ],
] as const)('%s.%s calls %s/%s', async (member, name, path, method) => {
  expect(await operation(provider[member], name)?.(REQUEST)).toEqual(Uint8Array.of(7, 8));
  expect(host.sent).toEqual([['connectCall', path, method, REQUEST]]);
});

// These names must not take the shared channel. The answer 9 instead of 7, 8 shows which route was
// used.
it.each([
  ['invitationService', 'acceptInvitationConnect', 'invitationAcceptInvitationConnect'],
  ['ticketRelationsService', 'list_relations_connect', 'ticketRelationsListRelationsConnect'],
  ['ticketService', 'update_ticket_status_connect', 'ticketUpdateTicketStatusConnect'],
  ['supportTicketService', 'getSupportTicketConnect', 'supportTicketGetSupportTicketConnect'],
  ['extensionService', 'presignSkillUploadConnect', 'extensionPresignSkillUploadConnect'],
  ['meshService', 'getTicketPodsConnect', 'meshGetTicketPodsConnect'],
] as const)('%s.%s has a core method of its own, %s', async (member, name, channel) => {
  host.answer(channel, () => Uint8Array.of(9));
  expect(await operation(provider[member], name)?.(REQUEST)).toEqual(Uint8Array.of(9));
  expect(host.sent).toEqual([[channel, REQUEST]]);
});

// `await` looks up `then` on any object. If the fallback made up a function for that name, the
// service would be taken for a promise.
it('can be awaited and inspected: other names that the object lacks give nothing', async () => {
  expect(operation(provider.podService, 'then')).toBeUndefined();
  expect(await Promise.resolve(provider.podService)).toBe(provider.podService);
  expect(operation(provider.podState, 'listPodsConnect')).toBeUndefined();
});

it.each(['Connect', 'get_Pod_connect'])(
  'refuses "%s" when it is looked up: no method has that name',
  (name) => {
    // The lookup itself throws, before any request is given. "Connect" leaves nothing once the
    // suffix is gone, and "get_Pod_connect" mixes snake case with a capital.
    expect(() => operation(provider.podService, name)).toThrow(
      `connect-fallback: cannot derive a proto method from "${name}"`,
    );
  },
);

// Here the lookup succeeds and the returned promise rejects, since the answer's form is known only
// after the call.
it('fails on an answer that is not binary', async () => {
  host.answer('connectCall', () => 'text');
  await expect(operation(provider.podService, 'listPodsConnect')?.(REQUEST)).rejects.toThrow('not binary');
});
