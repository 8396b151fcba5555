// Access to single resources, given to single users beside what their role allows.
import type { Store, StoredRecord } from '../frame/store.ts';

export interface GrantRecord extends StoredRecord {
  orgId: bigint;
  /** "pod" or "repository". */
  resourceType: string;
  /** A pod's key, or a repository's id as decimal text. */
  resourceId: string;
  userId: bigint;
  grantedBy: bigint;
  createdAt: string;
}

export const grants = (store: Store) => store.collection<GrantRecord>('grants');

export function isGranted(store: Store, resourceType: string, resourceId: string, userId: bigint): boolean {
  return grants(store)
    .all()
    .some(
      (grant) =>
        grant.resourceType === resourceType && grant.resourceId === resourceId && grant.userId === userId,
    );
}
