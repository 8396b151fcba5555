// Members are shown by what the channel tells (their ids) and what the organisation tells (their names). Either may fail.
import { refetchOrganizationMembers, useOrganizationMembers } from '@/lib/account/organization-members.ts';
import { useChannelStore } from '@/lib/channels/channel-store.ts';

export function useMembersFailure(channelId: number) {
  const organization = useOrganizationMembers();
  const ofChannel = useChannelStore((state) => state.membersFailedOf === channelId);
  return {
    failed: ofChannel || organization.failed,
    retry() {
      if (ofChannel) void useChannelStore.getState().fetchMembers(channelId);
      if (organization.failed) void refetchOrganizationMembers();
    },
  };
}
