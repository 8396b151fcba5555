// The slug that the shell builds its routes with.
import { useParams } from '@/lib/navigation/navigation.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

export function useOrganizationSlug(): string {
  const { org = '' } = useParams();
  return useCurrentOrg()?.slug ?? org;
}
