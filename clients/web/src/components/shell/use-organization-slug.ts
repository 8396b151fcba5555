// The organisation's slug, for the shell's routes. The address decides, also while its organisation isn't the current one yet:
// a link that is clicked in that moment must not lead back to the former one.
import { useParams } from '@/lib/navigation/navigation.ts';
import { useAuthOrganizations, useCurrentOrg } from '@/lib/session/auth-store.ts';

export function useOrganizationSlug(): string {
  const { org = '' } = useParams();
  const current = useCurrentOrg();
  const isOwn = useAuthOrganizations().some(({ slug }) => slug === org);
  return isOwn ? org : (current?.slug ?? org);
}
