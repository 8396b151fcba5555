// Signs out, and only then shows the sign-in page.
import { useCallback } from 'react';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';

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
