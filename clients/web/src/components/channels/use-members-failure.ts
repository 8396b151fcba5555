// The ids of a channel's members come with the channel, their names with the organisation. Either request may fail.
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
