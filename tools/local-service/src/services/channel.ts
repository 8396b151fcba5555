// Channels: their members and pods, their messages, and what each user has read.
import type { HandlerContext } from '@connectrpc/connect';
import { type ChannelMessage, ChannelService } from '@corvantile/schema/channel';
import type { Service } from '../backend.ts';
import { announce, post, rewrite, type Sender } from '../channels/messages.ts';
import { holds, type Member } from '../frame/access.ts';
import { page } from '../frame/paging.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import type { Store } from '../frame/store.ts';
import { users } from '../records/accounts.ts';
import {
  type ChannelMemberRecord,
  type ChannelMessageRecord,
  type ChannelRecord,
  channelMembers,
  channelMessages,
  channels,
  memberIdsOf,
  membershipIn,
  messagesOf,
} from '../records/channels.ts';
import { maySteer, steerablePod } from '../records/pod-access.ts';
import { type PodRecord, podByKey, podMessage } from '../records/pods.ts';
import { visibleRepository } from '../records/repositories.ts';
import { ticketBySlug } from '../records/tickets.ts';
import { seedChannels } from '../seed/channels.ts';

/**
 * What visit returns once reading is allowed: the caller's user, organisation and role, together
 * with the channel they asked for.
 */
interface Visit extends Member {
  channel: ChannelRecord;
  /** Absent for a user who reads a public channel without having joined. */
  membership: ChannelMemberRecord | undefined;
}

/**
 * Narrows the membership to one that exists, so code that went through participate can use its id
 * and role without a check.
 */
interface Participation extends Visit {
  membership: ChannelMemberRecord;
}

/**
 * Handlers climb the same steps as far as they need: visit for reading, participate for acting as
 * a member, then requireOpen where an archived channel must stay as it is. Changes are written
 * first and announced after that, so other members hear only of what is stored.
 */
export const channelService: Service = {
  routes(router, backend) {
    const { store, access, events } = backend;

    /** The channel; refuses users who may not read it. */
    const visit = (context: HandlerContext, orgSlug: string, id: bigint): Visit => {
      const member = access.member(context, orgSlug);
      const channel = channels(store).get(id);
      const membership = membershipIn(store, id, member.user.id);
      // An unknown id, a channel of another organisation and a private channel the user has not
      // joined all get the same answer. The role plays no part, so even admins don't see a private
      // channel without joining.
      if (channel?.orgId !== member.org.id || (channel.visibility === 'private' && !membership)) {
        throw notFound('Channel');
      }
      return { ...member, channel, membership };
    };
    /** The same, for members of the channel alone. */
    const participate = (context: HandlerContext, orgSlug: string, id: bigint): Participation => {
      // Taken out and put back on purpose: checking the property alone would not make the whole
      // object a Participation for the type checker.
      const { membership, ...rest } = visit(context, orgSlug, id);
      if (!membership) throw problem('ACCESS_DENIED', 'Join the channel first');
      return { ...rest, membership };
    };
    // Not part of participate, because some actions stay possible in an archived channel: deleting
    // a message, marking as read, muting, pinning, leaving and removing members or pods.
    const requireOpen = (channel: ChannelRecord) => {
      if (channel.isArchived) throw problem('FAILED_PRECONDITION', 'The channel is archived');
    };
    const messageIn = (channel: ChannelRecord, id: bigint): ChannelMessageRecord => {
      const message = channelMessages(store).get(id);
      // Ties the message to the channel whose access was checked, so an id from another channel
      // does not get through. Deleted messages keep their record but count as absent.
      if (message?.channelId !== channel.id || message.isDeleted) throw notFound('Message');
      return message;
    };
    const admit = (channel: ChannelRecord, userId: bigint, role: 'creator' | 'member' = 'member') => {
      // Makes admitting repeatable: somebody who is already in keeps role and read marker, and
      // nothing is announced. Lists of users with duplicates or existing members need no clean-up
      // beforehand.
      if (membershipIn(store, channel.id, userId)) return;
      // The read marker starts at the newest message, so a newcomer does not find the whole
      // history unread; in an empty channel it starts at 0. This counts on messagesOf listing the
      // oldest first.
      channelMembers(store).add({
        channelId: channel.id,
        userId,
        role,
        isMuted: false,
        isPinned: false,
        lastReadId: messagesOf(store, channel.id).at(-1)?.id ?? 0n,
        isMarkedUnread: false,
        joinedAt: new Date().toISOString(),
      });
      // Read after the record was added, so the new member is told as well.
      const audience = memberIdsOf(store, channel.id);
      events.publish(channel.orgId, 'channel:member_added', { channelId: channel.id, userId }, audience);
      // A creator is admitted silently, since the channel has only just come into being.
      if (role === 'member') announce(backend, channel, `${nameOf(store, userId)} joined`);
    };
    const dismiss = (channel: ChannelRecord, membership: ChannelMemberRecord) => {
      const { userId } = membership;
      // Must be read before the removal; afterwards the person leaving would no longer be in the
      // audience and would not hear of it.
      const audience = memberIdsOf(store, channel.id);
      channelMembers(store).remove(membership.id);
      events.publish(channel.orgId, 'channel:member_removed', { channelId: channel.id, userId }, audience);
      announce(backend, channel, `${nameOf(store, userId)} left`);
    };
    const changeOwn = (
      context: HandlerContext,
      orgSlug: string,
      id: bigint,
      fields: Partial<ChannelMemberRecord>,
    ) => {
      // The id of the membership comes from participate and not from the request, so users can
      // change only their own settings.
      channelMembers(store).change(participate(context, orgSlug, id).membership.id, fields);
      return {};
    };
    const setArchived = (context: HandlerContext, orgSlug: string, id: bigint, isArchived: boolean) => {
      // Uses visit and not participate, so an admin can archive a public channel without having
      // joined it. Private channels stay out of reach for admins who are not members.
      const { channel, membership, role } = visit(context, orgSlug, id);
      if (membership?.role !== 'creator' && !holds(role, 'admin')) {
        throw problem('INSUFFICIENT_PERMISSIONS', 'Only its creator and admins may do this');
      }
      channels(store).change(id, { isArchived, updatedAt: new Date().toISOString() });
      announce(backend, channel, isArchived ? 'The channel was archived' : 'The channel is open again');
      return { message: isArchived ? 'The channel was archived' : 'The channel is open again' };
    };

    router.service(ChannelService, {
      listChannels({ orgSlug, includeArchived, repositoryId, ticketSlug }, context) {
        const { org, user } = access.member(context, orgSlug);
        // A filter left out lets everything through: no repositoryId, an empty ticketSlug.
        // Archived channels appear only on request. The second filter then hides private channels
        // the user has not joined.
        const items = channels(store)
          .filter(
            (channel) =>
              channel.orgId === org.id &&
              (includeArchived === true || !channel.isArchived) &&
              (repositoryId === undefined || channel.repositoryId === repositoryId) &&
              (!ticketSlug || channel.ticketSlug === ticketSlug),
          )
          .filter((channel) => channel.visibility === 'public' || membershipIn(store, channel.id, user.id));
        return { items: items.map((channel) => channelMessage(store, channel, user.id)) };
      },

      getChannel({ orgSlug, id }, context) {
        const { channel, user } = visit(context, orgSlug, id);
        return channelMessage(store, channel, user.id);
      },

      createChannel(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        const name = checkedName(store, org.id, request.name);
        const ticket = request.ticketSlug ? ticketBySlug(store, org.id, request.ticketSlug) : undefined;
        // A slug that was given but leads nowhere is refused, rather than creating a channel
        // without its ticket.
        if (request.ticketSlug && !ticket) throw notFound(`Ticket "${request.ticketSlug}"`);
        // The creator is admitted separately below. Left in this list, they would merely be
        // skipped by admit as an existing member.
        const memberIds = request.memberIds.filter((id) => id !== user.id);
        // Checked for all before the channel is added, so one outsider in the list leaves nothing
        // half made.
        if (memberIds.some((id) => !access.roleIn(org.id, id))) throw invalid('Only members can be invited');
        const now = new Date().toISOString();
        // visibleRepository runs while this record is being put together, so if it throws, no
        // channel has been added. Any visibility other than 'private' becomes 'public'.
        const channel = channels(store).add({
          orgId: org.id,
          name,
          description: request.description ?? '',
          document: request.document ?? '',
          repositoryId: request.repositoryId
            ? visibleRepository(store, org.id, user.id, request.repositoryId).id
            : undefined,
          ticketId: ticket?.id,
          ticketSlug: ticket?.slug ?? '',
          createdByPod: '',
          createdByUserId: user.id,
          visibility: request.visibility === 'private' ? 'private' : 'public',
          isArchived: false,
          podKeys: [],
          createdAt: now,
          updatedAt: now,
        });
        // Comes before the others, so the creator is already in the audience when the invited
        // members are announced.
        admit(channel, user.id, 'creator');
        for (const id of memberIds) admit(channel, id);
        return channelMessage(store, channel, user.id);
      },

      updateChannel({ orgSlug, id, name, description, document }, context) {
        const { channel, user, org } = participate(context, orgSlug, id);
        requireOpen(channel);
        // An unchanged name skips checkedName, which would otherwise find this very channel and
        // report the name as taken. A description or document left out keeps its value, while an
        // empty text clears it.
        const changed = channels(store).change(id, {
          name: name === undefined || name === channel.name ? channel.name : checkedName(store, org.id, name),
          description: description ?? channel.description,
          document: document ?? channel.document,
          updatedAt: new Date().toISOString(),
        });
        // Compares the record read earlier with the one returned by the change, so it needs the
        // store to leave the earlier object untouched.
        if (changed.name !== channel.name)
          announce(backend, changed, `The channel is called ${changed.name} now`);
        return channelMessage(store, changed, user.id);
      },

      archiveChannel({ orgSlug, id }, context) {
        return setArchived(context, orgSlug, id, true);
      },

      unarchiveChannel({ orgSlug, id }, context) {
        return setArchived(context, orgSlug, id, false);
      },

      listChannelMessages({ orgSlug, channelId, beforeId, limit }, context) {
        const { channel } = visit(context, orgSlug, channelId);
        const all = messagesOf(store, channel.id);
        // Without beforeId, or with 0, the page starts from the newest message.
        const older = beforeId ? all.filter((message) => message.id < beforeId) : all;
        const count = Math.min(200, limit && limit > 0 ? limit : 50);
        // Takes the newest of what is left and keeps their order. With 120 messages and no limit,
        // the first page holds the last 50 and hasMore is true; passing the id of its first
        // message as beforeId leaves 70, then 20, where hasMore turns false.
        return { items: older.slice(-count), hasMore: older.length > count };
      },

      searchChannelMessages({ orgSlug, channelId, query, limit }, context) {
        const { channel } = visit(context, orgSlug, channelId);
        const wanted = query.trim().toLowerCase();
        // A blank query finds nothing; without that test it would match everything, because each
        // text contains the empty string. System messages are not searched.
        const found = messagesOf(store, channel.id).filter(
          ({ body, messageType }) =>
            wanted !== '' && messageType !== 'system' && body.toLowerCase().includes(wanted),
        );
        // Turned round so that the newest matches come first and survive the limit. The array
        // reversed is the new one made by filter.
        return { items: page(found.reverse(), { limit }).items };
      },

      sendChannelMessage(request, context): ChannelMessage {
        const { channel, user, membership } = participate(context, request.orgSlug, request.channelId);
        requireOpen(channel);
        // Called for its refusal alone: a reply must point to a message of this channel that has
        // not been deleted.
        if (request.replyTo) messageIn(channel, request.replyTo);
        let sender: Sender = { user };
        // Speaking for a pod takes two things: the user may steer it, and it has joined this
        // channel. The user must be a member in either case.
        if (request.podKey) {
          const pod = steerablePod(backend, context, { orgSlug: request.orgSlug, podKey: request.podKey });
          if (!channel.podKeys.includes(pod.podKey)) throw invalid('The pod has not joined the channel');
          sender = { pod };
        }
        const message = post(backend, channel, sender, request);
        // Writing as oneself implies having read up to that point, so the marker moves along and a
        // manual unread mark is cleared. A message sent in a pod's name leaves the user's marker
        // alone.
        if ('user' in sender) {
          channelMembers(store).change(membership.id, { lastReadId: message.id, isMarkedUnread: false });
        }
        return message;
      },

      editChannelMessage(request, context) {
        const { channel, user } = participate(context, request.orgSlug, request.channelId);
        requireOpen(channel);
        const message = messageIn(channel, request.messageId);
        // Neither the channel's creator nor admins are exempt here, although they may delete
        // messages of others.
        if (message.senderUserId !== user.id) {
          throw problem('ACCESS_DENIED', 'Only its author may change a message');
        }
        return rewrite(backend, channel, message, request);
      },

      deleteChannelMessage({ orgSlug, channelId, messageId }, context) {
        const { channel, user, role, membership } = participate(context, orgSlug, channelId);
        const message = messageIn(channel, messageId);
        // Three kinds of people may delete: the author, the creator of the channel and admins of
        // the organisation. All of them must have joined, as participate demands.
        if (message.senderUserId !== user.id && membership.role !== 'creator' && !holds(role, 'admin')) {
          throw problem('ACCESS_DENIED', 'Only its author and admins may delete a message');
        }
        // The record stays, emptied of its text and marked as deleted. From then on messageIn
        // refuses it, so it can't be edited, replied to or deleted again.
        channelMessages(store).change(messageId, { isDeleted: true, body: '', contentJson: undefined });
        const audience = memberIdsOf(store, channelId);
        events.publish(channel.orgId, 'channel:message_deleted', { channelId, messageId }, audience);
        return {};
      },

      markChannelRead({ orgSlug, channelId, messageId }, context) {
        const { membership } = participate(context, orgSlug, channelId);
        // The marker moves forward only. With 40 already read, a late call for 35 keeps 40 but
        // still clears the manual unread mark.
        const isNews = messageId > membership.lastReadId;
        channelMembers(store).change(membership.id, {
          isMarkedUnread: false,
          ...(isNews ? { lastReadId: messageId } : {}),
        });
        return {};
      },

      getChannelUnreadCounts({ orgSlug }, context) {
        const { org, user } = access.member(context, orgSlug);
        return unreadCounts(store, org.id, user.id);
      },

      markChannelUnread({ orgSlug, channelId }, context) {
        // Only sets a flag; the read marker stays, so the count of unread messages does not
        // change. Marking the channel as read or writing in it clears the flag.
        return changeOwn(context, orgSlug, channelId, { isMarkedUnread: true });
      },

      getMessageReadBy({ orgSlug, channelId, messageId }, context) {
        const { channel } = visit(context, orgSlug, channelId);
        const message = messageIn(channel, messageId);
        // Derived from the read markers, with no record for single messages. For message 10, a
        // member whose marker is 12 counts and one at 9 does not. People who joined later count
        // too, since admit starts them at the newest message.
        const readers = channelMembers(store).filter(
          (member) =>
            member.channelId === channelId &&
            member.lastReadId >= messageId &&
            member.userId !== message.senderUserId,
        );
        return { userIds: readers.map((member) => member.userId) };
      },

      muteChannel({ orgSlug, id, muted }, context) {
        return changeOwn(context, orgSlug, id, { isMuted: muted });
      },

      pinChannel({ orgSlug, id, pinned }, context) {
        return changeOwn(context, orgSlug, id, { isPinned: pinned });
      },

      listChannelMembers({ orgSlug, id, limit, offset }, context) {
        const { channel } = visit(context, orgSlug, id);
        const all = channelMembers(store).filter((member) => member.channelId === channel.id);
        // A limit of 0 or none means 500.
        return page(all, { limit: limit || 500, offset });
      },

      joinChannel({ orgSlug, id }, context) {
        // Since visit refuses private channels to outsiders, only public ones can be joined this
        // way; a private one takes an invitation by a member.
        const { channel, user } = visit(context, orgSlug, id);
        requireOpen(channel);
        admit(channel, user.id);
        return {};
      },

      leaveChannel({ orgSlug, id }, context) {
        // Works in an archived channel as well, as there is no call to requireOpen.
        const { channel, membership } = participate(context, orgSlug, id);
        dismiss(channel, membership);
        return {};
      },

      inviteChannelMembers({ orgSlug, id, userIds }, context) {
        const { channel, org } = participate(context, orgSlug, id);
        requireOpen(channel);
        // All ids are checked before the first is admitted, so a wrong one adds nobody.
        if (userIds.some((userId) => !access.roleIn(org.id, userId))) {
          throw invalid('Only members of the organization can be added');
        }
        for (const userId of userIds) admit(channel, userId);
        return {};
      },

      removeChannelMember({ orgSlug, id, userId }, context) {
        const { channel, membership, role, user } = participate(context, orgSlug, id);
        const target = membershipIn(store, id, userId);
        if (!target) throw notFound('Member');
        // Anybody may remove themselves; removing somebody else takes the creator of the channel
        // or an admin who has joined it.
        if (userId !== user.id && membership.role !== 'creator' && !holds(role, 'admin')) {
          throw problem('INSUFFICIENT_PERMISSIONS', 'Only its creator and admins may remove members');
        }
        dismiss(channel, target);
        return {};
      },

      listChannelPods({ orgSlug, id }, context) {
        const { channel } = visit(context, orgSlug, id);
        // Keys whose pod can't be found are left out of the answer but stay in the channel's list.
        const joined = channel.podKeys.flatMap((podKey) => podByKey(store, channel.orgId, podKey) ?? []);
        return { items: joined.map((pod) => podMessage(store, pod)) };
      },

      joinChannelPod({ orgSlug, id, podKey }, context) {
        const { channel } = participate(context, orgSlug, id);
        requireOpen(channel);
        const pod = steerablePod(backend, context, { orgSlug, podKey });
        // Joining twice succeeds without a second key or announcement. The right to steer the pod
        // is checked first even then.
        if (channel.podKeys.includes(podKey)) return {};
        channels(store).change(id, { podKeys: [...channel.podKeys, podKey] });
        announce(backend, channel, `${podName(pod)} joined`);
        return {};
      },

      leaveChannelPod({ orgSlug, id, podKey }, context) {
        const member = participate(context, orgSlug, id);
        const pod = podByKey(store, member.org.id, podKey);
        // Letting a pod go takes the right to steer it or being the channel's creator. If the pod
        // itself can't be found there is nothing to ask about, so any member can clear its key
        // away.
        if (pod && !maySteer(store, member, pod) && member.membership.role !== 'creator') {
          throw problem('ACCESS_DENIED', 'This pod was not shared with you');
        }
        const podKeys = member.channel.podKeys.filter((key) => key !== podKey);
        // Equal lengths mean the key was not in the list, so nothing is written or announced.
        if (podKeys.length === member.channel.podKeys.length) return {};
        channels(store).change(id, { podKeys });
        // A pod that can't be found is announced by its key.
        announce(backend, member.channel, `${pod ? podName(pod) : podKey} left`);
        return {};
      },
    });
  },

  seed: seedChannels,
};

/** The channel as that user sees it. */
function channelMessage(store: Store, channel: ChannelRecord, userId: bigint) {
  // Takes two fields out of the record: orgId goes out under the name organizationId, and of
  // podKeys only the number is sent.
  const { orgId, podKeys, ...fields } = channel;
  const membership = membershipIn(store, channel.id, userId);
  // The same channel gives different answers for different users: without a membership isMember,
  // isMuted and isPinned are all false.
  return {
    ...fields,
    organizationId: orgId,
    isMember: membership !== undefined,
    isMuted: membership?.isMuted ?? false,
    isPinned: membership?.isPinned ?? false,
    memberCount: BigInt(memberIdsOf(store, channel.id).length),
    agentCount: BigInt(podKeys.length),
  };
}

function unreadCounts(store: Store, orgId: bigint, userId: bigint) {
  // All four maps are keyed by the channel's id as text, since object keys can't be bigints.
  const counts = {
    unread: {} as Record<string, bigint>,
    mentions: {} as Record<string, bigint>,
    lastRead: {} as Record<string, bigint>,
    manuallyUnread: {} as Record<string, boolean>,
  };
  for (const member of channelMembers(store).filter((candidate) => candidate.userId === userId)) {
    const id = String(member.channelId);
    // A user's memberships span all their organisations, so those of others are skipped here, as
    // are memberships whose channel can't be found.
    if (channels(store).get(member.channelId)?.orgId !== orgId) continue;
    // One's own messages and system messages don't count. With the marker at 10 and messages 9, 11
    // by the user, 12 by somebody else and 13 from the system, only 12 is unread.
    const unread = messagesOf(store, member.channelId).filter(
      (message) =>
        message.id > member.lastReadId && message.senderUserId !== userId && message.messageType !== 'system',
    );
    // Picked from the unread messages, so a mention stops counting as soon as it has been read.
    const mentions = unread.filter(
      (message) => message.mentionsEverybody || message.mentionedUserIds.includes(userId),
    );
    // Zeros are left out: a missing key means nothing unread or no mention. lastRead, by contrast,
    // is filled for each channel the user has joined here.
    if (unread.length) counts.unread[id] = BigInt(unread.length);
    if (mentions.length) counts.mentions[id] = BigInt(mentions.length);
    if (member.isMarkedUnread) counts.manuallyUnread[id] = true;
    counts.lastRead[id] = member.lastReadId;
  }
  return counts;
}

function checkedName(store: Store, orgId: bigint, wanted: string): string {
  // Drops surrounding spaces and one leading #, so " #news " and "news" are the same name.
  const name = wanted.trim().replace(/^#/, '');
  if (!name || name.length > 80) throw invalid('A channel needs a name of at most 80 characters');
  // Names are unique within an organisation and compared letter by letter, case included. Archived
  // and private channels hold on to theirs too.
  if (channels(store).find((channel) => channel.orgId === orgId && channel.name === name)) {
    throw problem('ALREADY_EXISTS', `There is already a channel "${name}"`);
  }
  return name;
}

function podName({ alias, title, agent, podKey }: PodRecord): string {
  // Uses || and not ??, so an empty alias or title is passed over as well: a pod with alias "" and
  // title "Build" is called "Build". The key is the last resort.
  return alias || title || agent?.name || podKey;
}

function nameOf(store: Store, userId: bigint): string {
  // Keeps announcements readable when the user's record can't be found.
  return users(store).get(userId)?.name ?? 'Somebody';
}
