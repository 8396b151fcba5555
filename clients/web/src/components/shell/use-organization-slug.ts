// The organisation's slug, for the shell's routes.
import { useParams } from '@/lib/navigation/navigation.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

export function useOrganizationSlug(): string {
  const { org = '' } = useParams();
  return useCurrentOrg()?.slug ?? org;
}
