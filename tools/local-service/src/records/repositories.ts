// Repositories as they are kept: the message that clients get, which names its organisation itself.
import { create } from '@bufbuild/protobuf';
import { type PodRepositoryInfo, PodRepositoryInfoSchema } from '@corvantile/schema/pod';
import type { MergeRequest, Repository } from '@corvantile/schema/repository';
import type { Store, StoredRecord } from '../frame/store.ts';

export interface RepositoryRecord extends Repository {
  branches: { name: string; commitSha: string; isProtected: boolean }[];
  /** What the hosting service signs its deliveries with. */
  webhookSecret?: string;
}

export interface MergeRequestRecord extends StoredRecord {
  repositoryId: bigint;
  /** The ticket that the merge request is for, when its branch or title names one. */
  ticketId?: bigint;
  request: Omit<MergeRequest, 'id'>;
}

export const repositories = (store: Store) => store.collection<RepositoryRecord>('repositories');
export const mergeRequests = (store: Store) => store.collection<MergeRequestRecord>('merge_requests');

export function repositoryBySlug(store: Store, orgId: bigint, slug: string): RepositoryRecord | undefined {
  return repositories(store).find(
    (repository) => repository.slug === slug && repository.organizationId === orgId,
  );
}

/** The repository as a pod's record names it. */
export function podRepositoryInfo({ id, name, slug, providerType }: RepositoryRecord): PodRepositoryInfo {
  return create(PodRepositoryInfoSchema, { id, name, slug, providerType });
}
