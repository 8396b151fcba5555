// Signs out, and opens the sign-in page afterwards.
import { useCallback } from 'react';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';

/**
 * Goes to the sign-in page even when `logout` rejects, since the error is caught and logged, but
 * only once the attempt has ended.
 */
export function useSignOut(): () => Promise<void> {
  const router = useRouter();
  return useCallback(async () => {
    try {
      await useAuthStore.getState().logout();
    } catch (error) {
      console.error('Signing out did not clear the stored session:', error);
    }
    router.push('/login');
  }, [router]);
}
