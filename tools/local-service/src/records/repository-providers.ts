// The users' connections to git hosting services.
import type { RepositoryProvider } from '@corvantile/schema/user_credential';
import { notFound } from '../frame/problem.ts';
import type { Store } from '../frame/store.ts';

export interface RepositoryProviderRecord extends Omit<RepositoryProvider, 'userId'> {
  userId: bigint;
  botToken: string;
}

export const repositoryProviders = (store: Store) =>
  store.collection<RepositoryProviderRecord>('repository_providers');

export function ownRepositoryProvider(store: Store, userId: bigint, id: bigint): RepositoryProviderRecord {
  const provider = repositoryProviders(store).get(id);
  if (provider?.userId !== userId) throw notFound('Git connection');
  return provider;
}
