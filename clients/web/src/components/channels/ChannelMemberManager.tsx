// Adds members of the organisation to a channel, and removes them.
import { Crown, Users } from 'lucide-react';
import { useEffect } from 'react';
import { NotLoaded } from '@/components/ui/NotLoaded.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { nameOfPerson, useOrganizationMembers } from '@/lib/account/organization-members.ts';
import { channelApi } from '@/lib/channels/channel-client.ts';
import { useChannelMembers, useChannelStore } from '@/lib/channels/channel-store.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { type ManagedEntry, ManagedList, ManagerPopover } from './ManagerPopover.tsx';
import { useMembersFailure } from './use-members-failure.ts';

/**
 * Offers a popover with two lists: the channel's members, and the people of the organisation who
 * are not among them. The members come from the channel store and the names from the
 * organisation's list, so both have to be loaded for a full picture. Adding, removing and leaving
 * share one helper, which waits for the work and then fetches the members and the channel again.
 */
const MAX_OFFERED = 20;

export interface ChannelMemberManagerProps {
  channelId: number;
  memberCount: number | undefined;
}

export function ChannelMemberManager({ channelId, memberCount }: ChannelMemberManagerProps) {
  const t = useTranslations('channels');
  return (
    <ManagerPopover
      icon={<Users />}
      count={memberCount}
      label={t('header.members')}
      title={t('members.title')}
    >
      <ManagedMembers channelId={channelId} />
    </ManagerPopover>
  );
}

function ManagedMembers({ channelId }: { channelId: number }) {
  const t = useTranslations('channels');
  const currentUserId = useCurrentUser()?.id;
  const members = useChannelMembers(channelId);
  const organization = useOrganizationMembers();
  const { failed, retry } = useMembersFailure(channelId);
  const { fetchMembers, fetchChannel, leaveUserChannel } = useChannelStore.getState();
  // `void` keeps the promise from being returned to React, which would take it for a cleanup
  // function.
  useEffect(() => void fetchMembers(channelId), [channelId, fetchMembers]);

  const change = async (work: Promise<unknown>) => {
    await work;
    // The channel is fetched too because its record carries the member count. If the work fails,
    // neither is fetched and the error goes on to the caller.
    await Promise.all([fetchMembers(channelId), fetchChannel(channelId)]);
  };
  const people = new Map(organization.members.map((person) => [person.id, person]));
  const nameOf = (userId: number) => {
    // A member who is not in the organisation's list, or whose entry is not loaded yet, appears by
    // number, such as `User #12`.
    const person = people.get(userId);
    return person ? nameOfPerson(person) : `User #${userId}`;
  };
  const memberIds = new Set(members.map((member) => member.user_id));
  // The list below gets at most 20 of these but the full total: of 50 people, 20 are offered and
  // the total is 50.
  const available = organization.members.filter(({ id }) => !memberIds.has(id));

  // Members that are already known are shown at once, without waiting for the organisation.
  if (members.length === 0 && organization.loading) {
    return <SkeletonRows rows={4} withIcon className="p-2" />;
  }
  // When both lists have content, a failure doesn't replace them, so what was loaded before stays
  // usable.
  if (failed && (members.length === 0 || organization.members.length === 0)) {
    return <NotLoaded onRetry={retry} className="p-3" />;
  }
  if (members.length + available.length === 0) {
    return <p className="p-3 text-muted-foreground">{t('members.empty')}</p>;
  }
  return (
    <>
      <ManagedList
        kind="remove"
        title={t('members.current')}
        total={members.length}
        entries={members.map(({ user_id, role }): ManagedEntry => {
          // The creator gets no action at all, not even leaving, as this is checked before
          // `isSelf`.
          const isCreator = role === 'creator';
          const isSelf = user_id === currentUserId;
          return {
            key: String(user_id),
            icon: isCreator ? (
              <Crown className="text-warning" />
            ) : (
              <Users className="text-muted-foreground" />
            ),
            name: nameOf(user_id),
            actionLabel: isSelf ? t('actions.leave') : undefined,
            action: isCreator
              ? undefined
              : () =>
                  change(isSelf ? leaveUserChannel(channelId) : channelApi.removeMember(channelId, user_id)),
          };
        })}
      />
      <ManagedList
        kind="add"
        title={t('members.available')}
        total={available.length}
        entries={available.slice(0, MAX_OFFERED).map((person) => ({
          key: String(person.id),
          icon: <Users className="text-muted-foreground" />,
          name: nameOfPerson(person),
          action: () => change(channelApi.inviteMembers(channelId, [person.id])),
        }))}
      />
    </>
  );
}
