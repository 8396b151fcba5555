// Prepares what a window's first screen needs, so that it is rendered at once. Otherwise a gate, a redirect and a spinner
// would be rendered first, one after another.

import { loadMessages } from '@/lib/i18n/load-messages.ts';
import { getSavedLocale } from '@/lib/i18n/locales.ts';
import { bootstrapAuth } from '@/lib/session/bootstrap-auth.ts';
import { homeRoute } from './RootRedirect.tsx';
import { loadScreen } from './route-table.tsx';
import { router } from './router.tsx';

/** Never rejects: the screen tries again what has failed, and shows the failure. */
export async function prepareFirstScreen(): Promise<void> {
  await Promise.allSettled([loadMessages(getSavedLocale()), findScreen()]);
}

async function findScreen(): Promise<void> {
  await bootstrapAuth();
  if (router.state.location.pathname === '/') await router.navigate(homeRoute(), { replace: true });
  await loadScreen(router.state.location.pathname);
}

// While sources are edited: open windows have their first screen, so a text or a page that is saved needs no new start.
import.meta.hot?.accept();
