// Repositories as they are kept: the message that clients get, which names its organisation itself.
import { create } from '@bufbuild/protobuf';
import { type PodRepositoryInfo, PodRepositoryInfoSchema } from '@corvantile/schema/pod';
import type { Branch, MergeRequest, Repository } from '@corvantile/schema/repository';
import { notFound } from '../frame/problem.ts';
import type { Store } from '../frame/store.ts';
import { isGranted } from './grants.ts';

export interface RepositoryRecord extends Repository {
  branches: Branch[];
  /** What the hosting service signs its deliveries with; there since the webhook was first asked for. */
  webhookSecret?: string;
  /** The user who typed its address: pods clone it. Of a repository with a made-up address they hold a sample. */
  addressEnteredBy?: bigint | undefined;
}

export interface MergeRequestRecord extends MergeRequest {
  repositoryId: bigint;
  /** The ticket that it is for, when its title or branch names one. */
  ticketId?: bigint;
}

export const repositories = (store: Store) => store.collection<RepositoryRecord>('repositories');
export const mergeRequests = (store: Store) => store.collection<MergeRequestRecord>('merge_requests');

export function repositoryBySlug(store: Store, orgId: bigint, slug: string): RepositoryRecord | undefined {
  return repositories(store).find(
    (repository) => repository.slug === slug && repository.organizationId === orgId,
  );
}

/** A private repository is visible for the user who imported it and for those it was shared with. */
export function maySee(store: Store, userId: bigint, repository: RepositoryRecord): boolean {
  return (
    repository.visibility !== 'private' ||
    repository.importedByUserId === userId ||
    isGranted(store, 'repository', String(repository.id), userId)
  );
}

/** The repository, or the refusal that also hides private ones. */
export function visibleRepository(store: Store, orgId: bigint, userId: bigint, id: bigint): RepositoryRecord {
  const repository = repositories(store).get(id);
  if (repository?.organizationId !== orgId || !maySee(store, userId, repository)) {
    throw notFound('Repository');
  }
  return repository;
}

/** Where pods clone a repository from. */
export function originOf({
  httpCloneUrl,
  sshCloneUrl,
  addressEnteredBy,
}: RepositoryRecord): { address: string } | undefined {
  return addressEnteredBy === undefined ? undefined : { address: httpCloneUrl || sshCloneUrl };
}

/** The repository as a pod's record names it. */
export function podRepositoryInfo({ id, name, slug, providerType }: RepositoryRecord): PodRepositoryInfo {
  return create(PodRepositoryInfoSchema, { id, name, slug, providerType });
}
