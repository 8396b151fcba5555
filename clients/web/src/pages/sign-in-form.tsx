// Renders the sign-in form to HTML for the build: it is part of the page, so users can type before the code has loaded.
import { renderToString } from 'react-dom/server';
import { hasMessages, loadMessages } from '@/lib/i18n/load-messages.ts';
import { defaultLocale, LOCALE_STORAGE_KEY, locales } from '@/lib/i18n/locales.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { router } from './router.tsx';
import { WindowRoot } from './WindowRoot.tsx';

/** By language. Languages without translations show English. */
export async function renderSignInForms(): Promise<Record<string, string>> {
  await router.navigate('/login');
  useAuthStore.getState().setHasHydrated(true);
  const forms: Record<string, string> = {};
  for (const locale of locales) {
    if (locale !== defaultLocale && !hasMessages(locale)) continue;
    await loadMessages(locale);
    localStorage.setItem(LOCALE_STORAGE_KEY, locale);
    forms[locale] = renderToString(<WindowRoot />);
  }
  return forms;
}
