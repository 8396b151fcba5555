// @vitest-environment jsdom
// Everything that users create or send, against a complete service on this machine: when the reply is lost and they send it
// again, it exists once; the same from another form is created as well.
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createInvitation } from '@/lib/account/invitation-api.ts';
import { createOrg, createPersonalOrg } from '@/lib/account/organization-api.ts';
import { createAutopilot } from '@/lib/autopilot/autopilot-client.ts';
import { purchaseSeatsConnect } from '@/lib/billing/billing-client.ts';
import { createChannel, sendChannelMessage } from '@/lib/channels/channel-client.ts';
import { createLoop } from '@/lib/loops/loop-client.ts';
import { createApiKey } from '@/lib/organization/api-key-client.ts';
import { createPod, getPod } from '@/lib/pods/pod-client.ts';
import { createRunnerToken } from '@/lib/runners/runner-client.ts';
import { type ConnectedWindow, openConnectedWindow } from '@/lib/session/testing/connected-window.ts';
import { addSupportTicketMessageConnect, createSupportTicketConnect } from '@/lib/support/support-client.ts';
import { createTicket } from '@/lib/tickets/ticket-client.ts';
import { createComment } from '@/lib/tickets/ticket-relations-client.ts';

const org = 'harbor-labs';
const agent_slug = 'claude-code';
const loop = { name: 'Tide watch', agent_slug, prompt_template: 'Look at the tide' };
const question = { title: 'No tides', category: 'other', priority: 'medium', content: 'Since noon' };

let connected: ConnectedWindow;
/**
 * Both are filled in `beforeAll`, but the table of cases is built before that runs. The rows
 * therefore read them inside their functions; a value taken directly into the table would still be
 * '' or 0.
 */
let podKey = '';
let supportTicket = 0;
beforeAll(async () => {
  connected = await openConnectedWindow();
  podKey = (await createPod(org, { agent_slug })).pod!.pod_key;
  // If the pod isn't running within the time that `waitUntil` allows, the setup fails and no case
  // runs.
  await vi.waitUntil(async () => (await getPod(org, podKey)).status === 'running');
  supportTicket = Number((await createSupportTicketConnect(question)).id);
});
afterAll(() => connected.close());

// In each row the content is fixed and only the draft id varies, so two sends with different ids
// stand for the same input from two forms.
it.each<[what: string, send: (draftId: string) => Promise<unknown>]>([
  ['a pod', (id) => createPod(org, { agent_slug }, id)],
  ['an autopilot', (id) => createAutopilot({ orgSlug: org, podKey, prompt: 'Paint the buoys' }, id)],
  ['a loop', (id) => createLoop(org, loop, id)],
  ['a channel', (id) => createChannel(org, { name: 'regatta' }, id)],
  ['a message', (id) => sendChannelMessage(org, 1, { source: 'Low water at noon' }, id)],
  ['a ticket', (id) => createTicket(org, { title: 'Anchor winch squeaks' }, id)],
  ['a comment', (id) => createComment(org, 'API-4', { content: 'Seen at the pier' }, id)],
  ['a support ticket', (id) => createSupportTicketConnect(question, id)],
  ['a reply', (id) => addSupportTicketMessageConnect(supportTicket, 'Still so', id)],
  ['an API key', (id) => createApiKey(org, { name: 'Ferry', scopes: ['pods:read'] }, id)],
  ['a runner token', (id) => createRunnerToken(org, {}, id)],
  ['an invitation', (id) => createInvitation(org, 'new@example.com', 'member', id)],
  ['an organisation', (id) => createOrg({ name: 'Night Ferry', slug: 'night-ferry' }, id)],
  ['a personal organisation', createPersonalOrg],
  ['seats', (id) => purchaseSeatsConnect(org, 1, id)],
])('%s', async (what, send) => {
  // Fails a single request, so the first send below loses its reply and the later ones get
  // through.
  connected.service.backend.failures.add({ path: '/proto.', failure: { kind: 'cut', bytes: 0 }, times: 1 });
  // Checks for a network failure in particular: a refusal by the service would also reject, but
  // would say nothing about a lost reply.
  await expect(send(`${what} 1`)).rejects.toThrow('"kind":"network"');
  // Repeats the id of the lost attempt, such as "a pod 1". The row's name in it keeps the ids of
  // different rows apart.
  const created = await send(`${what} 1`);
  expect(await send(`${what} 1`)).toEqual(created);
  // With the same content a second one may be refused, for example an organisation whose slug is
  // taken. Both a refusal and a new object pass; only getting the earlier reply again fails, as
  // that would mean the draft id was ignored.
  expect(await send(`${what} 2`).catch(() => 'refused')).not.toEqual(created);
});
