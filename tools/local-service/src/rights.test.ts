// What members of an organisation may see and do, and what stays closed to others.

import { GrantService } from '@corvantile/schema/grant';
import { InvitationService } from '@corvantile/schema/invitation';
import { OrgService } from '@corvantile/schema/org';
import { PodService } from '@corvantile/schema/pod';
import { RunnerService } from '@corvantile/schema/runner_api';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type LocalService, startLocalService } from './local-service.ts';
import { TestClient } from './testing/test-client.ts';

const orgSlug = 'harbor-labs';
/**
 * Changes stay from test to test: the outsider below must not be a member yet, and the invitation
 * test, which makes the same account one, removes it again at the end.
 */
let service: LocalService;
let owner: TestClient;
let member: TestClient;
beforeAll(async () => {
  service = await startLocalService();
  owner = await TestClient.signIn(service);
  member = await TestClient.signIn(service, 'lena@harbor.example');
});
afterAll(() => service.stop());

/** The code under which the client looks up its sentence. */
async function codeOf(client: TestClient, path: string, body: object): Promise<string> {
  // A plain request instead of the typed client, so that the `code` in the body of the answer can
  // be compared as it was sent.
  const response = await fetch(`${service.address}/${path}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${client.token}` },
    body: JSON.stringify(body),
  });
  // A call that succeeds has no code and gives "none", so a request that was wrongly allowed fails
  // the comparison instead of throwing here.
  return ((await response.json()) as { code?: string }).code ?? 'none';
}

// Each row has a description, a method, its request and the expected code. The plain member makes
// all the calls. The comparison is exact, so capitals matter: general refusals come in small
// letters, the more specific ones in capitals.
test.each([
  ['a slug of the application itself', 'CreateOrg', { name: 'x', slug: 'settings' }, 'invalid_argument'],
  ['a slug with capitals', 'CreateOrg', { name: 'x', slug: 'Pier' }, 'invalid_argument'],
  ['a taken slug', 'CreateOrg', { name: 'x', slug: 'harbor-labs' }, 'ALREADY_EXISTS'],
  ['an unknown organisation', 'GetOrg', { orgSlug: 'nowhere' }, 'not_found'],
  ['changes by a plain member', 'UpdateOrg', { orgSlug, name: 'Mine' }, 'ADMIN_REQUIRED'],
  ['deletion by a plain member', 'DeleteOrg', { orgSlug }, 'OWNER_REQUIRED'],
  ['invitations by a plain member', 'InviteMember', { orgSlug, email: 'a@b.example' }, 'ADMIN_REQUIRED'],
])('refuses %s', async (_what, method, request, code) => {
  expect(await codeOf(member, `proto.org.v1.OrgService/${method}`, request)).toBe(code);
});

test('an outsider gets nothing of an organisation, and its events neither', async () => {
  const outsider = await TestClient.signIn(service, 'nora@sso.example');
  expect(await codeOf(outsider, 'proto.pod.v1.PodService/ListPods', { orgSlug })).toBe('NOT_ORG_MEMBER');
  // A valid sign-in without membership gives 403. With a made-up token the service does not know
  // who is asking, which gives 401.
  await expect(outsider.events(orgSlug)).rejects.toThrow('403');
  outsider.token = 'made up';
  await expect(outsider.events(orgSlug)).rejects.toThrow('401');
});

test('the last owner can neither leave nor step down', async () => {
  const { items } = await owner.calls(OrgService).listMembers({ orgSlug });
  // Takes the first owner in the list. Both calls would leave the organisation without one, so
  // each is refused, and the owner stays fit for the tests that follow.
  const userId = items.find((item) => item.role === 'owner')!.userId;
  await expect(owner.calls(OrgService).removeMember({ orgSlug, userId })).rejects.toThrow('needs an owner');
  await expect(owner.calls(OrgService).updateMemberRole({ orgSlug, userId, role: 'admin' })).rejects.toThrow(
    'needs an owner',
  );
});

test('an invitation is for its address alone and brings a membership', async () => {
  const email = 'nora@sso.example';
  await owner.calls(InvitationService).createInvitation({ orgSlug, email, role: 'member' });
  // The token is the last part of the link in the newest mail, so nothing else may send a mail
  // between the invitation and this line.
  const token = service.backend.mails.newestFirst()[0]!.route.split('/').at(-1)!;
  // Knowing the token is not enough: the account must have the invited address. The failed attempt
  // does not use the invitation up, as it is accepted below.
  await expect(member.calls(InvitationService).acceptInvitation({ token })).rejects.toThrow(`for ${email}`);

  const invited = await TestClient.signIn(service, email);
  expect((await invited.calls(InvitationService).listPendingInvitations({})).items).toHaveLength(1);
  const { organization } = await invited.calls(InvitationService).acceptInvitation({ token });
  expect(organization).toMatchObject({ slug: orgSlug, role: 'member' });

  // After the removal the user gets no further events.
  const events = await invited.events(orgSlug);
  const { items } = await owner.calls(OrgService).listMembers({ orgSlug });
  const userId = items.find((item) => item.user?.email === email)!.userId;
  await owner.calls(OrgService).removeMember({ orgSlug, userId });
  await events.until(() => events.closed === 4403, 'the connection to close');
});

test('another user’s pod opens once it was shared', async () => {
  const { items } = await member.calls(PodService).listPods({ orgSlug, status: 'running' });
  // The member finds this pod in the list and learns its key, although opening it is refused until
  // it is shared.
  const { podKey } = items.find((pod) => pod.alias === 'Scratch')!;
  await expect(member.calls(PodService).getPodConnection({ orgSlug, podKey })).rejects.toThrow('not shared');
  // Resuming would be a way round to the pod's folder, so it needs the same share as a connection.
  const resumed = { orgSlug, sourcePodKey: podKey, resumeAgentSession: true };
  await expect(member.calls(PodService).createPod(resumed)).rejects.toThrow('not shared');
  const { items: members } = await owner.calls(OrgService).listMembers({ orgSlug });
  const userId = members.find((item) => item.user?.username === 'lena')!.userId;
  await owner.calls(GrantService).createGrant({ orgSlug, resourceType: 'pod', resourceId: podKey, userId });
  // The call that failed above now gives a token; the grant alone made the difference.
  expect((await member.calls(PodService).getPodConnection({ orgSlug, podKey })).token).not.toBe('');
});

test('a machine joins with a registration token, as often as the token allows', async () => {
  const runners = owner.calls(RunnerService);
  await expect(member.calls(RunnerService).createRunnerToken({ orgSlug })).rejects.toThrow('role "admin"');
  // The only use is spent by the first registration, so the second fails although the token itself
  // was genuine.
  const { token } = await runners.createRunnerToken({ orgSlug, maxUses: 1 });
  // Opened before the registration, or the event could pass before anyone listens.
  const events = await owner.events(orgSlug);
  const { runner } = await runners.registerRunner({ token, nodeId: 'new-machine' });
  // Ids are bigints in the answers but strings in the events, hence the conversion.
  await events.next(({ type, data }) => type === 'runner:online' && data.runner_id === String(runner?.id));
  await expect(runners.registerRunner({ token, nodeId: 'another' })).rejects.toThrow(
    'invalid or has expired',
  );
});

test('a runner that signs in through the browser waits for an admin', async () => {
  // Sent without a bearer token: the machine has no account yet and only gets a key, which stays
  // pending until someone with enough rights confirms it.
  const login = await fetch(`${service.address}/api/v1/runners/login`, {
    method: 'POST',
    body: JSON.stringify({ nodeId: 'pier-7' }),
  });
  const { authKey } = (await login.json()) as { authKey: string };
  const runners = owner.calls(RunnerService);
  expect(await runners.getRunnerAuthStatus({ authKey })).toMatchObject({
    status: 'pending',
    nodeId: 'pier-7',
  });
  // The refusal leaves the request pending, so the admin rights of the owner can still complete
  // it.
  await expect(member.calls(RunnerService).authorizeRunner({ authKey, orgSlug })).rejects.toThrow(
    'role "admin"',
  );
  await runners.authorizeRunner({ authKey, orgSlug });
  // The same key now also tells the waiting machine which organisation it belongs to.
  expect(await runners.getRunnerAuthStatus({ authKey })).toMatchObject({ status: 'authorized', orgSlug });
});
