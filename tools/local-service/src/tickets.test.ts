// Tickets, their comments and relations, and the repositories that they belong to.
import { RepositoryService } from '@corvantile/schema/repository';
import { TicketService } from '@corvantile/schema/ticket';
import { TicketRelationsService } from '@corvantile/schema/ticket_relations';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type LocalService, startLocalService } from './local-service.ts';
import { TestClient } from './testing/test-client.ts';

const orgSlug = 'harbor-labs';
let service: LocalService;
let owner: TestClient;
let member: TestClient;
// The tests share one service and its data, so what one of them creates is there for those after
// it. The board is counted first, before other tests add or move tickets.
beforeAll(async () => {
  service = await startLocalService();
  owner = await TestClient.signIn(service);
  member = await TestClient.signIn(service, 'lena@harbor.example');
});
afterAll(() => service.stop());

test('a board column goes on where its first page ends', async () => {
  const tickets = owner.calls(TicketService);
  const { columns } = await tickets.getBoard({ orgSlug });
  expect(columns.map(({ status }) => status)).toEqual([
    'backlog',
    'todo',
    'in_progress',
    'in_review',
    'done',
  ]);
  const todo = columns[1]!;
  expect(todo.tickets).toHaveLength(20);
  // Goes on at offset 20, right behind the 20 tickets that the board returned. With a limit of 20
  // this reaches the end only while the column holds at most 40.
  const rest = await tickets.listTickets({
    orgSlug,
    status: 'todo',
    offset: 20,
    limit: 20,
    repositoryId: 0n,
  });
  expect(rest.total).toBe(todo.totalCount);
  const slugs = [...todo.tickets, ...rest.items].map(({ slug }) => slug);
  // A set drops duplicates: a ticket on both pages, or one on neither, would make it smaller than
  // the total.
  expect(new Set(slugs).size).toBe(Number(todo.totalCount));
});

test('a ticket gets the next number of its repository, which no deletion frees', async () => {
  const tickets = owner.calls(TicketService);
  // Opened before the changes, so that no event is sent before the member listens.
  const events = await member.events(orgSlug);
  const { items } = await owner.calls(RepositoryService).listRepositories({ orgSlug });
  const repositoryId = items.find(({ ticketPrefix }) => ticketPrefix === 'APP')!.id;
  const first = await tickets.createTicket({ orgSlug, title: 'One', repositoryId, labels: ['bug'] });
  await tickets.deleteTicket({ orgSlug, ticketSlug: first.slug });
  const second = await tickets.createTicket({ orgSlug, title: 'Two', repositoryId });
  // If the first ticket got number 8, the second must get 9, although 8 has been deleted by then.
  expect(second.number).toBe(first.number + 1);

  await tickets.updateTicketStatus({ orgSlug, ticketSlug: second.slug, status: 'done' });
  const moved = await events.next(({ type }) => type === 'ticket:status_changed');
  // Compared in full; the previous status also shows that a ticket created without a status starts
  // in the backlog.
  expect(moved.data).toEqual({ slug: second.slug, status: 'done', previous_status: 'backlog' });
  const done = await tickets.getTicket({ orgSlug, ticketSlug: second.slug });
  expect(done.completedAt).toBeTruthy();
  // Only the status is sent: the title has to survive, and leaving "done" has to clear the time of
  // completion.
  const reopened = await tickets.updateTicket({ orgSlug, ticketSlug: second.slug, status: 'todo' });
  expect([reopened.title, reopened.completedAt]).toEqual(['Two', undefined]);
});

test('comments: replies stand below, only their author changes them, a mention notifies its user', async () => {
  const ticket = { orgSlug, ticketSlug: 'OPS-5' };
  const notices = await member.events(orgSlug);
  const ours = owner.calls(TicketRelationsService);
  // Both mentions carry the user id 0, so the name has to decide. The unknown name is dropped
  // without failing the call, as the list below shows.
  const { id } = await ours.createComment({
    ...ticket,
    content: 'Is this yours, @lena?',
    mentions: [
      { userId: 0n, username: 'lena' },
      { userId: 0n, username: 'nobody' },
    ],
  });
  const notice = await notices.next(({ type }) => type === 'notification');
  expect(notice.data).toMatchObject({ title: 'Mira Okafor mentioned you in OPS-5', link: '/tickets/OPS-5' });
  // `next` searches everything that has arrived, so it doesn't matter which of the two events came
  // first.
  const touched = await notices.next(({ type }) => type === 'ticket:updated');
  expect(touched.data).toMatchObject({ slug: 'OPS-5' });

  const theirs = member.calls(TicketRelationsService);
  await theirs.createComment({ ...ticket, content: 'Yes', parentId: id });
  const { items, total } = await ours.listComments(ticket);
  // Two comments exist by now, but the total counts only the one at the top; the reply is found
  // inside it.
  expect(total).toBe(1n);
  expect(items[0]!.mentions.map(({ username }) => username)).toEqual(['lena']);
  expect(items[0]!.replies[0]).toMatchObject({ content: 'Yes', user: { username: 'lena' } });
  // The refusal must leave the comment in place, since its author deletes it in the next step.
  await expect(theirs.deleteComment({ ...ticket, commentId: id })).rejects.toThrow('Only its author');
  await ours.deleteComment({ ...ticket, commentId: id });
  // The list is empty although only the parent was deleted: its reply doesn't move up to the top
  // level.
  expect((await ours.listComments(ticket)).items).toEqual([]);
});

test('each side of a relation sees it its own way', async () => {
  const relations = owner.calls(TicketRelationsService);
  const seen = async (ticketSlug: string) =>
    (await relations.listRelations({ orgSlug, ticketSlug })).items.map(
      ({ relationType, targetTicket }) => `${relationType} ${targetTicket?.slug}`,
    );
  // The whole list is compared, so a further relation on either ticket would fail the test as
  // well.
  expect(await seen('WEB-7')).toEqual(['blocks WEB-12']);
  expect(await seen('WEB-12')).toEqual(['blocked_by WEB-7']);
});

test('a private repository is there for its owner alone', async () => {
  const names = async (client: TestClient) =>
    (await client.calls(RepositoryService).listRepositories({ orgSlug })).items.map(({ name }) => name);
  // Shows that the repository exists; without this the member's list could lack it for any reason.
  expect(await names(owner)).toContain('mira-notes');
  expect(await names(member)).not.toContain('mira-notes');
});

test('what the hosting service reports reaches the ticket that the branch names', async () => {
  const repositories = owner.calls(RepositoryService);
  const { items } = await repositories.listRepositories({ orgSlug });
  const { id } = items.find(({ name }) => name === 'quay-infra')!;
  const { result } = await repositories.registerRepositoryWebhook({ orgSlug, id });
  // Nothing was registered at the hosting service, so the test delivers by hand, with the address
  // and secret from this result.
  expect(result).toMatchObject({ registered: false, needsManualSetup: true });
  const events = await member.events(orgSlug);
  const deliver = (token: string, delivery: object) =>
    fetch(result!.manualWebhookUrl, {
      method: 'POST',
      headers: { 'x-webhook-token': token },
      body: JSON.stringify(delivery),
    });
  // The ticket is named only by the branch: "ops-3-alerts" has to lead to OPS-3, whatever the case
  // of its letters.
  const delivery = { iid: 7, title: 'Alerts', source_branch: 'ops-3-alerts' };
  expect((await deliver('guessed', delivery)).status).toBe(401);
  expect((await deliver(result!.manualWebhookSecret, delivery)).status).toBe(204);
  const created = await events.next(({ type }) => type === 'mr:created');
  expect(created.data).toMatchObject({ ticket_slug: 'OPS-3', source_branch: 'ops-3-alerts' });
  // Carries neither title nor branch, so `iid` 7 alone links it to the first delivery. The list
  // below must hold a single entry, with the old title and the new state.
  await deliver(result!.manualWebhookSecret, { iid: 7, state: 'merged' });
  // Waits until the merge has been reported before the list is read.
  await events.next(({ type }) => type === 'mr:merged');
  const { items: found } = await repositories.listRepositoryMergeRequests({
    orgSlug,
    id,
    branch: 'ops-3-alerts',
  });
  expect(found).toMatchObject([{ title: 'Alerts', state: 'merged' }]);
});
