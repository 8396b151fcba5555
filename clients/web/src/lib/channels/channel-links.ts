// What a channel belongs to: its ticket and its repository, by the names that people know them by.

import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { useEffect } from 'react';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';

export interface ChannelLinks {
  ticket?: { slug: string };
  repository?: { id: number; name: string };
}

type LinkFields = Pick<CachedChannel, 'ticket_id' | 'ticket_slug' | 'repository_id'>;

/** Whether there are any, however they are called. */
export function hasChannelLinks({ ticket_id, ticket_slug, repository_id }: LinkFields): boolean {
  return Boolean(ticket_id || ticket_slug || repository_id);
}

/** A repository whose name is not known (yet) is left out. */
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
