// The ticket and the repository that a channel is linked to.

import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { useEffect } from 'react';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';

export interface ChannelLinks {
  ticket?: { slug: string };
  repository?: { id: number; name: string };
}

type LinkFields = Pick<CachedChannel, 'ticket_id' | 'ticket_slug' | 'repository_id'>;

/** Whether there are any, even if their names are unknown. */
export function hasChannelLinks({ ticket_id, ticket_slug, repository_id }: LinkFields): boolean {
  return Boolean(ticket_id || ticket_slug || repository_id);
}

/** The repository is left out until its name is known. */
export function useChannelLinks(channel: LinkFields | undefined): ChannelLinks {
  const repositories = useRepositories();
  const repositoryId = channel?.repository_id;
  const known = repositories.find(({ id }) => id === repositoryId);
  const isUnknown = repositoryId !== undefined && !known;
  useEffect(() => {
    if (isUnknown) void useRepositoryStore.getState().fetchRepositories();
  }, [isUnknown]);
  return {
    ticket: channel?.ticket_slug ? { slug: channel.ticket_slug } : undefined,
    repository: known && { id: known.id, name: known.name },
  };
}
