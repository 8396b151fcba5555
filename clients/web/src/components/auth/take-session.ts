// Signs in with a session that the service has just issued.
import type { AuthSession } from '@/lib/account/auth-api.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';

/** Rejects when the session could not be stored. */
export async function takeSession({
  token,
  refresh_token,
  user,
}: Pick<AuthSession, 'token' | 'refresh_token' | 'user'>): Promise<void> {
  await useAuthStore.getState().setAuth(token, user, refresh_token || undefined);
  const { error, isAuthenticated } = useAuthStore.getState();
  if (error || !isAuthenticated()) throw new Error(error ?? 'The session did not begin.');
}
