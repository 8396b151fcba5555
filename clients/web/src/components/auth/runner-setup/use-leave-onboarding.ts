// Leaves the runner's set-up for the workspace of the new organisation.
import { useRouter } from '@/lib/navigation/navigation.ts';
import { readCurrentOrg } from '@/lib/session/auth-store.ts';
import { homeRoute } from '../after-sign-in.ts';

export function useLeaveOnboarding(): () => void {
  const router = useRouter();
  return () => {
    const organization = readCurrentOrg();
    router.push(organization ? homeRoute(organization) : '/');
  };
}
