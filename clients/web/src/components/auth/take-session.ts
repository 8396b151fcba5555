// Signs this machine in with a session that the service has just given.
import type { AuthSession } from '@/lib/account/auth-api.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';

/** Fails when the application could not take the session over. */
export async function takeSession({
  token,
  refresh_token,
  user,
}: Pick<AuthSession, 'token' | 'refresh_token' | 'user'>): Promise<void> {
  await useAuthStore.getState().setAuth(token, user, refresh_token || undefined);
  const { error, isAuthenticated } = useAuthStore.getState();
  if (error || !isAuthenticated()) throw new Error(error ?? 'The session did not begin.');
}
