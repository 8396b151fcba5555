// The personal tab "general": account, language, theme, session.
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { AccountCard } from './AccountCard.tsx';
import { LanguageSettings } from './LanguageSettings.tsx';
import { SessionCard } from './SessionCard.tsx';
import { ThemeSettings } from './ThemeSettings.tsx';

/** The reloaded window finds no session and ends on the sign-in page. */
async function signOutAndReload(): Promise<void> {
  try {
    await useAuthStore.getState().logout();
  } catch (error) {
    console.error('Signing out did not clear the stored session:', error);
  }
  window.location.reload();
}

export function PersonalGeneralSettings() {
  return (
    <div className="flex flex-col gap-4">
      <AccountCard />
      <LanguageSettings />
      <ThemeSettings />
      <SessionCard onSignOut={signOutAndReload} />
    </div>
  );
}
