// Which organisation a new runner most likely belongs to.
import type { CachedOrganization } from '@/lib/session/auth-store.ts';

/** The first one that has a plan, else the first one. */
export function preferredOrganization(
  organizations: readonly CachedOrganization[],
): CachedOrganization | undefined {
  const hasPlan = (organization: CachedOrganization) =>
    organization.subscription_status === 'active' || Boolean(organization.subscription_plan);
  return organizations.find(hasPlan) ?? organizations[0];
}
