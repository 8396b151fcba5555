// The candidates for mentions in a channel: the members of the organisation, then the running pods of the channel.
import { useMemo } from 'react';
import {
  nameOfPerson,
  type OrganizationPerson,
  useOrganizationMembers,
} from '@/lib/account/organization-members.ts';
import type { MentionRef } from '@/lib/channels/channel-client.ts';
import { useChannelPods } from '@/lib/channels/channel-pods.ts';
import { searchFor } from '@/lib/i18n/text-search.ts';
import { getMentionSafeName, getPodDisplayName } from '@/lib/pods/pod-display-name.ts';
import { usePods } from '@/lib/pods/pod-store.ts';
import { useCurrentUser } from '@/lib/session/auth-store.ts';

export interface MentionCandidate {
  type: MentionRef['entity_type'];
  /** The user's id as text, or the pod's key. */
  key: string;
  /** Inserted after "@". */
  mentionText: string;
  displayName: string;
  description?: string;
  avatarUrl?: string;
}

const MENTIONABLE = new Set(['running', 'initializing']);

export function personToMention(person: OrganizationPerson, description: string): MentionCandidate {
  return {
    type: 'user',
    key: String(person.id),
    mentionText: person.username,
    displayName: nameOfPerson(person),
    description,
    avatarUrl: person.avatarUrl,
  };
}

export function useMentionCandidates(channelId: number): readonly MentionCandidate[] {
  const currentUserId = useCurrentUser()?.id;
  const { members } = useOrganizationMembers();
  const { pods: joined } = useChannelPods(channelId);
  const pods = usePods();
  return useMemo(() => {
    const people = members
      .filter(({ id }) => id !== currentUserId)
      .map((person) => personToMention(person, person.email));
    const mentionable = joined.flatMap((channelPod): MentionCandidate[] => {
      const known = pods.find((pod) => pod.pod_key === channelPod.pod_key);
      // The pod store is updated by events, and newer than the channel's list.
      const status = known?.status ?? channelPod.status ?? '';
      if (!MENTIONABLE.has(status)) return [];
      const pod = known ?? channelPod;
      return [
        {
          type: 'pod',
          key: pod.pod_key,
          mentionText: getMentionSafeName(pod),
          displayName: getPodDisplayName(pod),
          description: `Pod ${status}`,
        },
      ];
    });
    return [...people, ...mentionable];
  }, [members, joined, pods, currentUserId]);
}

/** Searches name, mention text and description. Without a query it returns all candidates. */
export function matchingCandidates(
  candidates: readonly MentionCandidate[],
  query: string,
): readonly MentionCandidate[] {
  if (!query) return candidates;
  const matches = searchFor(query);
  return candidates.filter(({ displayName, mentionText, description }) =>
    matches(displayName, mentionText, description),
  );
}
