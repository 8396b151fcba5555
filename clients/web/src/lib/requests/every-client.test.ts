// @vitest-environment jsdom
// Calls every client function of the service once, in order, against a complete service on this machine. A client function
// that is missing here does not compile.

import { File as NodeFile } from 'node:buffer';
import { tarGz } from '@corvantile/local-service/testing/packed.ts';
import type { BlockWorkspace } from '@corvantile/state/blocks/block-records.ts';
import { createBlockOp } from '@corvantile/state/blocks/pending-ops.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import * as account from '@/lib/account/auth-api.ts';
import * as gitCredentials from '@/lib/account/git-credential-client.ts';
import * as grants from '@/lib/account/grant-client.ts';
import * as invitations from '@/lib/account/invitation-api.ts';
import * as organizations from '@/lib/account/organization-api.ts';
import * as promotions from '@/lib/account/promocode-client.ts';
import * as signOn from '@/lib/account/sso-api.ts';
import * as users from '@/lib/account/user-api.ts';
import * as agents from '@/lib/agents/agent-client.ts';
import * as bundles from '@/lib/agents/env-bundle-client.ts';
import * as autopilots from '@/lib/autopilot/autopilot-client.ts';
import * as billing from '@/lib/billing/billing-client.ts';
import * as blocks from '@/lib/blocks/block-client.ts';
import * as channels from '@/lib/channels/channel-client.ts';
import * as market from '@/lib/extensions/market-client.ts';
import * as mcpServers from '@/lib/extensions/repository-mcp-client.ts';
import * as skills from '@/lib/extensions/repository-skill-client.ts';
import * as registries from '@/lib/extensions/skill-registry-client.ts';
import { extensionApi } from '@/lib/extensions/skill-upload.ts';
import * as loops from '@/lib/loops/loop-client.ts';
import * as preferences from '@/lib/notifications/preference-client.ts';
import * as keys from '@/lib/organization/api-key-client.ts';
import * as pods from '@/lib/pods/pod-client.ts';
import * as providers from '@/lib/repositories/provider-client.ts';
import * as repositories from '@/lib/repositories/repository-client.ts';
import { runnerAuthApi } from '@/lib/runners/runner-api.ts';
import * as runners from '@/lib/runners/runner-client.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { type ConnectedWindow, openConnectedWindow } from '@/lib/session/testing/connected-window.ts';
import * as support from '@/lib/support/support-client.ts';
import * as supportPosts from '@/lib/support/support-posts.ts';
import * as tickets from '@/lib/tickets/ticket-client.ts';
import * as relations from '@/lib/tickets/ticket-relations-client.ts';
import * as usage from '@/lib/usage/token-usage-client.ts';

/**
 * Keeps the exports that are functions returning a promise and demands an entry for each. A
 * converter such as `fromProtoProvider` returns a plain record and an object such as
 * `repositoryApi` is no function, so both fall out of the type.
 */
type EveryCall<Client> = {
  [Name in keyof Client as Client[Name] extends (...args: never[]) => Promise<unknown>
    ? Name
    : never]: () => Promise<unknown>;
};

/**
 * Set in `beforeAll`, after the groups below have been registered. Only the bodies of tests may
 * use it, not code that runs while the module loads.
 */
let connected: ConnectedWindow;
/**
 * The slug of the organisation that the window is in. Empty until `beforeAll` has run.
 */
let org = '';
// Records created by earlier calls, for later ones.
let bundle: bundles.EnvBundle;
/**
 * Filled by `createRepository` and valid until `deleteRepository`, the last entry of that group.
 */
let repository = 0;
/**
 * The ticket of the group of tickets, which also carries the comments of the next group. It must
 * outlive its own group.
 */
let ticket = '';
let label = 0;
let comment = 0;
/**
 * An online runner that `listRunners` picks. The pods and the autopilot are started on it later.
 */
let runner = 0;
/**
 * First the pod that the group of pods creates and terminates, then a running one that
 * `joinChannelPod` looks up.
 */
let pod = '';
/**
 * Changes in `leaveChannel` from the private channel to a public one.
 */
let channel = 0;
let message = 0;
let controller = '';
let loop = '';
let run = 0;
let order = '';
let pages: BlockWorkspace;
let provider = 0;
let gitCredential = 0;
/**
 * Used by two groups in turn: for an installed skill, then for an installed MCP server.
 */
let install = 0;
let registry = 0;

// One service and one window serve the whole file, so what a test changes is still changed for the
// tests after it.
beforeAll(async () => {
  connected = await openConnectedWindow();
  org = currentOrgSlug();
});
afterAll(() => connected.close());

/**
 * `_client` is there only for its type, from which the compiler derives the entries that `calls`
 * must have. The tests run in the order in which the entries are written, and many need the
 * records of earlier ones, so neither reorder them nor run one alone.
 */
function callEvery<Client>(service: string, _client: Client, calls: EveryCall<Client>): void {
  describe(service, () => {
    for (const [name, call] of Object.entries<() => Promise<unknown>>(calls)) it(name, call);
  });
}

/** The link in the newest mail. */
const mailed = () => connected.service.backend.mails.newestFirst()[0]!.route;
/**
 * Finds the token in the query or, failing that, in the last part of the path: both `/a?token=t1`
 * and `/a/t1` give `t1`. The base address only lets a relative route be parsed. Since the newest
 * mail is read, no other mail may be sent between the request and this call.
 */
const mailedToken = () =>
  new URL(mailed(), 'http://app').searchParams.get('token') ?? mailed().split('/').at(-1)!;

/**
 * Registered in the first test and used again for the verification and the new password, so those
 * tests need the registration.
 */
const someone = { email: 'new@harbor.example', username: 'newcomer', password: 'long-enough-1' };

callEvery('accounts', account, {
  register: async () => expect((await account.register(someone)).user.email).toBe(someone.email),
  // Sends a mail again, and `verifyEmail` takes its token from the newest one.
  resendVerification: () => account.resendVerification(someone.email),
  verifyEmail: async () => expect((await account.verifyEmail(mailedToken())).token).not.toBe(''),
  // Has to come directly before `resetPassword`, which reads the token from the mail that this
  // sends.
  forgotPassword: () => account.forgotPassword(someone.email),
  resetPassword: () => account.resetPassword(mailedToken(), 'another-long-one-2'),
});

callEvery('single sign-on', signOn, {
  discover: async () => {
    const { items } = await signOn.discover('nora@sso.example');
    expect(items[0]).toMatchObject({ domain: 'sso.example' });
  },
  ldapAuth: async () => {
    const session = await signOn.ldapAuth('sso.example', 'nora', connected.service.signIn.password);
    expect(session.user?.username).toBe('nora');
  },
});

callEvery('the user', users, {
  getMe: async () => expect((await users.getMe()).username).toBe('mira'),
  updateMe: async () => expect((await users.updateMe({ name: 'Mira O.' })).name).toBe('Mira O.'),
  // Needs the current password, which is still the one the window signed in with. The later groups
  // go on in the same session after the change.
  changePassword: () => users.changePassword(connected.service.signIn.password, 'a-new-password-3'),
  // There may be no linked identity at all. The matcher accepts 0 but fails if the total isn't a
  // number.
  listIdentities: async () => expect((await users.listIdentities()).total).toBeGreaterThanOrEqual(0),
  // No identity is linked under this name, so the refusal itself is the expected reply. The status
  // is looked for in the text of the error.
  deleteIdentity: () => expect(users.deleteIdentity('nowhere')).rejects.toThrow('"status":404'),
  searchUsers: async () => expect((await users.searchUsers('jonas')).items[0]?.username).toBe('jonas'),
});

callEvery('organisations', organizations, {
  // The three that exist at the start, so this has to run before `createOrg` and
  // `createPersonalOrg` add more.
  listMyOrgs: async () => expect((await organizations.listMyOrgs()).total).toBe(3),
  // Creates the organisation that this group renames, invites to and finally deletes, which leaves
  // the one in `org` in place for the other groups.
  createOrg: async () =>
    expect(await organizations.createOrg({ name: 'Tide', slug: 'tide' })).toMatchObject({ slug: 'tide' }),
  createPersonalOrg: async () => expect((await organizations.createPersonalOrg()).slug).not.toBe(''),
  getOrg: async () => expect((await organizations.getOrg('tide')).name).toBe('Tide'),
  // Changes the name only. The slug stays 'tide', and the calls below still address the
  // organisation by it.
  updateOrg: async () =>
    expect((await organizations.updateOrg('tide', { name: 'Tides' })).name).toBe('Tides'),
  listMembers: async () => expect((await organizations.listMembers(org)).total).toBeGreaterThan(5),
  inviteMember: async () => {
    // The members are those of `org`, where jonas can be found. The invitation, which needs both
    // his address and his id, is to 'tide'.
    const { items } = await organizations.listMembers(org);
    const jonas = items.find(({ user }) => user?.username === 'jonas')!;
    await organizations.inviteMember('tide', {
      email: jonas.user!.email,
      userId: jonas.userId,
      role: 'member',
    });
  },
  // Priya keeps her membership here, because the grants and the channels need her later.
  updateMemberRole: async () => organizations.updateMemberRole(org, await memberId('priya'), 'admin'),
  // Samir is the one to remove since no later test looks him up.
  removeMember: async () => organizations.removeMember(org, await memberId('samir')),
  deleteOrg: () => organizations.deleteOrg('tide'),
});

/**
 * Asks the service anew each time, so a member who has been removed isn't found, and the test then
 * fails with a TypeError. The id is a bigint; tests that need a number convert it.
 */
async function memberId(username: string): Promise<bigint> {
  const { items } = await organizations.listMembers(org);
  return items.find(({ user }) => user?.username === username)!.userId;
}

callEvery('invitations', invitations, {
  createInvitation: async () => {
    const invitation = await invitations.createInvitation(org, 'guest@example.com', 'member');
    expect(invitation.email).toBe('guest@example.com');
  },
  listInvitations: async () => expect((await invitations.listInvitations(org)).total).toBeGreaterThan(0),
  // Its mail becomes the newest one, from which the next test takes the token.
  resendInvitation: async () => invitations.resendInvitation(org, (await newestInvitation()).id),
  // Must come before `revokeInvitation`, while the invitation is still open.
  getInvitationByToken: async () =>
    expect((await invitations.getInvitationByToken(mailedToken())).isExpired).toBe(false),
  listPendingInvitations: async () =>
    expect((await invitations.listPendingInvitations()).total).toBeGreaterThanOrEqual(0),
  revokeInvitation: async () => invitations.revokeInvitation(org, (await newestInvitation()).id),
  // Only the refusal of an unknown token is checked. The invitation before it may fail without
  // effect on the test, which is why its error is dropped.
  acceptInvitation: async () => {
    await invitations.createInvitation(org, 'mira@harbor.example', 'member').catch(() => undefined);
    await expect(invitations.acceptInvitation('no such token')).rejects.toThrow('"status":404');
  },
});

/**
 * Relies on the order of the reply: the last invitation counts as the newest, whereas `newestKey`
 * takes the first entry of its list.
 */
const newestInvitation = async () => (await invitations.listInvitations(org)).items.at(-1)!;

callEvery('access', grants, {
  createGrant: async () => {
    const { grant } = await grants.createGrant(
      org,
      'repository',
      await repositoryId(),
      await memberId('priya'),
    );
    expect(grant.user?.username).toBe('priya');
  },
  // Exactly the grant from the test before, so the repository must have had none at the start.
  listGrants: async () =>
    expect((await grants.listGrants(org, 'repository', await repositoryId())).grants).toHaveLength(1),
  deleteGrant: async () => {
    const id = await repositoryId();
    // The grant's id wasn't kept when it was created, so it is looked up again.
    const [grant] = (await grants.listGrants(org, 'repository', id)).grants;
    expect(await grants.deleteGrant(org, 'repository', id, grant!.id)).toEqual({ message: 'ok' });
  },
});

/**
 * The first repository in the list, as text because the grants take it so. The groups above can
 * use this constant although it is declared below them, since their tests run only after the whole
 * module has loaded.
 */
const repositoryId = async () => String((await repositories.listRepositories(org)).items[0]!.id);

callEvery('API keys', keys, {
  createApiKey: async () => {
    // The lifetime is a bigint, hence `60n`. The full key comes with the reply to its creation,
    // and its start must be the prefix that is kept with the record.
    const made = await keys.createApiKey(org, { name: 'Builds', scopes: ['pods:read'], expiresIn: 60n });
    expect(made.rawKey.startsWith(made.apiKey.keyPrefix)).toBe(true);
  },
  listApiKeys: async () => expect((await keys.listApiKeys(org)).items[0]?.name).toBe('Builds'),
  updateApiKey: async () => {
    // Leaves the scopes out on purpose: the reply must still contain those from the creation.
    const input = { name: 'Nightly builds', description: '', isEnabled: true };
    expect(await keys.updateApiKey(org, await newestKey(), input)).toMatchObject({ scopes: ['pods:read'] });
  },
  // A revoked key stays in the list and is only switched off, so the first entry can still be
  // read.
  revokeApiKey: async () => {
    await keys.revokeApiKey(org, await newestKey());
    expect((await keys.listApiKeys(org)).items[0]?.isEnabled).toBe(false);
  },
});

const newestKey = async () => (await keys.listApiKeys(org)).items[0]!.id;

callEvery('promotion codes', promotions, {
  // An expired code is no error of the call. Checking it resolves with a message code, and
  // redeeming it resolves with `success` set to false.
  validatePromoCode: async () =>
    expect((await promotions.validatePromoCode(org, 'LASTYEAR')).messageCode).toBe('promo_code_expired'),
  redeemPromoCode: async () =>
    expect((await promotions.redeemPromoCode(org, 'LASTYEAR')).success).toBe(false),
});

callEvery('agents', agents, {
  listAgents: async () => expect((await agents.listAgents(org)).builtin_agents.length).toBeGreaterThan(2),
  getAgentConfigSchema: async () => {
    // The schema is asked for by slug, and agents differ in their fields, so only the kind of the
    // reply is checked.
    const [agent] = (await agents.listAgents(org)).builtin_agents;
    expect((await agents.getAgentConfigSchema(org, agent!.slug)).fields).toBeInstanceOf(Array);
  },
  // Listed before `getUserAgentConfig`, which reads back what is stored here. Both take the first
  // built-in agent.
  setUserAgentConfig: async () => {
    const [agent] = (await agents.listAgents(org)).builtin_agents;
    const stored = await agents.setUserAgentConfig(agent!.slug, { model: 'fast' });
    expect(stored.config_values).toEqual({ model: 'fast' });
  },
  getUserAgentConfig: async () => {
    const [agent] = (await agents.listAgents(org)).builtin_agents;
    expect((await agents.getUserAgentConfig(agent!.slug)).config_values).toEqual({ model: 'fast' });
  },
});

callEvery('environment bundles', bundles, {
  createEnvBundle: async () => {
    // The reply names the fields that are set and is checked for the name 'HTTP_PROXY' alone, not
    // for the value 'x'.
    bundle = await bundles.createEnvBundle({ name: 'Proxy', kind: 'runtime', data: { HTTP_PROXY: 'x' } });
    expect(bundle.configuredFields).toEqual(['HTTP_PROXY']);
  },
  listEnvBundles: async () =>
    expect((await bundles.listEnvBundles({ kind: 'runtime' })).items.map(({ id }) => id)).toContain(
      bundle.id,
    ),
  // Renames the bundle without sending data. The id stays the same, so the two calls below can
  // still use it.
  updateEnvBundle: async () =>
    expect((await bundles.updateEnvBundle(bundle.id, { name: 'Proxies', hasData: false })).name).toBe(
      'Proxies',
    ),
  setPrimaryEnvBundle: () => bundles.setPrimaryEnvBundle(bundle.id),
  deleteEnvBundle: () => bundles.deleteEnvBundle(bundle.id),
});

callEvery('repositories', repositories, {
  createRepository: async () => {
    const created = await repositories.createRepository(org, {
      provider_type: 'github',
      http_clone_url: 'https://github.com/harbor/buoys.git',
      name: 'buoys',
      slug: 'harbor/buoys',
      default_branch: 'main',
    });
    // The converter has already made the id a number, which the comparison with `repo_id` further
    // down relies on.
    repository = created.id;
    expect(created.name).toBe('buoys');
  },
  listRepositories: async () =>
    expect((await repositories.listRepositories(org)).items.map(({ id }) => id)).toContain(repository),
  // Undecoded bytes, so their length is the only thing to check. The other tests of raw replies do
  // the same.
  listRepositoriesRaw: async () =>
    expect((await repositories.listRepositoriesRaw(org)).length).toBeGreaterThan(0),
  getRepository: async () => expect((await repositories.getRepository(org, repository)).name).toBe('buoys'),
  updateRepository: async () =>
    expect((await repositories.updateRepository(org, repository, { name: 'beacons' })).name).toBe('beacons'),
  // Takes the first repository of the list and not the one created above, because at least one
  // merge request is expected.
  listRepositoryMergeRequests: async () =>
    expect((await repositories.listRepositoryMergeRequests(org, await repositoryId())).total).toBeGreaterThan(
      0,
    ),
  // Without a result in the reply, the client function returns undefined. The comparison then
  // fails, as it should.
  registerRepositoryWebhook: async () =>
    expect((await repositories.registerRepositoryWebhook(org, repository))?.repo_id).toBe(repository),
  getRepositoryWebhookStatus: async () =>
    expect(await repositories.getRepositoryWebhookStatus(org, repository)).toHaveProperty('registered'),
  // Runs between registering and deleting the webhook, while there is a secret to read.
  getRepositoryWebhookSecret: async () =>
    expect((await repositories.getRepositoryWebhookSecret(org, repository)).webhook_secret).not.toBe(''),
  markRepositoryWebhookConfigured: () => repositories.markRepositoryWebhookConfigured(org, repository),
  deleteRepositoryWebhook: () => repositories.deleteRepositoryWebhook(org, repository),
  // Comes last in the group. From here on `repository` names nothing, and the later groups use
  // `repositoryId` instead.
  deleteRepository: () => repositories.deleteRepository(org, repository),
});

/** A new field of a ticket belongs here: if the service or a converter leaves it out, it is missing in the reply. */
async function everyTicketField(priority: string): Promise<Required<tickets.UpdateTicketInput>> {
  // `Required` in the return type makes a field that is missing here a compile error, although
  // each is optional in an update.
  return {
    title: 'Paint the buoys',
    content: 'Signal red',
    status: 'in_progress',
    priority,
    repository_id: Number(await repositoryId()),
    assignee_ids: [Number(await memberId('jonas'))],
    labels: ['bug'],
    due_date: '2031-05-04',
  };
}

/**
 * The input has ids and names where the reply has objects, so these two are compared separately:
 * `labels: ['bug']` becomes `[{ name: 'bug' }]`. `toMatchObject` also compares the length of
 * arrays, so an additional label or assignee in the reply fails.
 */
function expectFields(reply: CachedTicket, fields: tickets.UpdateTicketInput): void {
  const { assignee_ids = [], labels = [], ...plain } = fields;
  expect(reply).toMatchObject({
    ...plain,
    assignees: assignee_ids.map((user_id) => ({ user_id })),
    labels: labels.map((name) => ({ name })),
  });
}

callEvery('tickets', tickets, {
  // Sends every field at once and compares the reply itself, not a second reading, so the
  // converters are tested in both directions.
  createTicket: async () => {
    const fields = await everyTicketField('low');
    const created = await tickets.createTicket(org, fields);
    ticket = created.slug;
    expectFields(created, fields);
  },
  listTickets: async () =>
    expect((await tickets.listTickets(org, { query: 'buoys' })).items.map(({ slug }) => slug)).toContain(
      ticket,
    ),
  listTicketsRaw: async () =>
    expect((await tickets.listTicketsRaw(org, { limit: 1 })).length).toBeGreaterThan(0),
  getTicket: async () => expect((await tickets.getTicket(org, ticket)).priority).toBe('low'),
  getTicketRaw: async () => expect((await tickets.getTicketRaw(org, ticket)).length).toBeGreaterThan(0),
  // Starts from a ticket with nothing but a title, so the values in the reply can only come from
  // the update. The second update sends a title alone, and the priority must still be 'high'.
  updateTicket: async () => {
    const { slug } = await tickets.createTicket(org, { title: 'Bare' });
    const fields = await everyTicketField('high');
    expectFields(await tickets.updateTicket(org, slug, fields), fields);
    expect((await tickets.updateTicket(org, slug, { title: 'Renamed' })).priority).toBe('high');
  },
  // The ticket was created as 'in_progress'. It is read again because the check should show what
  // the service has stored.
  updateTicketStatus: async () => {
    await tickets.updateTicketStatus(org, ticket, 'todo');
    expect((await tickets.getTicket(org, ticket)).status).toBe('todo');
  },
  getBoardRaw: async () => expect((await tickets.getBoardRaw(org)).length).toBeGreaterThan(0),
  // The child is a ticket of its own with a slug of its own, and the list must contain it and
  // nothing else.
  getSubTickets: async () => {
    const child = await tickets.createTicket(org, { title: 'Buy paint', parent_ticket_slug: ticket });
    expect((await tickets.getSubTickets(org, ticket)).map(({ slug }) => slug)).toEqual([child.slug]);
  },
  createLabel: async () => {
    label = (await tickets.createLabel(org, 'paint', '#ff0000')).id;
  },
  listLabelsRaw: async () => expect((await tickets.listLabelsRaw(org)).length).toBeGreaterThan(0),
  deleteLabel: () => tickets.deleteLabel(org, label),
  // Deletes a ticket made for this purpose, since the comments of the next group belong to
  // `ticket`.
  deleteTicket: async () => {
    const { slug } = await tickets.createTicket(org, { title: 'Short-lived' });
    await tickets.deleteTicket(org, slug);
    await expect(tickets.getTicket(org, slug)).rejects.toThrow('"status":404');
  },
});

callEvery('what belongs to a ticket', relations, {
  // The child ticket created above doesn't count as a relation, so the list is empty.
  listRelations: async () => expect((await relations.listRelations(org, ticket)).relations).toEqual([]),
  listCommits: async () => expect((await relations.listCommits(org, ticket)).commits).toEqual([]),
  // Creates two comments: the first one's id is kept, and the second is an answer to it.
  createComment: async () => {
    comment = (await relations.createComment(org, ticket, { content: 'Which red?' })).id;
    const reply = await relations.createComment(org, ticket, { content: 'Signal red', parent_id: comment });
    expect(reply.parent_id).toBe(comment);
  },
  // The answer is nested in the comment that it belongs to. It doesn't stand beside it in the
  // list.
  listComments: async () => {
    const { comments } = await relations.listComments(org, ticket);
    expect(comments[0]?.replies?.[0]?.content).toBe('Signal red');
  },
  updateComment: async () =>
    expect((await relations.updateComment(org, ticket, comment, { content: 'Which one?' })).content).toBe(
      'Which one?',
    ),
  // Deletes the first comment, so the tests that read or change it have to come before.
  deleteComment: () => relations.deleteComment(org, ticket, comment),
});

callEvery('runners', runners, {
  // Asks for online runners only, because pods have to start on the one that is kept here.
  listRunners: async () => {
    const page = await runners.listRunners(org, { status: 'online' });
    runner = page.items[0]!.id;
    expect(page.items[0]?.host_info?.os).toBe('linux');
  },
  listRunnersRaw: async () => expect((await runners.listRunnersRaw(org)).length).toBeGreaterThan(0),
  listAvailableRunners: async () =>
    expect((await runners.listAvailableRunners(org)).items.length).toBeGreaterThan(0),
  listAvailableRunnersRaw: async () =>
    expect((await runners.listAvailableRunnersRaw(org)).length).toBeGreaterThan(0),
  getRunner: async () => expect((await runners.getRunner(org, runner)).runner?.id).toBe(runner),
  getRunnerRaw: async () => expect((await runners.getRunnerRaw(org, runner)).length).toBeGreaterThan(0),
  updateRunner: async () =>
    expect((await runners.updateRunner(org, runner, { tags: ['quick'] })).tags).toEqual(['quick']),
  upgradeAgent: async () => {
    const { runner: machine } = await runners.getRunner(org, runner);
    // Takes an agent that this runner has reported. The test fails with a TypeError if it has
    // none.
    await runners.upgradeAgent(org, runner, machine!.available_agents![0]!);
  },
  requestLogUpload: async () => expect((await runners.requestLogUpload(org, runner)).request_id).not.toBe(''),
  listRunnerLogs: async () => expect((await runners.listRunnerLogs(org, runner)).total).toBeGreaterThan(0),
  // No pod has the key 'none'. The reply must have a list all the same, even an empty one.
  querySandboxes: async () =>
    expect((await runners.querySandboxes(org, runner, ['none'])).sandboxes).toBeInstanceOf(Array),
  createRunnerToken: async () =>
    expect((await runners.createRunnerToken(org, { name: 'Desktop' })).token).not.toBe(''),
  deleteRunner: async () => {
    // An offline runner is deleted, so the online one in `runner` remains for the pods.
    const offline = (await runners.listRunners(org, { status: 'offline' })).items[0]!;
    await runners.deleteRunner(org, offline.id);
  },
  // Not the runner of the pods, since the upgrade restarts it.
  upgradeRunner: async () => {
    const laptop = (await runners.listRunners(org)).items.find(({ node_id }) => node_id === 'mira-laptop')!;
    expect((await runners.upgradeRunner(org, laptop.id)).request_id).not.toBe('');
  },
});

// Goes through the whole exchange: a request in the runner's place gets a key, the key is pending,
// the user's window authorises it for an organisation, and then the status names that
// organisation.
it('authorises a runner that was started with a key, for the organisation chosen', async () => {
  // A plain request, because this step is the runner's own and no client function of the window
  // covers it.
  const login = await fetch(`${connected.service.address}/api/v1/runners/login`, {
    method: 'POST',
    body: '{}',
  });
  const { authKey } = (await login.json()) as { authKey: string };
  expect((await runnerAuthApi.getAuthStatus(authKey)).status).toBe('pending');
  await runnerAuthApi.authorize({ auth_key: authKey, org_slug: org });
  expect(await runnerAuthApi.getAuthStatus(authKey)).toMatchObject({
    status: 'authorized',
    organization_name: org,
  });
});

callEvery('pods', pods, {
  createPod: async () => {
    const [agent] = (await agents.listAgents(org)).builtin_agents;
    // Uses the runner from the group before, so this group can't run without it.
    const created = await pods.createPod(org, { agent_slug: agent!.slug, runner_id: runner, alias: 'Buoys' });
    // The pod is wrapped in the reply and may be absent by its type. The remaining calls need its
    // key.
    pod = created.pod!.pod_key;
  },
  listPods: async () =>
    expect((await pods.listPods(org, { runner_id: runner })).items.map(({ pod_key }) => pod_key)).toContain(
      pod,
    ),
  listPodsRaw: async () => expect((await pods.listPodsRaw(org)).length).toBeGreaterThan(0),
  getPod: async () => expect((await pods.getPod(org, pod)).alias).toBe('Buoys'),
  // Null clears the alias. The service may then leave it out or send it empty, and `?? ''` treats
  // both alike.
  updatePodAlias: async () => {
    await pods.updatePodAlias(org, pod, null);
    expect((await pods.getPod(org, pod)).alias ?? '').toBe('');
  },
  updatePodPerpetual: async () => {
    await pods.updatePodPerpetual(org, pod, true);
    expect((await pods.getPod(org, pod)).perpetual).toBe(true);
  },
  // A pod needs some time to start, so its status is polled until it is running, and only then is
  // the connection asked for. The address must be one of a WebSocket, encrypted or not.
  getPodConnection: async () => {
    await expect.poll(async () => (await pods.getPod(org, pod)).status).toBe('running');
    expect((await pods.getPodConnection(org, pod)).relay_url).toMatch(/^wss?:/);
  },
  // The call resolves before the pod has ended, hence the polling. This is the last entry because
  // nothing can be done with the pod afterwards.
  terminatePod: async () => {
    await pods.terminatePod(org, pod);
    await expect.poll(async () => (await pods.getPod(org, pod)).status).toBe('terminated');
  },
});

callEvery('channels', channels, {
  createChannel: async () => {
    // A private channel starts with its creator as the only member, on which the count of members
    // below depends.
    channel = (await channels.createChannel(org, { name: 'buoys', visibility: 'private' })).id;
  },
  listChannelsRaw: async () => expect((await channels.listChannelsRaw(org)).length).toBeGreaterThan(0),
  getChannel: async () =>
    expect(await channels.getChannel(org, channel)).toMatchObject({ name: 'buoys', visibility: 'private' }),
  getChannelRaw: async () => expect((await channels.getChannelRaw(org, channel)).length).toBeGreaterThan(0),
  updateChannel: async () =>
    expect((await channels.updateChannel(org, channel, { document: '# Plan' })).document).toBe('# Plan'),
  sendChannelMessage: async () => {
    // The message is sent as source with markup, and the reply has a body made from it. Only the
    // word is looked for, so the form of the body is left open.
    const sent = await channels.sendChannelMessage(org, channel, { source: 'Paint **red**' });
    message = sent.id;
    expect(sent.body).toContain('red');
  },
  // Replaces 'red' by 'blue', the word that the search further down looks for. Without this edit,
  // that search would find nothing.
  editChannelMessage: async () =>
    expect((await channels.editChannelMessage(org, channel, message, { source: 'Paint blue' })).body).toBe(
      'Paint blue',
    ),
  listChannelMessagesRaw: async () =>
    expect((await channels.listChannelMessagesRaw(org, channel, { limit: 5 })).length).toBeGreaterThan(0),
  searchChannelMessages: async () =>
    expect((await channels.searchChannelMessages(org, channel, 'blue')).map(({ id }) => id)).toEqual([
      message,
    ]),
  markChannelRead: () => channels.markChannelRead(org, channel, message),
  // The counts are kept by channel. The entry of this channel is the id of the message that was
  // marked as read just before.
  getChannelUnreadCounts: async () =>
    expect((await channels.getChannelUnreadCounts(org)).lastRead[channel]).toBe(message),
  // Follows `markChannelRead`, so the mark can't be left over from an unread message: it is the
  // one that the user set.
  markChannelUnread: async () => {
    await channels.markChannelUnread(org, channel);
    expect((await channels.getChannelUnreadCounts(org)).manuallyUnread[channel]).toBe(true);
  },
  getMessageReadBy: async () =>
    expect(await channels.getMessageReadBy(org, channel, message)).toBeInstanceOf(Array),
  muteChannel: () => channels.muteChannel(org, channel, true),
  pinChannel: () => channels.pinChannel(org, channel, true),
  // Has to come before the count of members, and `removeChannelMember` takes her out again after
  // it.
  inviteChannelMembers: async () => channels.inviteChannelMembers(org, channel, [await memberId('priya')]),
  // The two are the creator and Priya.
  listChannelMembers: async () => expect((await channels.listChannelMembers(org, channel)).total).toBe(2),
  listChannelMembersRaw: async () =>
    expect((await channels.listChannelMembersRaw(org, channel)).length).toBeGreaterThan(0),
  removeChannelMember: async () => channels.removeChannelMember(org, channel, await memberId('priya')),
  // The pod of the group before has been terminated, so another one is looked up that is still
  // running. `leaveChannelPod` then needs the same key.
  joinChannelPod: async () => {
    const [running] = (await pods.listPods(org, { status: 'running' })).items;
    pod = running!.pod_key;
    await channels.joinChannelPod(org, channel, pod);
  },
  listChannelPodsRaw: async () =>
    expect((await channels.listChannelPodsRaw(org, channel)).length).toBeGreaterThan(0),
  leaveChannelPod: () => channels.leaveChannelPod(org, channel, pod),
  deleteChannelMessage: () => channels.deleteChannelMessage(org, channel, message),
  // Archived and brought back at once.
  archiveChannel: () => channels.archiveChannel(org, channel),
  unarchiveChannel: () => channels.unarchiveChannel(org, channel),
  // Uses a new public channel, because one can't simply join a private channel again.
  // `joinChannel` returns to this one.
  leaveChannel: async () => {
    channel = (await channels.createChannel(org, { name: 'open', visibility: 'public' })).id;
    await channels.leaveChannel(org, channel);
  },
  joinChannel: () => channels.joinChannel(org, channel),
});

// Starts a pod of its own, because an autopilot is attached to a pod that is running. The others
// may be in use or already terminated.
callEvery('autopilot', autopilots, {
  createAutopilot: async () => {
    const [agent] = (await agents.listAgents(org)).builtin_agents;
    const created = await pods.createPod(org, { agent_slug: agent!.slug, runner_id: runner });
    const { pod_key } = created.pod!;
    await expect.poll(async () => (await pods.getPod(org, pod_key)).status).toBe('running');
    const autopilot = await autopilots.createAutopilot({
      orgSlug: org,
      podKey: pod_key,
      prompt: 'Paint the buoys',
      maxIterations: 100,
    });
    // The key of the controller, not that of the pod, is what all other calls of this group take.
    controller = autopilot.autopilot_controller_key;
    expect(autopilot.pod_key).toBe(pod_key);
  },
  listAutopilotsRaw: async () => expect((await autopilots.listAutopilotsRaw(org)).length).toBeGreaterThan(0),
  getAutopilotRaw: async () =>
    expect((await autopilots.getAutopilotRaw(org, controller)).length).toBeGreaterThan(0),
  // There may be no iteration yet, and an empty list may have no bytes at all. So the type is
  // checked here, not the length.
  getAutopilotIterationsRaw: async () =>
    expect(await autopilots.getAutopilotIterationsRaw(org, controller)).toBeInstanceOf(Uint8Array),
  pauseAutopilot: () => autopilots.pauseAutopilot(org, controller),
  resumeAutopilot: () => autopilots.resumeAutopilot(org, controller),
  takeoverAutopilot: () => autopilots.takeoverAutopilot(org, controller),
  handbackAutopilot: () => autopilots.handbackAutopilot(org, controller),
  // Nothing waits for an approval here, so the call is made for an unknown controller and must be
  // refused with a 404.
  approveAutopilot: () =>
    expect(autopilots.approveAutopilot(org, 'none', true, 5)).rejects.toThrow('"status":404'),
  // Comes last, since a stopped autopilot can't be paused or taken over any more.
  stopAutopilot: () => autopilots.stopAutopilot(org, controller),
});

callEvery('loops', loops, {
  createLoop: async () => {
    const created = await loops.createLoop(org, {
      name: 'Check the buoys',
      prompt_template: 'Look at every buoy',
      agent_slug: (await agents.listAgents(org)).builtin_agents[0]!.slug,
      autopilot_config: { max_iterations: 3 },
    });
    loop = created.slug;
    // The configuration is an object for the caller on both sides, and it must come back equal to
    // what was sent.
    expect(created.autopilot_config).toEqual({ max_iterations: 3 });
  },
  listLoopsRaw: async () => expect((await loops.listLoopsRaw(org)).length).toBeGreaterThan(0),
  getLoopRaw: async () => expect((await loops.getLoopRaw(org, loop)).length).toBeGreaterThan(0),
  getLoop: async () => expect((await loops.getLoop(org, loop)).name).toBe('Check the buoys'),
  // Covers three cases of an update. An absent field keeps its value, so the rename leaves the
  // runner and the description alone. Null clears the runner, and an empty text clears the
  // description. Both are then undefined in the reply.
  updateLoop: async () => {
    const runner_id = (await runners.listRunners(org)).items[0]!.id;
    await loops.updateLoop(org, loop, { runner_id, description: 'Weekly' });
    const renamed = await loops.updateLoop(org, loop, { name: 'Tidy' });
    expect(renamed).toMatchObject({ runner_id, description: 'Weekly', name: 'Tidy' });
    const cleared = await loops.updateLoop(org, loop, { runner_id: null, description: '' });
    expect([cleared.runner_id, cleared.description]).toEqual([undefined, undefined]);
  },
  // Disabled first and then enabled, so that the loop can be triggered in the test after these
  // two.
  disableLoop: async () => expect((await loops.disableLoop(org, loop)).status).toBe('disabled'),
  enableLoop: async () => expect((await loops.enableLoop(org, loop)).status).toBe('enabled'),
  // Keeps the id of the run, which `listRunsRaw` should include and `cancelLoopRun` needs.
  triggerLoop: async () => {
    run = (await loops.triggerLoop(org, loop)).run!.id;
  },
  listRunsRaw: async () => expect((await loops.listRunsRaw(org, loop)).length).toBeGreaterThan(0),
  cancelLoopRun: () => loops.cancelLoopRun(org, loop, run),
  deleteLoop: () => loops.deleteLoop(org, loop),
});

callEvery('blocks', blocks, {
  // The other calls work on the pages of this workspace, so it has to come first.
  ensureDefaultWorkspace: async () => {
    pages = await blocks.ensureDefaultWorkspace(org);
  },
  // Exactly one: the default workspace is the only one that this organisation has.
  listWorkspaces: async () =>
    expect((await blocks.listWorkspaces(org)).map(({ id }) => id)).toEqual([pages.id]),
  // Checks nothing beyond the reply being read without an error, as do the next two and
  // `catchUpOps`.
  getSubtree: () => blocks.getSubtree(org, pages.id, pages.root_block_id!),
  getAllPages: () => blocks.getAllPages(org, pages.id),
  listTypeDefs: () => blocks.listTypeDefs(org, pages.id),
  applyOps: async () => {
    // Creates the one block that the search below must find. One operation in the batch gives one
    // id in the reply.
    const ops = [createBlockOp({ id: 'a-buoy', type: 'paragraph', text: 'Buoys want paint' })];
    const batch = { workspace_id: pages.id, ops, idempotency_key: 'web-1' };
    expect((await blocks.applyOps(org, batch)).op_ids).toHaveLength(1);
  },
  catchUpOps: () => blocks.catchUpOps(org, pages.id),
  // The query shares no whole phrase with 'Buoys want paint', so a plain comparison of texts
  // wouldn't find the block. The best hit is the first.
  semanticSearch: async () => {
    const [hit] = await blocks.semanticSearch(org, pages.id, 'paint a buoy');
    expect(hit?.block_id).toBe('a-buoy');
  },
});

callEvery('billing', billing, {
  // The plan at the start. It is checked before `upgradeSubscriptionConnect` changes it.
  getOverviewConnect: async () => expect((await billing.getOverviewConnect(org)).plan.name).toBe('team'),
  listPlansConnect: async () => expect((await billing.listPlansConnect(org)).length).toBeGreaterThan(1),
  getDeploymentInfoConnect: async () =>
    expect((await billing.getDeploymentInfoConnect(org)).deployment_type).toBe('global'),
  getSeatUsageConnect: async () =>
    expect((await billing.getSeatUsageConnect(org)).used_seats).toBeGreaterThan(1),
  purchaseSeatsConnect: async () =>
    expect((await billing.purchaseSeatsConnect(org, 1))?.total_seats).toBeGreaterThan(1),
  // The new cycle is reported as the next one, so the check isn't on the current cycle.
  changeBillingCycleConnect: async () =>
    expect((await billing.changeBillingCycleConnect(org, 'yearly')).next_cycle).toBe('yearly'),
  // Takes the last plan in the list. The upgrade is requested by name, and the reply refers to the
  // plan by id.
  upgradeSubscriptionConnect: async () => {
    const plan = (await billing.listPlansConnect(org)).at(-1)!;
    expect((await billing.upgradeSubscriptionConnect(org, plan.name)).plan_id).toBe(plan.id);
  },
  // False means at the end of the period, not at once, so the subscription still exists and the
  // next test can reactivate it.
  requestCancelSubscriptionConnect: async () =>
    expect((await billing.requestCancelSubscriptionConnect(org, false)).immediate).toBe(false),
  reactivateSubscriptionConnect: async () =>
    expect((await billing.reactivateSubscriptionConnect(org)).cancel_at_period_end).toBe(false),
  // Keeps the order number, by which the status is read in the next test.
  createCheckoutConnect: async () => {
    order = (await billing.createCheckoutConnect(org, { order_type: 'seat_purchase', seats: 2 })).order_no;
  },
  getCheckoutStatusConnect: async () =>
    expect((await billing.getCheckoutStatusConnect(org, order)).order_no).toBe(order),
  // Only a free plan needs no payment.
  updateSubscriptionConnect: async () => {
    // Uses an organisation of its own, so that the subscription of `org` is left as it is.
    const { slug } = await organizations.createOrg({ name: 'Free', slug: 'free-riders' });
    expect((await billing.updateSubscriptionConnect(slug, await freePlan())).status).toBe('active');
  },
  // Needs 'free-riders' from the test before. Its subscription is cancelled at once, with true,
  // since a new one can only be created when the old one is gone.
  createSubscriptionConnect: async () => {
    await billing.requestCancelSubscriptionConnect('free-riders', true);
    const subscription = await billing.createSubscriptionConnect('free-riders', await freePlan(), 'monthly');
    expect(subscription.billing_cycle).toBe('monthly');
  },
});

callEvery('token usage', usage, {
  getDashboard: async () => {
    // Limited to user 1, so the list by user has a single entry, and its total must equal that of
    // the summary.
    const { summary, by_user } = await usage.getDashboard({ orgSlug: org, userId: 1 });
    expect(by_user).toEqual([expect.objectContaining({ user_id: 1, total_tokens: summary?.total_tokens })]);
  },
});

/**
 * Finds the plan by its price, not by a fixed name. Without a free plan, the tests that use it
 * fail with a TypeError.
 */
async function freePlan(): Promise<string> {
  return (await billing.listPlansConnect(org)).find((plan) => plan.price_per_seat_monthly === 0)!.name;
}

callEvery('git connections', providers, {
  createRepositoryProvider: async () => {
    const input = { providerType: 'gitlab', name: 'Spare', baseUrl: 'https://gitlab.com', botToken: 'x' };
    // The call returns the message, whose id isn't a plain number. The converter makes it one for
    // the calls below.
    provider = providers.fromProtoProvider(await providers.createRepositoryProvider(input)).id;
  },
  // The connection created just before is the third, so two existed already.
  listRepositoryProviders: async () => expect((await providers.listRepositoryProviders()).total).toBe(3),
  // Sends a single field. The name in the reply shows that the absent ones were kept.
  updateRepositoryProvider: async () => {
    const changed = await providers.updateRepositoryProvider(provider, { isActive: false });
    expect(changed).toMatchObject({ name: 'Spare', isActive: false });
  },
  testRepositoryProviderConnection: async () =>
    expect((await providers.testRepositoryProviderConnection(provider)).success).toBe(true),
  // With 20 to a page, page 2 starts at the 21st repository. More than one item on it therefore
  // means at least 22 in all, and a service that ignored the page size or number could go
  // unnoticed only by chance.
  listProviderRepositories: async () => {
    const options = { id: provider, page: 2, per_page: 20 };
    expect((await providers.listProviderRepositories(options)).items.length).toBeGreaterThan(1);
  },
  deleteRepositoryProvider: () => providers.deleteRepositoryProvider(provider),
});

callEvery('git credentials', gitCredentials, {
  createGitCredential: async () => {
    // `as const` keeps 'pat' as a literal type, which `credential_type` demands. As a plain string
    // it wouldn't compile.
    const input = { name: 'Spare', credential_type: 'pat', pat: 'x', host_pattern: 'github.com' } as const;
    gitCredential = (await gitCredentials.createGitCredential(input)).id;
  },
  // Comes before the listing, which expects this credential to be the default in place of the
  // runner's own.
  setDefaultGitCredential: async () => {
    const reply = await gitCredentials.setDefaultGitCredential(gitCredential);
    expect(reply).toEqual({ is_runner_local: false });
  },
  // The default is found by its mark and not by its place, so the order of the list doesn't
  // matter.
  listGitCredentials: async () => {
    const { items, runner_local_is_default } = await gitCredentials.listGitCredentials();
    expect(runner_local_is_default).toBe(false);
    expect(items.find(({ is_default }) => is_default)).toMatchObject({ id: gitCredential, name: 'Spare' });
  },
  deleteGitCredential: () => gitCredentials.deleteGitCredential(gitCredential),
});

callEvery('notification preferences', preferences, {
  setPreferenceConnect: async () => {
    // The reply is compared with the same object that was sent, so each of these fields has to
    // survive the way there and back.
    const preference = { source: 'channel:mention', entityId: '', isMuted: true, channels: { toast: true } };
    expect(await preferences.setPreferenceConnect({ orgSlug: org, ...preference })).toMatchObject(preference);
  },
  listPreferencesConnect: async () => {
    const sources = (await preferences.listPreferencesConnect(org)).map(({ source }) => source);
    expect(sources).toContain('channel:mention');
  },
});

callEvery('market', market, {
  listMarketSkills: async () => expect((await market.listMarketSkills(org)).total).toBeGreaterThan(5),
  // The arguments and the schema of the variables must arrive as a list and as objects, ready for
  // a form, and not as text.
  listMarketMcpServers: async () =>
    expect((await market.listMarketMcpServers(org, { query: 'sql', limit: 5 })).items[0]).toMatchObject({
      default_args: ['-y', '@mcp/sql', '--read-only'],
      env_var_schema: [{ name: 'DATABASE_URL', required: true }],
    }),
});

callEvery('skills of a repository', skills, {
  installSkillFromMarket: async () => {
    const item = (await market.listMarketSkills(org, { query: 'runbook' })).items[0]!;
    // Installed for the user only. The listing below asks for the same scope, or it wouldn't
    // include this skill.
    const options = { marketItemId: item.id, scope: 'user' } as const;
    install = (await skills.installSkillFromMarket(org, await repositoryId(), options)).id;
  },
  // The slug is the last part of the address. The id isn't kept, so `install` still means the
  // skill from the market.
  installSkillFromGitHub: async () => {
    const options = { url: 'https://github.com/harbor/knots', scope: 'user' } as const;
    const { slug } = await skills.installSkillFromGitHub(org, await repositoryId(), options);
    expect(slug).toBe('knots');
  },
  listRepoSkills: async () => {
    const { items } = await skills.listRepoSkills(org, await repositoryId(), { scope: 'user' });
    expect(items.map(({ id }) => id)).toContain(install);
  },
  updateSkill: async () => {
    // Only the switch is sent. The skill stays installed, so the last test can remove it.
    const change = { isEnabled: false };
    expect((await skills.updateSkill(org, await repositoryId(), install, change)).is_enabled).toBe(false);
  },
  uninstallSkill: async () => skills.uninstallSkill(org, await repositoryId(), install),
});

callEvery('MCP servers of a repository', mcpServers, {
  installMcpFromMarket: async () => {
    const item = (await market.listMarketMcpServers(org, { query: 'calendar' })).items[0]!;
    const options = { marketItemId: item.id, scope: 'user' } as const;
    const { market_item_id } = await mcpServers.installMcpFromMarket(org, await repositoryId(), options);
    // The installed server refers back to the entry of the market that it came from. Its id isn't
    // kept, since the tests below use the custom server.
    expect(market_item_id).toBe(item.id);
  },
  // Sets `install` to this server, which replaces the skill's id from the group before.
  installCustomMcpServer: async () => {
    const server = { name: 'Tides', slug: 'tides', transportType: 'stdio', command: 'tides', args: ['-y'] };
    const options = { ...server, scope: 'user', envVars: { PORT: '1' } } as const;
    const installed = await mcpServers.installCustomMcpServer(org, await repositoryId(), options);
    expect(installed).toMatchObject({ args: ['-y'], env_vars: { PORT: '1' } });
    install = installed.id;
  },
  listRepoMcpServers: async () => {
    const { items } = await mcpServers.listRepoMcpServers(org, await repositoryId(), { scope: 'user' });
    expect(items.map(({ id }) => id)).toContain(install);
  },
  // Tells an absent field from an empty one: the first change doesn't mention the variables and
  // must keep `PORT`, the second sends an empty object and must remove it. The server stays
  // disabled through the second change.
  updateMcpServer: async () => {
    // The type of the fields is taken from the client function's fourth parameter, so it follows
    // when that changes.
    const change = (fields: Parameters<typeof mcpServers.updateMcpServer>[3]) =>
      repositoryId().then((id) => mcpServers.updateMcpServer(org, id, install, fields));
    expect(await change({ isEnabled: false })).toMatchObject({ env_vars: { PORT: '1' }, is_enabled: false });
    expect(await change({ envVars: {} })).toMatchObject({ env_vars: {}, is_enabled: false });
  },
  uninstallMcpServer: async () => mcpServers.uninstallMcpServer(org, await repositoryId(), install),
});

/**
 * Shared by both support groups. Its content becomes the first message of a ticket.
 */
const question = { title: 'Tides', category: 'bug', content: 'High is low', priority: 'low' };

callEvery('support', support, {
  createSupportTicketConnect: async () =>
    expect((await support.createSupportTicketConnect(question)).status).toBe('open'),
  // Four tickets, the new one included, make two pages of 2, and the second page is full. The new
  // ticket is the one with the id 4 that the calls below use.
  listSupportTickets: async () => {
    const { items, total, totalPages } = await support.listSupportTickets({ page: 2, pageSize: 2 });
    expect([items.length, total, totalPages]).toEqual([2, 4, 2]);
  },
  addSupportTicketMessageConnect: () => support.addSupportTicketMessageConnect(4, 'Still so'),
  presignAttachmentUploadConnect: async () => {
    const file = { ticketId: 4, filename: 'a.log', contentType: 'text/plain', size: 1 };
    expect((await support.presignAttachmentUploadConnect(file)).putUrl).toContain('/uploads/');
  },
  // With no attachments to associate, the reply is an empty list and not an error.
  associateAttachmentsConnect: async () =>
    expect(await support.associateAttachmentsConnect(4, [])).toEqual([]),
  // The content of the ticket counts as its first message, followed by the one added above.
  getSupportTicketDetail: async () =>
    expect((await support.getSupportTicketDetail(4)).messages.map(({ content }) => content)).toEqual([
      'High is low',
      'Still so',
    ]),
  // There is no attachment 99, so the expected reply is a refusal.
  getSupportTicketAttachmentUrl: () =>
    expect(support.getSupportTicketAttachmentUrl(99)).rejects.toThrow('"status":404'),
});

callEvery('support with files', supportPosts, {
  createSupportTicket: () => supportPosts.createSupportTicket(question),
  // Adds the third message to ticket 4, this time with one file.
  addSupportTicketMessage: () => supportPosts.addSupportTicketMessage(4, 'With a file', [logFile()]),
  // No message is named here, so the file goes to the first one. The counts are therefore 1 for
  // the first message, 0 for 'Still so' and 1 for 'With a file'.
  uploadAttachments: async () => {
    await supportPosts.uploadAttachments({ ticketId: 4 }, [logFile()]);
    const { messages } = await support.getSupportTicketDetail(4);
    expect(messages.map(({ attachments }) => attachments.length)).toEqual([1, 0, 1]);
  },
});

// The test's `fetch` doesn't accept the `File` of the simulated page.
const logFile = () => new NodeFile(['low'], 'tide.log') as unknown as File;

callEvery('skill registries', registries, {
  createSkillRegistry: async () => {
    const input = { repositoryUrl: 'https://github.com/harbor/drills', authType: 'github_pat' };
    registry = (await registries.createSkillRegistry(org, input)).id;
  },
  // The first entry belongs to no organisation: it is the platform's registry, which
  // `togglePlatformRegistry` relies on. The new registry is in the same list.
  listSkillRegistries: async () => {
    const { items } = await registries.listSkillRegistries(org);
    expect(items[0]?.organization_id).toBeNull();
    expect(items.map(({ id }) => id)).toContain(registry);
  },
  // The reply comes while the synchronisation is still under way, so the status isn't a final one.
  syncSkillRegistry: async () =>
    expect((await registries.syncSkillRegistry(org, registry)).sync_status).toBe('syncing'),
  deleteSkillRegistry: () => registries.deleteSkillRegistry(org, registry),
  // Disables the platform's registry for this organisation, which is recorded as an override. The
  // registry itself isn't changed.
  togglePlatformRegistry: async () => {
    const { id } = (await registries.listSkillRegistries(org)).items[0]!;
    const { overrides } = await registries.togglePlatformRegistry(org, id, true);
    expect(overrides).toMatchObject([{ registry_id: id, is_disabled: true }]);
  },
  // The one override is that from the test before.
  listSkillRegistryOverrides: async () =>
    expect((await registries.listSkillRegistryOverrides(org)).items).toHaveLength(1),
});

it('installs a skill from a package file', async () => {
  // The test's `fetch` doesn't accept the `File` of the simulated page.
  const content = tarGz({ name: 'SKILL.md', content: '# Painting buoys' });
  const file = new NodeFile([content], 'buoys.tar.gz') as unknown as File;
  const skill = await extensionApi.installSkillFromUpload(org, await repositoryId(), file, 'org');
  // An uploaded skill comes from no market entry, so that id is null. The scope is the
  // organisation here, unlike in the installations above.
  expect(skill).toMatchObject({ install_source: 'upload', scope: 'org', market_item_id: null });
});
