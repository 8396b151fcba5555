// Conversations: what is stored, who is notified, and what counts as unread.
import { ChannelService } from '@corvantile/schema/channel';
import { PodService } from '@corvantile/schema/pod';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { contentOf } from './channels/message-content.ts';
import { type LocalService, startLocalService } from './local-service.ts';
import { TestClient } from './testing/test-client.ts';

const orgSlug = 'harbor-labs';
let service: LocalService;
let mira: TestClient;
let lena: TestClient;
// One service and two signed-in users serve all tests. Channels stay from one test to the next, so
// each test creates its own under a new name.
beforeAll(async () => {
  service = await startLocalService();
  mira = await TestClient.signIn(service);
  lena = await TestClient.signIn(service, 'lena@harbor.example');
});
afterAll(async () => {
  mira.dispose();
  lena.dispose();
  await service.stop();
});

/**
 * Reads the service's store directly; an unknown name fails here, at once.
 */
const idOf = (username: string) =>
  service.backend.store
    .collection<{ id: bigint; username: string }>('users')
    .find((user) => user.username === username)!.id;

test('older pages join without a gap or a double', async () => {
  const channels = mira.calls(ChannelService);
  const { items } = await channels.listChannels({ orgSlug });
  const channelId = items.find((channel) => channel.name === 'releases')!.id;
  const bodies: string[] = [];
  // The first call has no bound and gets the newest messages; each older page is put in front.
  // With at most 30 a page, 140 messages take at least five calls.
  for (let beforeId: bigint | undefined, hasMore = true; hasMore; ) {
    const page = await channels.listChannelMessages({ orgSlug, channelId, limit: 30, beforeId });
    bodies.unshift(...page.items.map((message) => message.body));
    // The first item is the oldest of its page, so the next page ends just before it.
    beforeId = page.items[0]!.id;
    hasMore = page.hasMore;
  }
  expect(bodies).toHaveLength(140);
  // The length alone would miss a double that makes up for a gap.
  expect(new Set(bodies).size).toBe(140);
  expect(bodies[0]).toContain('build 2300');
});

test('a message reaches the members, counts as unread, and mentions', async () => {
  const lenaId = idOf('lena');
  const { id } = await mira
    .calls(ChannelService)
    .createChannel({ orgSlug, name: 'pier', memberIds: [lenaId] });
  // Listening starts before the message is sent, so that its event can't be missed.
  const hears = await lena.events(orgSlug);
  const outsider = await TestClient.signIn(service, 'priya@harbor.example');
  const hearsNothing = await outsider.events(orgSlug);

  const sent = await mira.calls(ChannelService).sendChannelMessage({
    orgSlug,
    channelId: id,
    source: 'Ready, @lena?',
    mentions: {
      lena: { entityType: 'user', entityKey: String(lenaId) },
      mira: { entityType: 'user', entityKey: '1' }, // picked, then deleted from the text
    },
  });
  // The entry for mira is dropped, since the text doesn't name her. Ids are plain numbers here
  // because JSON has no bigint.
  expect(JSON.parse(sent.mentionsJson!)).toEqual({ channel: false, users: [Number(lenaId)] });
  const event = await hears.next(
    ({ type, data }) => type === 'channel:message' && data.channel_id === String(id),
  );
  expect(event.data.message).toMatchObject({ body: 'Ready, @lena?', sender_user: { name: 'Mira Okafor' } });
  await hears.next(({ type, data }) => type === 'notification' && data.priority === 'high');

  // A function, so that each expectation asks the service anew.
  const counts = () => lena.calls(ChannelService).getChannelUnreadCounts({ orgSlug });
  expect((await counts()).unread[String(id)]).toBe(1n);
  expect((await counts()).mentions[String(id)]).toBe(1n);
  await lena.calls(ChannelService).markChannelRead({ orgSlug, channelId: id, messageId: sent.id });
  // A channel that is read is left out of the counts, not listed with zero.
  expect((await counts()).unread[String(id)]).toBeUndefined();
  const read = await mira
    .calls(ChannelService)
    .getMessageReadBy({ orgSlug, channelId: id, messageId: sent.id });
  // The sender isn't among the readers.
  expect(read.userIds).toEqual([lenaId]);

  // Lena is a member and can read the message, so the refusal is about authorship, not access.
  await expect(
    lena
      .calls(ChannelService)
      .editChannelMessage({ orgSlug, channelId: id, messageId: sent.id, source: 'No' }),
  ).rejects.toThrow('Only its author');
  // An event that should not come can't be awaited. The answer is unused; the round trip gives a
  // stray event time to arrive before the list is checked.
  await outsider.calls(PodService).listPods({ orgSlug });
  expect(hearsNothing.all).toEqual([]);
  outsider.dispose();
});

test.each([
  ['public', true],
  ['private', false],
])('a user who is mentioned in a %s channel before joining it hears of it: %s', async (visibility, hears) => {
  const channels = mira.calls(ChannelService);
  // Created without Lena as a member, so the first message reaches her as an outsider.
  const { id: channelId } = await channels.createChannel({ orgSlug, name: `${visibility}-deck`, visibility });
  const events = await lena.events(orgSlug);
  const mentions = { lena: { entityType: 'user', entityKey: String(idOf('lena')) } };
  await channels.sendChannelMessage({ orgSlug, channelId, source: 'A hand, @lena?', mentions });
  // `@all` means the members.
  await channels.sendChannelMessage({ orgSlug, channelId, source: 'Thanks, @all' });
  // The invitation reaches her in both cases and comes after both messages. Waiting for its event
  // marks the point from which the notices can be judged, even when there should be none.
  await channels.inviteChannelMembers({ orgSlug, id: channelId, userIds: [idOf('lena')] });
  await events.next(({ type }) => type === 'channel:member_added');
  const notices = events.all.filter(({ type }) => type === 'notification').map(({ data }) => data);
  expect(notices).toMatchObject(hears ? [{ body: 'A hand, @lena?', link: `/channels/${channelId}` }] : []);
});

test('a private channel does not exist for others', async () => {
  const { id } = await mira
    .calls(ChannelService)
    .createChannel({ orgSlug, name: 'cabin', visibility: 'private' });
  const seen = await lena.calls(ChannelService).listChannels({ orgSlug });
  expect(seen.items.map((channel) => channel.name)).not.toContain('cabin');
  // The error is that of a missing channel; a refusal for lack of rights would give away that it
  // exists.
  await expect(lena.calls(ChannelService).joinChannel({ orgSlug, id })).rejects.toThrow('not found');
});

test('a pod that is mentioned in its channel answers there', async () => {
  const { items } = await mira.calls(PodService).listPods({ orgSlug, status: 'running' });
  const pod = items.find((candidate) => candidate.title === 'Timetables offline')!;
  const channels = mira.calls(ChannelService);
  const { id } = await channels.createChannel({ orgSlug, name: 'with-a-pod' });
  // The pod has to join first, as the test is about a pod mentioned in its own channel.
  await channels.joinChannelPod({ orgSlug, id, podKey: pod.podKey });
  const events = await mira.events(orgSlug);
  // The name in the text is free: this entry ties it to the pod's key, and it needn't be the pod's
  // title.
  const mentions = { helper: { entityType: 'pod', entityKey: pod.podKey } };
  await channels.sendChannelMessage({ orgSlug, channelId: id, source: '@helper be long', mentions });
  // The type alone would also fit a message from a user, so the sender has to be the pod.
  await events.next(({ type, data }) => {
    const message = data.message as { sender_pod?: string } | undefined;
    return type === 'channel:message' && message?.sender_pod === pod.podKey;
  });
});

// The cases cover double spaces that survive, nested styles that add up, a mention right after a
// letter, 120 quote marks that stay plain text with the mention behind them still found, and HTML
// that stays text while a link is recognised.
test.each([
  [
    'two  lines\nhere',
    [{ type: 'text', text: 'two  lines' }, { type: 'linebreak' }, { type: 'text', text: 'here' }],
  ],
  [
    '**a _b_**',
    [
      { type: 'text', text: 'a ', style: { bold: true } },
      { type: 'text', text: 'b', style: { bold: true, italic: true } },
    ],
  ],
  [
    'x@jo and @jonas!',
    [
      { type: 'text', text: 'x' },
      { type: 'mention', entity_type: 'user', entity_key: '1', display: 'jo' },
      { type: 'text', text: ' and ' },
      { type: 'mention', entity_type: 'user', entity_key: '2', display: 'jonas' },
      { type: 'text', text: '!' },
    ],
  ],
  [
    `${'> '.repeat(120)}@jo`,
    [
      { type: 'text', text: '> '.repeat(120) },
      { type: 'mention', entity_type: 'user', entity_key: '1', display: 'jo' },
    ],
  ],
  [
    '<b>no</b> [here](https://a.example)',
    [
      { type: 'text', text: '<b>no</b> ' },
      { type: 'link', text: 'here', url: 'https://a.example' },
    ],
  ],
])('%j becomes inline elements', (source, elements) => {
  const mentions = {
    jo: { entityType: 'user', entityKey: '1' },
    jonas: { entityType: 'user', entityKey: '2' },
  };
  expect(contentOf(source, mentions)).toEqual([{ type: 'paragraph', elements }]);
});
